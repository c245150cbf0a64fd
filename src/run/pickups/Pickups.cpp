#include "run/pickups/Pickups.h"

#include <algorithm>
#include <optional>

#include "base/save/SaveLoadManager.h"
#include "base/sounds/SfxManager.h"
#include "player/config/GameSettings.h"
#include "run/combat/TimedBuffs.h"
#include "run/state/Display.h"
#include "run/state/GameConfigData.h"
#include "run/world/FloatingText.h"
#include "run/world/Walls.h"

using engine::Vec3;
using M = GameMatcher;

namespace {

using E = GameEntity;
using State = GameStateContext;

constexpr float kFlight = 0.7f, kRest = 0.8f;  // seconds that a pickup flies, and lies before it is pulled
constexpr float kBuff = 8;                     // seconds that a buff lasts

struct Kind {
  PowerupKind kind;
  engine::SharedText look;
  bool (E::*is)() const;
  void (E::*mark)(bool);  // null: the kind's component has a value and is added elsewhere
  void (*count)(State& state) = [](State&) {};
  std::optional<ItemLootType> sound = {};
  std::optional<TimedBuff> buff = {};
};

#define FLAG(flag) &E::flag, &E::flag
#define COUNTS(counter, Counter) [](State& state) { state.Replace##Counter(state.counter().value + 1); }
const Kind kKinds[] = {
    {PowerupKind::Gold, "GoldPowerup", &E::hasGold, nullptr,
     COUNTS(totalCollectedGoldContainer, TotalCollectedGoldContainer), ItemLootType::Gold},
    {PowerupKind::Health, "HealthPowerup", FLAG(isHeal),
     COUNTS(totalCollectedHealthContainer, TotalCollectedHealthContainer), ItemLootType::Health},
    {PowerupKind::Magnet, "MagnetPowerup", FLAG(isMagnet),
     COUNTS(totalCollectedMagnetContainer, TotalCollectedMagnetContainer), ItemLootType::Magnet},
    {PowerupKind::DoubleDamage,
     "DoubleDamagePowerup",
     FLAG(isDoubleDamage),
     COUNTS(totalCollectedDoubleDamageContainer, TotalCollectedDoubleDamageContainer),
     {},
     TimedBuff::DoubleDamage},
    {PowerupKind::Berserk, "BerserkPowerup", FLAG(isBerserk),
     COUNTS(totalCollectedBerserkContainer, TotalCollectedBerserkContainer), ItemLootType::Berserk, TimedBuff::Berserk},
    {PowerupKind::DoubleXP, "DoubleXPPowerup", FLAG(isDoubleXP), COUNTS(totalCollectedDoubleXP, TotalCollectedDoubleXP),
     ItemLootType::DoubleXp, TimedBuff::DoubleXp},
    {PowerupKind::MainSkill, "FreezePowerup", FLAG(isMainSkill)},
    {PowerupKind::Freeze, "FreezePowerup", FLAG(isFreeze)},  // only old saves still have this one
};
#undef COUNTS
#undef FLAG

}  // namespace

void Pickups::Make(E& pickup, PowerupKind kind, int gold) {
  const auto* found = std::ranges::find(kKinds, kind, &Kind::kind);
  if (found == std::end(kKinds)) throw engine::Error("there is no pickup " + std::to_string(static_cast<int>(kind)));
  pickup.isPowerup(true);
  if (found->mark) (pickup.*found->mark)(true);
  if (kind == PowerupKind::Gold) pickup.AddGold(gold);
  if (kind != PowerupKind::MainSkill) pickup.AddPowerupType(static_cast<int>(kind));
  pickup.AddPrefab(found->look);
  pickup.AddPhysicsPrefab(SaveLoadManager::Refs().ingameAssetRefs.powerupPhysicsObjectRef);
}

void Pickups::Throw(E& pickup, Vec3 from, Vec3 to) {
  Contexts& contexts = Contexts::sharedInstance();
  pickup.AddPosition(WallUtils::MoveInside(contexts.game, to, kRoom));
  pickup.AddSpawnAnimation(from, kFlight, contexts.gameState.time().value);
}

void Pickups::PullLater(E& pickup) {
  pickup.isDelayed(true);
  pickup.AddStartTime(Contexts::sharedInstance().gameState.time().value);
}

// ---- What the hero gets

PowerupHitSystem::PowerupHitSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Pulled, M::Powerup, M::Destroyed}))),
      game(contexts.game),
      state(contexts.gameState),
      gems(game.GetGroup(M::Xp)),
      weapons(game.GetGroup(M::AllOf({M::InitialSkill, M::Level}).NoneOf({M::Maxed}))) {}

void PowerupHitSystem::React(const std::vector<E*>& pickups) {
  for (E* pickup : pickups) {
    state.ReplaceTotalCollectedContainer(state.totalCollectedContainer().value + 1);
    pickup->hasEventCollectable() ? Collect(*pickup) : Take(*pickup);
  }
}

void PowerupHitSystem::Take(const E& pickup) const {
  const auto* kind = std::ranges::find_if(kKinds, [&pickup](const Kind& each) { return (pickup.*each.is)(); });
  if (kind == std::end(kKinds)) return;
  kind->count(state);
  if (kind->sound) SfxManager::PlayItemLoot(*kind->sound, OnWhen::DEFAULT);
  if (kind->buff) {
    const float longer = game.hasTalentBoost() ? game.talentBoost().value / 100 : 0;
    return StartBuff(*kind->buff, kBuff * (1 + longer));
  }
  switch (kind->kind) {
    case PowerupKind::Gold:
      state.ReplaceGoldCollected(state.goldCollected().value + pickup.gold().value);
      return Display::ShowGold();
    case PowerupKind::Health:
      return Heal();
    case PowerupKind::Magnet:
      for (E* gem : gems.All()) gem->gettingPulled(true);
      return;
    case PowerupKind::MainSkill:
      return RaiseWeapon();
    default:
      return;
  }
}

void PowerupHitSystem::Heal() const {
  E& hero = *game.playerEntity();
  const double most = hero.maxHealth().value, healed = most / 5 * (game.hasGlove2_2() ? 1.25 : 1);
  hero.ReplaceHealed(hero.healed().value + healed);
  state.ReplaceHealthRestored(state.healthRestored().value + std::min(most - hero.health().value, healed));
}

void PowerupHitSystem::RaiseWeapon() const {
  state.CreateEntity()->AddProc(ProcType::Gained, "ingame_floating_mainSkillGained");
  E* weapon = weapons.Single();
  // The weapon is `Maxed` only a pass later, and the hero may take two of these pickups at once.
  if (weapon && weapon->level().value < GameConfigData::Of(*weapon).maxLevel - 1) {
    weapon->ReplaceLevel(weapon->level().value + 1);
  }
}

void PowerupHitSystem::Collect(E& pickup) const {
  pickup.isStopTracking(true);
  engine::Map<std::string, int> collected = state.eventCollectableCollected().value;
  collected[pickup.eventCollectable().collectableID]++;
  SfxManager::Play2D(SoundEvent::gp_item_event);
}

KeyHitSystem::KeyHitSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Pulled, M::Key, M::Destroyed}))),
      state(contexts.gameState) {}

void KeyHitSystem::React(const std::vector<E*>& keys) {
  for (const E* key : keys) {
    if (key->key().type == 0) {
      state.ReplaceSilverKeysCollected(state.silverKeysCollected().value + 1);
    } else {
      state.ReplaceGoldKeysCollected(state.goldKeysCollected().value + 1);
    }
  }
}

// ---- Pickups that come to the hero by themselves

DelayedPullSystem::DelayedPullSystem(Contexts& contexts, ecs::MatcherOf<E> kind)
    : state(contexts.gameState), waiting(contexts.game.GetGroup(kind.AllOf({M::Delayed, M::StartTime}))) {}

void DelayedPullSystem::Execute() {
  for (E* pickup : waiting.All()) {
    if (state.time().value <= pickup->startTime().value + kRest) return;
    pickup->gettingPulled(true);
    pickup->isDelayed(false);
  }
}
