#include "run/waves/WaveEnemies.h"

#include <algorithm>
#include <cmath>

#include "engine/content/Assets.h"
#include "player/config/StageData.h"
#include "run/state/EnemyDataSO.h"
#include "run/waves/WaveList.h"

namespace {

constexpr int kRich = 3;
constexpr float kFirstXp = 120, kXpOfLevel = 100;

}  // namespace

std::shared_ptr<EnemyData> WaveEnemies::KindOf(const engine::AssetRef& ref) {
  return engine::Assets::Load<EnemyDataSO>(ref)->GetData();
}

float WaveEnemies::GetXp(int wave, const EntityUtils::XpRates& rates) {
  return wave == 0 ? kFirstXp : kXpOfLevel * EntityUtils::GetXpRate(wave, rates);
}

float WaveEnemies::CountFactor() const { return stage.countMultiplier * wave.countMultiplier; }

int WaveEnemies::CountForXp() const {
  int count = 0;
  for (int i = 0; i < wave.enemyCount.Count(); i++) {
    const float factor = WaveList::IsGuest(stage, number, i) ? 1 : CountFactor();
    count += static_cast<int>(factor * static_cast<float>(wave.enemyCount[i]));
  }
  return count;
}

float WaveEnemies::XpOfEachInHorde() const {
  const float count = CountFactor() * static_cast<float>(wave.enemyCount[0]);
  return count > 0 ? xp / count : 0;
}

EntityUtils::WaveMultipliers WaveEnemies::StrengthOf(const EnemyData& kind) const {
  if (kind.type == EnemyType::BOSS) return strength;
  const EntityUtils::WaveMultipliers usual = ofCompany.value_or(strength);
  return {usual.health * static_cast<double>(wave.crowdHealth), usual.damage * static_cast<double>(wave.crowdDamage)};
}

GameEntity& WaveEnemies::Add(GameContext& game, const std::shared_ptr<EnemyData>& kind,
                             const EntityUtils::WaveMultipliers& multipliers) const {
  GameEntity& enemy = *game.CreateEntity();
  enemy.isDelayed(true);
  enemy.inSpawnPool(isPooled);
  enemy.isSavable(isSavable);
  enemy.AddHealthMultiplier(multipliers.health);
  enemy.AddDamageMultiplier(multipliers.damage);
  enemy.AddEnemyData(kind);
  return enemy;
}

int WaveEnemies::Create(GameContext& game) const {
  const int part = number / 30;
  const float ofRich = xp / (2 * kRich), ofOthers = xp / static_cast<float>(2 * std::max(1, CountForXp() - kRich));
  int created = 0;
  for (int i = 0; i < wave.enemies.Count(); i++) {
    const std::shared_ptr<EnemyData> kind = KindOf(wave.enemies[i]);
    const int count = wave.enemyCount[i];
    // Stages multiply crowds, never bosses: a fight knows only one.
    const bool isCounted = kind->type == EnemyType::BOSS || WaveList::IsGuest(stage, number, i);
    const int wanted = isCounted ? count : static_cast<int>(std::ceil(CountFactor() * static_cast<float>(count)));
    for (int j = 0; j < wanted; j++, created++) {
      GameEntity& enemy = Add(game, kind, StrengthOf(*kind));
      const bool isRich = created < kRich;
      enemy.AddXpAmount(isRich ? ofRich : ofOthers);
      enemy.AddEnemyChapterIndex(2 * part + isRich);
    }
  }
  if (!bringsElites) return created;
  for (const engine::AssetRef& elite : wave.elites)
    Add(game, KindOf(elite), ofCompany.value_or(strength)).isElite(true);
  return created + wave.elites.Count();
}
