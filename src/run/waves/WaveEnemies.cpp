#include "run/waves/WaveEnemies.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "engine/content/Assets.h"
#include "player/config/StageData.h"
#include "run/state/EnemyDataSO.h"
#include "run/waves/BossCage.h"
#include "run/waves/WaveList.h"
#include "run/world/Walls.h"

namespace {

constexpr int kMostInRing = 12;
constexpr float kRing = 9.5f;  // units from the hero: in sight, and soon within reach of his first spell
constexpr float kFirstXp = 120;
constexpr float kXpOfCompany = 4;  // extra experience of each enemy beside a boss: a long fight should bring cards, too
constexpr float kFast = 210;  // an enemy of that speed isn't hurried any more: the hero couldn't get out of its way

float HurriedBy(float factor, const EnemyData& kind) {
  return std::min(factor, std::max(1.0f, kFast / kind.baseMovementSpeed));
}

}  // namespace

std::shared_ptr<EnemyData> WaveEnemies::KindOf(const engine::AssetRef& ref) {
  return engine::Assets::Load<EnemyDataSO>(ref)->GetData();
}

float WaveEnemies::GetXp(int wave, const EntityUtils::XpRates& rates) {
  return wave == 0 ? kFirstXp : EntityUtils::kXpOfLevel * EntityUtils::GetXpRate(wave, rates);
}

// Stages multiply the enemies of crowds, never bosses and their company: boss fights don't know the stage's multiplier.
float WaveEnemies::CountFactor(int kind) const {
  return wave.isBoss || WaveList::IsGuest(stage, number, kind) ? 1 : stage.countMultiplier * wave.countMultiplier;
}

int WaveEnemies::CountForXp() const {
  int count = 0;
  for (int i = 0; i < wave.enemyCount.Count(); i++) {
    count += static_cast<int>(CountFactor(i) * static_cast<float>(wave.enemyCount[i]));
  }
  return count;
}

float WaveEnemies::XpOfEachInHorde() const {
  const int all = std::accumulate(wave.enemyCount.begin(), wave.enemyCount.end(), 0);
  const float count = CountFactor(0) * static_cast<float>(all);
  return count > 0 ? xp / count : 0;
}

// Guests are equally strong everywhere. A stage's crowd may be stronger, to make up for enemies that it lacks.
EntityUtils::WaveMultipliers WaveEnemies::StrengthOf(int kind) const {
  if (kind == 0 && wave.isBoss) return strength;
  const EntityUtils::WaveMultipliers usual = ofCompany.value_or(strength);
  if (WaveList::IsGuest(stage, number, kind)) return usual;
  return {usual.health * static_cast<double>(wave.crowdHealth), usual.damage * static_cast<double>(wave.crowdDamage)};
}

// In common waves only the stage's star (`t2EnemyRef`) runs faster, if their way to come says so: it is to be feared.
bool WaveEnemies::IsStar(int kind) const {
  return !wave.isHorde && !wave.isBoss && wave.enemies[kind] == stage.t2EnemyRef &&
         !WaveList::IsGuest(stage, number, kind);
}

// Changes a copy of the kind, which is saved with the enemy: so a continued run has the same enemies.
std::shared_ptr<EnemyData> WaveEnemies::Changed(const EnemyData& kind, float health, float speed) {
  const auto changed = std::make_shared<EnemyData>(kind);
  changed->baseHealth *= health;
  changed->baseMovementSpeed *= speed;
  return changed;
}

GameEntity& WaveEnemies::Add(GameContext& game, const std::shared_ptr<EnemyData>& kind,
                             const EntityUtils::WaveMultipliers& multipliers) const {
  GameEntity& enemy = *game.CreateEntity();
  enemy.isDelayed(true);
  enemy.inSpawnPool(isPooled);
  enemy.isSavable(isSavable);
  if (wave.isBoss && kind->type != EnemyType::BOSS) enemy.AddInitialPosition(BossCage::FindPlace(game));  // its company
  enemy.AddHealthMultiplier(multipliers.health);
  enemy.AddDamageMultiplier(multipliers.damage);
  enemy.AddEnemyData(kind);
  return enemy;
}

// From all sides at once: whichever way the hero looks, somebody comes.
void WaveEnemies::CloseRing(GameContext& game) {
  using M = GameMatcher;
  std::vector<GameEntity*> ring =
      game.GetGroup(M::AllOf({M::EnemyData, M::Delayed}).NoneOf({M::SpawnPool, M::InitialPosition})).Copy();
  if (ring.size() > kMostInRing) ring.resize(kMostInRing);
  const engine::Vec3 hero = game.playerEntity()->position().value;
  float turn = 0;
  for (GameEntity* each : ring) {
    const engine::Vec3 place = hero + engine::RotateAround(engine::Vec3(kRing, 0, 0), engine::Vec3(0), turn);
    each->AddInitialPosition(WallUtils::MoveInside(game, place, 1));
    turn += 360 / static_cast<float>(ring.size());
  }
}

int WaveEnemies::Create(GameContext& game) const {
  const int part = number / 30;
  const float ofRich = xp / (2 * kRich), ofOthers = xp / static_cast<float>(2 * std::max(1, CountForXp() - kRich));
  int created = 0;
  for (int i = 0; i < wave.enemies.Count(); i++) {
    const bool isWeak = wave.isBoss && i > 0 && !WaveList::IsGuest(stage, number, i);
    std::shared_ptr<EnemyData> kind = KindOf(wave.enemies[i]);
    if (isWeak) kind = Changed(*kind, wave.company.health, wave.company.speed);
    if (IsStar(i)) kind = Changed(*kind, 1, HurriedBy(wave.hordeData.speed, *kind));
    const int wanted = static_cast<int>(std::ceil(CountFactor(i) * static_cast<float>(wave.enemyCount[i])));
    for (int j = 0; j < wanted; j++, created++) {
      GameEntity& enemy = Add(game, kind, StrengthOf(i));
      enemy.isMinion(isWeak);
      if (isWeak) enemy.inSpawnPool(true);  // BossCompanySystem lets them in later
      const bool isRich = created < kRich;
      enemy.AddXpAmount((isRich ? ofRich : ofOthers) + (isWeak ? kXpOfCompany : 0));
      enemy.AddEnemyChapterIndex(2 * part + isRich);
    }
  }
  if (!bringsElites) return created;
  for (const engine::AssetRef& elite : wave.elites)
    Add(game, KindOf(elite), ofCompany.value_or(strength)).isElite(true);
  return created + wave.elites.Count();
}
