#include "run/flow/GameStartSystem.h"

#include <algorithm>
#include <numeric>
#include <vector>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Random.h"
#include "player/heroes/HeroesData.h"
#include "player/items/Gear.h"
#include "player/items/GearsData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/TalentsData.h"
#include "player/skills/Buffs.h"
#include "player/skills/EntityUtils.h"
#include "run/combat/LevelUpSystem.h"
#include "run/flow/GameController.h"
#include "run/state/GameStateSaveData.h"
#include "run/state/RunKind.h"

using engine::Random;
using M = GameMatcher;

namespace {

using Flag = void (GameContext::*)(bool);

// What gear gives beside its numbers: by slot and archetype, a perk for each tier that its rarity reaches.
const Flag kGearPerks[][5][3] = {
    {{&GameContext::hasWeapon1_1, &GameContext::hasWeapon1_2},
     {&GameContext::hasWeapon2_1, &GameContext::hasWeapon2_2},
     {&GameContext::hasWeapon3_1, &GameContext::hasWeapon3_2},
     {&GameContext::hasWeapon4_1, &GameContext::hasWeapon4_2},
     {&GameContext::hasWeapon5_1, &GameContext::hasWeapon5_2, &GameContext::hasWeapon5_3}},
    {{&GameContext::hasArmor1_1, &GameContext::hasArmor1_2},
     {&GameContext::hasArmor2_1, &GameContext::hasArmor2_2},
     {&GameContext::hasArmor3_1, &GameContext::hasArmor3_2},
     {&GameContext::hasArmor4_1, &GameContext::hasArmor4_2},
     {&GameContext::hasArmor5_1, &GameContext::hasArmor5_2, &GameContext::hasArmor5_3}},
    {{&GameContext::hasGlove1_1, &GameContext::hasGlove1_2},
     {&GameContext::hasGlove2_1, &GameContext::hasGlove2_2},
     {&GameContext::hasGlove3_1, &GameContext::hasGlove3_2},
     {&GameContext::hasGlove4_1, &GameContext::hasGlove4_2},
     {&GameContext::hasGlove5_1, &GameContext::hasGlove5_2, &GameContext::hasGlove5_3}},
    {{&GameContext::hasBoot1_1, &GameContext::hasBoot1_2},
     {&GameContext::hasBoot2_1, &GameContext::hasBoot2_2},
     {&GameContext::hasBoot3_1, &GameContext::hasBoot3_2},
     {&GameContext::hasBoot4_1, &GameContext::hasBoot4_2},
     {&GameContext::hasBoot5_1, &GameContext::hasBoot5_2, &GameContext::hasBoot5_3}},
    {{&GameContext::hasRing1_1, &GameContext::hasRing1_2},
     {&GameContext::hasRing2_1, &GameContext::hasRing2_2},
     {&GameContext::hasRing3_1, &GameContext::hasRing3_2},
     {&GameContext::hasRing4_1, &GameContext::hasRing4_2},
     {&GameContext::hasRing5_1, &GameContext::hasRing5_2, &GameContext::hasRing5_3}},
    {{&GameContext::hasAmulet1_1, &GameContext::hasAmulet1_2},
     {&GameContext::hasAmulet2_1, &GameContext::hasAmulet2_2},
     {&GameContext::hasAmulet3_1, &GameContext::hasAmulet3_2},
     {&GameContext::hasAmulet4_1, &GameContext::hasAmulet4_2},
     {&GameContext::hasAmulet5_1, &GameContext::hasAmulet5_2, &GameContext::hasAmulet5_3}},
};
constexpr ItemRarity kTiers[] = {ItemRarity::Uncommon, ItemRarity::Epic, ItemRarity::Artifact};

const Flag kHeroPerks[][2] = {
    // from these levels on
    {&GameContext::hasDived_1, &GameContext::hasDived_2},     {&GameContext::hasZada_1, &GameContext::hasZada_2},
    {&GameContext::hasVaverov_1, &GameContext::hasVaverov_2}, {&GameContext::hasRuzazo_1, &GameContext::hasRuzazo_2},
    {&GameContext::hasZoz_1, &GameContext::hasZoz_2},         {&GameContext::hasDovu_1, &GameContext::hasDovu_2},
};
constexpr int kPerkLevels[] = {40, 80};

void (GameContext::* const kTalents[])(float) = {
    // as in majorTalentValues
    &GameContext::ReplaceTalentDrain,       &GameContext::ReplaceTalentDash,
    &GameContext::ReplaceTalentWisdom,      &GameContext::ReplaceTalentGreed,
    &GameContext::ReplaceTalentRecuperate,  &GameContext::ReplaceTalentBoost,
    &GameContext::ReplaceTalentProficiency, &GameContext::ReplaceTalentEnlarge,
    &GameContext::ReplaceTalentCoupDeGrace, &GameContext::ReplaceTalentMercy,
    &GameContext::ReplaceTalentDeflect,     &GameContext::ReplaceTalentAttract,
    &GameContext::ReplaceTalentPhoenix,     &GameContext::ReplaceTalentMegaCrit,
};

// The hero's value of his own, what it is at the moment, and what a run adds or multiplies.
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
constexpr double kUsualDamage = 30;  // attack power at which spells do what their tables say

constexpr SkillType kWeapons[] = {SkillType::STAFF, SkillType::SPELLBOOK, SkillType::SWORD, SkillType::CHAKRAM,
                                  SkillType::ELECTROBRIDGE};  // by archetype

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
  }
  if (kind.IsTutorial()) state.ReplaceTutorial(0);
  SetPerks();
  SetStats(hero, stats);
  SetEnchantedSet(hero);
  if (kind.isContinued) {
    Saved<GameStateSaveData>().Restore(game, state);
  } else {
    Begin(hero);
  }
  for (GameEntity* trigger : triggers) trigger->gettingDestroyed(true);
}

// ---- What the player brings along

void GameStartSystem::SetPerks() {
  for (size_t slot = 0; slot < std::size(kGearPerks); slot++) {
    const GearPtr& gear = WornGear(slot);
    if (!gear || gear->archetypeIndex < 0 || gear->archetypeIndex >= 5) continue;
    for (size_t tier = 0; tier < std::size(kTiers); tier++) {
      const Flag perk = kGearPerks[slot][gear->archetypeIndex][tier];
      if (perk && gear->rarity >= kTiers[tier]) (game.*perk)(true);
    }
  }
  auto& talents = Saved<TalentsData>();
  talents.ReCalculateTalents();
  for (int i = 0; i < talents.majorTalentValues.Count() && i < static_cast<int>(std::size(kTalents)); i++) {
    if (talents.majorTalentValues[i] > 0) (game.*kTalents[i])(talents.majorTalentValues[i]);
  }
  const Hero& hero = *Saved<HeroesData>().GetCurrentHero();
  const auto type = static_cast<size_t>(hero.GetType());
  if (type >= std::size(kHeroPerks)) return;
  for (size_t i = 0; i < 2; i++) (game.*kHeroPerks[type][i])(hero.GetLevel() >= kPerkLevels[i]);
}

void GameStartSystem::SetStats(GameEntity& hero, const BaseStats& stats) const {
  hero.AddBaseDamageMultiplier(stats.attackPower / kUsualDamage);
  hero.AddDamageMultiplier(stats.attackPower / kUsualDamage);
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

void GameStartSystem::SetEnchantedSet(const GameEntity& hero) {
  const GearsData& gears = Saved<GearsData>();
  game.ReplaceHexSetBonus(gears.hexSetBonusCount);
  game.ReplaceOverchargeDuration(gears.overchargeDuration);
  game.isNaked(gears.isNaked);
  if (gears.hexSetBonusCount <= 1) return;
  game.isProjectileAura(true);
  GameEntity& aura = *game.projectileAuraEntity();
  aura.AddPosition(hero.position().value);
  aura.AddPrefab("PlayerProjectileAura");
  aura.AddSize(hero.extraRadius().value / 7.5f + 1);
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
  const auto rush = RunKind::Current().Rush();
  hero.ReplaceAvailableRevives(rush ? rush->reviveCount : RunKind::Current().IsTutorial() ? 0 : 1);
  hero.ReplaceExtraLives(game.hasArmor5_3() ? 1 : 0);
  hero.ReplaceReviveCount(0);
  AddInitialSkill();
  ChooseSwarmWaves();
  ApplyBuff(hero);
  const float now = state.time().value;
  if (game.hasZada_1()) game.ReplaceZadaNoHitBuff(now, 0);
  if (game.hasZada_2()) game.ReplaceZadaNoDamageBuff(now, 0);
  hero.ReplaceUltiUseCount(0);
  hero.ReplaceUltiFillCount(0);
  hero.ReplaceTotalDistanceWalked(0);
}

void GameStartSystem::AddInitialSkill() {
  const GearPtr& weapon = WornGear(0);
  const std::string setting = orvell::OrvellFramework::Settings().initialSkill.value_or("");
  const auto learn = [this](SkillType type) {
    auto matcher = EntityUtils::SkillTypeToGameMatcher(type).value_or(M::Frostbolt);
    const auto skill = game.GetGroup(matcher.AllOf({M::Active}).AnyOf({M::Skill, M::InitialSkill})).Single();
    const bool isMaster = game.gameplayBuff().value == GameplayBuff::WeaponMaster;
    if (skill) skill->ReplaceLevel(isMaster ? 5 : 0);
  };
  if (weapon && weapon->archetypeIndex >= 0 && weapon->archetypeIndex < 5) learn(kWeapons[weapon->archetypeIndex]);
  // Also beside a weapon, until weapons attack: nobody learns anything who can't kill.
  learn(engine::EnumParse<SkillType>(setting).value_or(SkillType::FROSTBOLT));
}

// In two of eight parts of the run for sure, and in each other with an even chance.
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
