#include "run/flow/GameStartSystem.h"

#include <algorithm>
#include <numeric>
#include <vector>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Random.h"
#include "player/items/Gear.h"
#include "player/items/GearsData.h"
#include "player/progress/BossRushData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/skills/Buffs.h"
#include "player/skills/EntityUtils.h"
#include "run/combat/LevelUpSystem.h"
#include "run/combat/TimedBuffs.h"
#include "run/flow/GameController.h"
#include "run/flow/Perks.h"
#include "run/state/GameStateSaveData.h"
#include "run/state/RunKind.h"
#include "run/waves/Difficulty.h"

using engine::Random;
using M = GameMatcher;

namespace {

// One of the hero's statistics: what he brings, what it is at the moment, and the bonus that a run gives it.
struct Stat {
  float BaseStats::* value;
  void (GameEntity::*base)(float);
  void (GameEntity::*effective)(float);
  void (GameEntity::*bonus)(float);
  float noBonus;
};
using E = GameEntity;
const Stat kStats[] = {
    {&BaseStats::movementSpeed, &E::AddBaseMovementSpeed, &E::AddSpeed, &E::AddBonusMovementSpeed, 1},
    {&BaseStats::dodge, &E::AddBaseDodge, &E::AddDodge, &E::AddBonusDodge, 0},
    {&BaseStats::cooldownReduction, &E::AddBaseCooldownReduction, &E::AddCooldownReduction,
     &E::AddBonusCooldownReduction, 0},
    {&BaseStats::damageReduction, &E::AddBaseDamageReduction, &E::AddDamageReduction, &E::AddBonusDamageReduction, 0},
    {&BaseStats::healthRegen, &E::AddBaseHpRegen, &E::AddHpRegen, &E::AddBonusHpRegen, 0},
    {&BaseStats::lootRadius, &E::AddBaseLootRadius, &E::AddLootRadius, &E::AddBonusLootRadius, 1},
    {&BaseStats::xpMultiplier, &E::AddBaseXpMultiplier, &E::AddXpMultiplier, &E::AddBonusXpMultiplier, 1},
    {&BaseStats::critChance, &E::AddBaseCritChance, &E::AddCritChance, &E::AddBonusCritChance, 0}};

constexpr SkillType kWeapons[] = {SkillType::STAFF, SkillType::SPELLBOOK, SkillType::SWORD, SkillType::CHAKRAM,
                                  SkillType::ELECTROBRIDGE};  // ordered by the weapon's archetype

const GearPtr& WornGear(size_t slot) { return Saved<GearsData>().equippedGears[slot]; }

}  // namespace

GameStartSystem::GameStartSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::GameStart)), game(contexts.game), state(contexts.gameState) {}

void GameStartSystem::React(const std::vector<GameEntity*>& triggers) {
  const RunKind& kind = RunKind::Current();
  GameEntity& hero = *game.playerEntity();
  const BaseStats& stats = Saved<GearsData>().RecalculateAndGetBaseStats();
  auto& player = Saved<ConvertedPlayerData>();
  if (player.highestAp < stats.attackPower) {
    player.highestAp = stats.attackPower;
    player.SetDirty();
    if (!kind.IsBossRush()) Saved<BossRushData>().TryInitialize(false);
  }
  if (SaveLoadManager::IsTutorialActive()) state.ReplaceTutorial(0);  // a continued first run has passed the tutorial
  Perks::Bring(game);
  SetStats(hero, stats);
  if (kind.isContinued) {
    Saved<GameStateSaveData>().Restore(game, state);
  } else {
    Begin(hero);
  }
  for (GameEntity* trigger : triggers) trigger->gettingDestroyed(true);
}

// ---- What the hero brings along

void GameStartSystem::SetStats(GameEntity& hero, const BaseStats& stats) const {
  hero.AddBaseDamageMultiplier(stats.attackPower / EntityUtils::kUsualDamage);
  hero.AddDamageMultiplier(stats.attackPower / EntityUtils::kUsualDamage);
  hero.AddBonusDamageMultiplier(1);
  hero.AddPermaDamage(1);
  hero.AddBaseMaxHealth(stats.maxHealth);
  hero.AddMaxHealth(stats.maxHealth);
  hero.AddHealth(stats.maxHealth);
  hero.AddPermaSpeed(1);
  for (const Stat& stat : kStats) {
    (hero.*stat.base)(stats.*stat.value);
    (hero.*stat.effective)(stats.*stat.value);
    (hero.*stat.bonus)(stat.noBonus);
  }
}

// ---- A new run

void GameStartSystem::Begin(GameEntity& hero) {
  state.ReplaceEventCollectableCollected(engine::Map<std::string, int>::New());
  const GameController& controller = **GameController::instance;
  if (controller.currentEncounter != EncounterType::count) {
    state.ReplaceEncounterType(controller.currentEncounter);
    state.ReplaceEncounterWave(controller.encounterWave);
  }
  if (game.hasTalentWisdom()) hero.ReplaceXpAmount(game.talentWisdom().value * LevelUpSystem::kXpOfLevel);
  if (game.hasTalentPhoenix()) StartBuff(TimedBuff::Berserk, kPhoenixSeconds);
  const auto rush = RunKind::Current().Rush();
  hero.ReplaceAvailableRevives(rush ? rush->reviveCount : RunKind::Current().IsTutorial() ? 0 : 1);
  hero.ReplaceExtraLives(game.hasArmor5_3() ? 1 : 0);
  hero.ReplaceReviveCount(0);
  AddInitialSkill();
  ChooseSwarmWaves();
  ApplyBuff(hero);
  hero.ReplaceUltiUseCount(0);
  hero.ReplaceUltiFillCount(0);
}

// The hero begins with the skill of his weapon, or with a spell if he has no weapon.
void GameStartSystem::AddInitialSkill() {
  const GearPtr& weapon = WornGear(0);
  const bool isArmed = weapon && weapon->archetypeIndex >= 0 && weapon->archetypeIndex < 5;
  const std::string setting = orvell::OrvellFramework::Settings().initialSkill.value_or("");
  const SkillType type =
      isArmed ? kWeapons[weapon->archetypeIndex] : engine::EnumParse<SkillType>(setting).value_or(SkillType::FROSTBOLT);
  auto matcher = EntityUtils::SkillTypeToGameMatcher(type).value_or(M::Frostbolt);
  const auto skill = game.GetGroup(matcher.AllOf({M::Active}).AnyOf({M::Skill, M::InitialSkill})).Single();
  const bool isMaster = game.gameplayBuff().value == GameplayBuff::WeaponMaster;
  if (skill) skill->ReplaceLevel(isMaster ? 5 : 0);
}

// Flocks come in two of eight parts of the run for sure, and in each other part with an even chance.
void GameStartSystem::ChooseSwarmWaves() {
  std::vector<int> parts(8), chosen;
  std::iota(parts.begin(), parts.end(), 1);
  for (int i = 0; i < 2; i++) {
    const auto drawn = parts.begin() + Random::Range(0, static_cast<int>(parts.size()));
    chosen.push_back(*drawn);
    parts.erase(drawn);
  }
  std::copy_if(parts.begin(), parts.end(), std::back_inserter(chosen), [](int) { return Random::Range(0, 100) <= 49; });
  for (const int part : chosen) state.CreateEntity()->AddSwarmSpawnWave(10 * part + Random::Range(1, 8));
}

void GameStartSystem::ApplyBuff(GameEntity& hero) {
  switch (game.gameplayBuff().value) {
    case GameplayBuff::Scholar:
      return hero.ReplaceBonusXpMultiplier(hero.bonusXpMultiplier().value * 1.2f);
    case GameplayBuff::Attractive:
      return hero.ReplaceBonusLootRadius(hero.bonusLootRadius().value * 3);
    case GameplayBuff::Healthy:
      return hero.ReplaceBonusHpRegen(hero.bonusHpRegen().value + 0.02f);
    case GameplayBuff::Mighty:
      return hero.ReplaceBonusDamageMultiplier(hero.bonusDamageMultiplier().value * 1.2f);
    case GameplayBuff::Ninja:
      return hero.ReplaceBonusDodge(hero.bonusDodge().value + 20);
    case GameplayBuff::Tough:
      return hero.ReplaceBonusDamageReduction(hero.bonusDamageReduction().value + 20);
    case GameplayBuff::Light:
      return hero.ReplaceBonusMovementSpeed(hero.bonusMovementSpeed().value * 1.3f);
    default:
      return;
  }
}
