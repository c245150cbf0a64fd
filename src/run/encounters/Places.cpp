/*
 * Builds the entities that make up a place: a shrine, a boss altar, or a ring with its chest and
 * guardians. Make decides what a new place is like, by chance or by the wave, while the other
 * functions build what they are told to. Begin has to run before anything is linked to a place,
 * because the links hold the Id that it gives.
 */
#include "run/encounters/Places.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/Random.h"
#include "engine/data/Text.h"
#include "player/config/GameSettings.h"
#include "run/pickups/Chests.h"
#include "run/waves/Waves.h"

namespace {

constexpr float kBossCallSeconds = 3;
constexpr int kGuardians = 4;

const IngameAssetRefs& Refs() { return SaveLoadManager::Refs().ingameAssetRefs; }

GameEntity& Begin(GameEntity& place, const char* look) {
  place.AddId(place.creationIndex());
  place.AddPrefab(look);
  return place;
}

// The zone that the hero touches to set the place off.
GameEntity& AddZone(GameContext& game, const GameEntity& place, const engine::AssetRef& body) {
  // Shrines and altars get only their look here. The body to be touched belongs to this separate
  // entity, which leads back to its place by the link.
  GameEntity& zone = *game.CreateEntity();
  zone.AddLinkedEntity(place.id().value);
  zone.AddPosition(place.position().value);
  zone.AddPhysicsPrefab(body);
  return zone;
}

const char* LookOf(BlessingType blessing) {
  switch (blessing) {
    case BlessingType::SPEED:
      return "SpeedBlessingShrine";
    case BlessingType::LEVEL:
      return "LevelBlessingShrine";
    case BlessingType::HEALTH:
      return "HealthBlessingShrine";
    case BlessingType::DAMAGE:
      return "DamageBlessingShrine";
    case BlessingType::count:
      break;
  }
  // Reached with `count` or a value that has no case: a plain look rather than none.
  return "BlessingShrine";
}

}  // namespace

std::string Places::Make(GameEntity& place, EncounterType type) {
  GameContext& game = Contexts::sharedInstance().game;
  GameStateContext& state = Contexts::sharedInstance().gameState;
  if (type == EncounterType::BLESSING) {
    const auto blessing = static_cast<BlessingType>(engine::Random::Range(0, static_cast<int>(BlessingType::count)));
    MakeShrine(game, place, blessing, true);
    return engine::ToLower("blessing_" + engine::EnumName(blessing));
  }
  if (type == EncounterType::BOSS) {
    MakeAltar(game, place, true);
  } else {
    // Any type but the two above ends up here. The ring comes first, since AddGuardians copies its
    // Id to the spawner.
    MakeRing(place, true);
    // A first strength, from the wave in which the place appears; GuardianUpdateSystem sets it
    // anew when the hero comes near. Mind the order: health is first here, but AddGuardians takes
    // damage first.
    const auto [health, damage] = Waves::StrengthOfOne(game, state);
    AddGuardians(game, place, kGuardians, damage, health);
    AddChest(game, place, state.wave().value >= SkillChests::kRichWave);
    state.ReplaceTotalDroppedChest(state.totalDroppedChest().value + 1);
  }
  return engine::ToLower(engine::EnumName(type));
}

void Places::MakeMap(GameEntity& map) {
  map.isEventMap(true);
  map.gettingTracked(true);
  map.AddPrefab("Map");
  map.AddPhysicsPrefab(Refs().powerupPhysicsObjectRef);
}

void Places::MakeShrine(GameContext& game, GameEntity& shrine, BlessingType blessing, bool isNew) {
  Begin(shrine, LookOf(blessing)).gettingTracked(isNew);
  shrine.isBlessingShrine(true);
  shrine.AddBlessingType(blessing);
  // A shrine that was used already keeps its look but has no zone left to touch. The zone carries
  // the blessing itself, beside the link.
  if (isNew) AddZone(game, shrine, Refs().blessingPhysicsObjectRef).AddBlessingType(blessing);
}

void Places::MakeAltar(GameContext& game, GameEntity& altar, bool isNew) {
  Begin(altar, "BossEncounter").gettingTracked(isNew);
  altar.isBossEncounter(true);
  if (!isNew) return;
  GameEntity& zone = AddZone(game, altar, Refs().bossEncounterPhysicsObjectRef);
  zone.isBossEncounter(true);
  zone.AddEndTime(kBossCallSeconds);
}

void Places::MakeRing(GameEntity& ring, bool isNew) {
  Begin(ring, "GuardianEncounter").gettingTracked(isNew);
  ring.isGuardianEncounter(true);
  // Unlike shrines and altars, a ring has its body on itself, and gets it even when it is done.
  // Only this flag and the tracking differ then.
  ring.isActive(isNew);
  ring.AddPhysicsPrefab(Refs().guardianEncounterPhysicsObjectRef);
}

GameEntity& Places::AddChest(GameContext& game, GameEntity& ring, bool isRich) {
  GameEntity& chest = *game.CreateEntity();
  chest.isChest(true);
  // The ring has the same flag. By it GuardianEncounter tells this chest from others.
  chest.isGuardianEncounter(true);
  chest.isMin2SkillChest(isRich);
  chest.AddPosition(ring.position().value);
  chest.AddPhysicsPrefab(Refs().guardianChestPhysicsObjectRef);
  // The chest needs its Id before the ring can point to it. GuardianCounterSystem::FreeChest finds
  // the chest by this link.
  ring.AddLinkedEntity(Begin(chest, "GuardianChest").id().value);
  return chest;
}

void Places::AddGuardians(GameContext& game, const GameEntity& ring, int count, double damageMultiplier,
                          double healthMultiplier) {
  // The flag is set on the context, which has one spawner entity for it. Replace instead of Add
  // lets the lines below work on a new spawner as well as on one that already holds values.
  game.isGuardianSpawner(true);
  GameEntity& spawner = *game.guardianSpawnerEntity();
  spawner.ReplacePosition(ring.position().value);
  spawner.ReplaceCount(count);
  spawner.ReplaceLinkedEntity(ring.id().value);
  spawner.ReplaceDamageMultiplier(damageMultiplier);
  spawner.ReplaceHealthMultiplier(healthMultiplier);
}
