#include "run/flow/Trial.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "engine/content/Assets.h"
#include "engine/core/Error.h"
#include "engine/data/Text.h"
#include "player/config/GameSettings.h"
#include "run/encounters/Places.h"
#include "run/spells/Spell.h"
#include "run/spells/SpellTrial.h"
#include "run/state/EnemyDataSO.h"
#include "run/ultimates/UltiTrial.h"
#include "run/waves/Waves.h"
#include "run/world/Walls.h"

using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kDistance = 7, kFarther = 0.35f;  // of the first, and of each further one
constexpr float kRoom = 2;                        // from an enemy's middle to a wall
constexpr float kGoldenAngle = 137.5f;            // spreads any number evenly
constexpr float kLife = 1, kLifeOfBoss = 4;  // seconds, of an enemy that does something at its end, and of an idle boss

// The kind alone, or doing that one thing only.
std::shared_ptr<EnemyData> FindKind(std::string_view name, std::string_view attack) {
  const auto kind = engine::Assets::Load<EnemyDataSO>("enemies/kinds/" + std::string(name))->GetData();
  if (attack.empty()) return kind;
  const auto only = std::make_shared<EnemyData>(*kind);
  const auto skill = engine::EnumParse<EnemySkill>(attack);
  const auto basic = engine::EnumParse<BasicAttack>(attack);
  if (!skill && !basic) throw engine::Error("no boss can " + std::string(attack));
  if (skill ? !kind->skills.Contains(*skill) : *basic != BasicAttack::NONE && *basic != kind->basicAttack) {
    throw engine::Error(std::string(name) + " has no " + std::string(attack));
  }
  only->skills = engine::List<EnemySkill>::New();
  if (skill) only->skills.Add(*skill);
  only->basicAttack = basic.value_or(BasicAttack::NONE);
  return only;
}

// Spread around the hero, within the arena.
Vec3 Place(int number) {
  GameContext& game = Contexts::sharedInstance().game;
  const Vec3 hero = game.playerEntity()->position().value;
  const auto place = static_cast<float>(number);
  const Vec3 free = engine::RotateAround(hero + Vec3(0, kDistance + kFarther * place, 0), hero, kGoldenAngle * place);
  return WallUtils::MoveInside(game, free, kRoom);
}

}  // namespace

void Trial::ChooseHero() {
  for (const std::string_view each : engine::Split(*wanted, ',')) {
    const auto parts = engine::Split(each, ':');
    const auto ulti = engine::EnumParse<UltiType>(parts[0]);
    if (ulti) UltiTrial::Choose(*ulti, parts.size() > 1 ? std::stoi(std::string(parts[1])) : 1);
  }
}

Trial::Trial(Contexts& contexts)
    : game(contexts.game),
      state(contexts.gameState),
      ending(game.GetGroup(M::Enemy.AnyOf({M::Melee1, M::OnDeath1, M::OnDeath2, M::OnDeath3}).NoneOf({M::Minion}))) {
  Waves::areHeld = true;
}

void Trial::Execute() {
  if (!state.hasWave() || !state.waveEntity()->hasHealthMultiplier()) return;
  if (!hasBegun) Begin();
  if (hasCrowd) SpellTrial::KeepCrowd(levelOfSpells);
  if (end > 0 && state.time().value > end) End();
}

void Trial::Begin() {
  hasBegun = true;
  end = state.time().value + kLife;
  SpellTrial::Disarm();
  for (const std::string_view each : engine::Split(*wanted, ',')) {
    const auto parts = engine::Split(each, '*');
    Send(parts[0], parts.size() > 1 ? std::stoi(std::string(parts[1])) : 1);
  }
  if (!hasOthers) GatherCrowd();
}

void Trial::Send(std::string_view kind, int number) {
  const auto parts = engine::Split(kind, ':');
  const std::string_view attack = parts.size() > 1 ? parts[1] : "";
  if (const auto spell = engine::EnumParse<SkillType>(parts[0])) return Teach(*spell, attack);
  if (engine::EnumParse<UltiType>(parts[0])) return UltiTrial::Charge();
  hasOthers = true;
  if (kind == "CHEST") return DropChests(number);
  if (const auto type = engine::EnumParse<EncounterType>(kind)) return Build(*type);
  const std::shared_ptr<EnemyData> data = FindKind(parts[0], attack);
  // On such a wave a boss has skills, too.
  if (data->type == EnemyType::BOSS) {
    state.waveEntity()->isSecondMilestone(!data->skills.IsEmpty());
    state.waveEntity()->isFinalMilestone(attack.empty());
    if (attack == "NONE") end = state.time().value + kLifeOfBoss;
  }
  for (int i = 0; i < number; i++) {
    GameEntity& enemy = *game.CreateEntity();
    enemy.AddEnemyData(data);
    enemy.isElite(kind.starts_with("elite-"));
    enemy.AddHealthMultiplier(1000);
    enemy.AddDamageMultiplier(1);
    enemy.AddInitialPosition(Place(game.GetGroup(M::EnemyData).Count() - 1));
  }
}

void Trial::Teach(SkillType spell, std::string_view level) {
  const int number = level.empty() ? 0 : std::stoi(std::string(level)) - 1;
  const Spell taught(SpellTrial::Teach(spell, number));  // the sources of an evolved one are at their last level
  levelOfSpells = std::max(levelOfSpells, taught.Source(0).level().value);
}

void Trial::GatherCrowd() {
  hasCrowd = true;
  SpellTrial::KeepCrowd(levelOfSpells);
  int place = 0;
  for (GameEntity* enemy : game.GetGroup(M::EnemyData).All()) enemy->AddInitialPosition(Place(place++));
}

void Trial::DropChests(int number) {
  for (int i = 0; i < number; i++) {
    GameEntity& chest = *game.CreateEntity();
    chest.AddPosition(game.playerEntity()->position().value);
    Places::MakeChest(chest, false);
  }
}

void Trial::Build(EncounterType type) {
  const GameSettings& refs = SaveLoadManager::Refs();
  state.ReplaceMegaBossData(engine::Assets::Load<EnemyDataSO>(refs.megaBossRef));
  state.ReplaceGuardianData(engine::Assets::Load<EnemyDataSO>(refs.guardianRef));
  GameEntity& place = *game.CreateEntity();
  place.AddPosition(game.playerEntity()->position().value + Vec3(0, kDistance, 0));
  Places::Make(place, type);
}

void Trial::End() {
  for (GameEntity* enemy : ending.All()) enemy->gettingDestroyed(true);
  for (GameEntity* boss : game.GetGroup(M::Boss).All()) {
    const EnemyData& kind = *boss->enemyData().value;
    if (kind.skills.IsEmpty() && kind.basicAttack == BasicAttack::NONE) boss->ReplaceHealth(0);
  }
  end = 0;
}
