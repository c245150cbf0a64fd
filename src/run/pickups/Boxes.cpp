#include "run/pickups/Boxes.h"

#include <algorithm>
#include <limits>
#include <utility>
#include <vector>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/sounds/SfxManager.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "player/config/GameSettings.h"
#include "player/config/RemoteConfigData.h"
#include "player/config/StageData.h"
#include "run/pickups/Pickups.h"
#include "run/state/RunKind.h"
#include "run/world/Effects.h"

using engine::Random;
using engine::Vec2;
using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kAround = 6.5f;                               // how far a box lies from its field's middle
constexpr float kInside = 0.9f, kMiddleInside = 1.1f * 0.9f;  // parts of the arena that boxes and fields may lie in
constexpr float kTooFar = 125;                                // squared distance from which the hero can't break a box
constexpr float kRefill = 15;                                 // seconds until a field gets another box
constexpr int kLongWithoutHealth = 4, kLongWithoutMagnet = 8, kLongWithoutBuff = 21;  // boxes until one must hold it

// A ground may have boxes with a look of its own: "Container_snow".
engine::SharedText LookOn(const engine::AssetRef& ground) {
  static std::string own;  // static, so that a new box allocates nothing
  const std::string_view path = ground.Path();
  own.assign("Container_").append(path.substr(path.rfind('/') + 1));
  return SaveLoadManager::Refs().ingameAssetRefs.visualRefs.Has(own) ? own : "Container";
}

// In an arena there is little new ground: a field whose box was opened gets another one after a while.
void Refill(glm::ivec2 field) {
  Contexts& contexts = Contexts::sharedInstance();
  const auto clear = [&state = contexts.gameState, field](GameEntity* timer) {
    engine::List<glm::ivec2>(state.containerSpawnData().value).Remove(field);
    timer->gettingDestroyed(true);
    return true;
  };
  contexts.game.CreateEntity()->AddDelayedAction(clear, contexts.gameState.time().value + kRefill);
}

}  // namespace

void Boxes::Make(GameEntity& box, int x, int y) {
  box.isContainer(true);
  box.AddId(box.creationIndex());
  box.AddCoordinate(x, y);
  box.AddPrefab(LookOn(Contexts::sharedInstance().gameState.stageData().value->groundChunkAssetReference));
  box.AddPhysicsPrefab(SaveLoadManager::Refs().ingameAssetRefs.containerPhysicsObjectRef);
}

void Boxes::RefillEmptyFields() {
  Contexts& contexts = Contexts::sharedInstance();
  if (!contexts.game.isWallSpawn()) return;
  std::vector<glm::ivec2> full{{0, 0}};  // the hero's first field never has a box
  for (const GameEntity* box : contexts.game.GetGroup(M::AllOf({M::Container, M::Coordinate})).All()) {
    full.emplace_back(box->coordinate().x, box->coordinate().y);
  }
  for (const glm::ivec2 field : contexts.gameState.containerSpawnData().value) {
    if (std::ranges::find(full, field) == full.end()) Refill(field);
  }
}

void Boxes::LetKindsRest(GameStateContext& state) {
  const int buffs = state.totalOpenedBerserkContainer().value + state.totalOpenedDoubleDamageContainer().value;
  state.ReplaceHealPowerupLockedWave(1 + 2 * state.totalOpenedHealthContainer().value);
  state.ReplaceMagnetPowerupLockedWave(10 + 20 * state.totalOpenedMagnetContainer().value);
  state.ReplaceBuffPowerupLockedWave(10 + 20 * buffs);
  state.ReplaceDoubleXPPowerupLockedWave(10 + 1000 * state.totalOpenedDoubleXP().value);  // practically once in a run
}

// ---- Where boxes stand

ContainerSpawnSystem::ContainerSpawnSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Player, M::Coordinate}))),
      game(contexts.game),
      state(contexts.gameState),
      hasCome(!RunKind::Current().isContinued) {}

void ContainerSpawnSystem::React(const std::vector<GameEntity*>& heroes) {
  if (!std::exchange(hasCome, true)) return;
  const auto [x, y] = std::pair(heroes.front()->coordinate().x, heroes.front()->coordinate().y);
  engine::List<glm::ivec2> known = state.containerSpawnData().value;
  for (const int right : {-1, 0, 1}) {
    for (const int up : {-1, 0, 1}) {
      const glm::ivec2 field(x + right, y + up);
      if ((right == 0 && up == 0) || known.Contains(field)) continue;
      known.Add(field);
      Place(field.x, field.y);
    }
  }
}

Wall ContainerSpawnSystem::Arena(float part) const {
  constexpr float kEndless = std::numeric_limits<float>::max();
  return {.HalfWidth = game.hasWallWidth() ? part * game.wallWidth().value : kEndless,
          .HalfHeight = game.hasWallHeight() ? part * game.wallHeight().value : kEndless};
}

void ContainerSpawnSystem::Place(int x, int y) const {
  const Vec2 middle = game.coordinateSize().size * Vec2(x, y);
  if (!Arena(kMiddleInside).Contains(middle)) return;
  const Wall around{.HalfWidth = kAround, .HalfHeight = kAround, .Center = middle};
  GameEntity& box = *game.CreateEntity();
  box.AddPosition(Vec3(WallUtils::PickRandomPointInWall(Arena(kInside).Union(around)), 0));
  Boxes::Make(box, x, y);
  state.ReplaceTotalSpawnedContainer(state.totalSpawnedContainer().value + 1);
}

// ---- What boxes hold

ContainerDestroySystem::ContainerDestroySystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Container, M::Destroyed}))),
      game(contexts.game),
      state(contexts.gameState) {}

void ContainerDestroySystem::React(const std::vector<GameEntity*>& boxes) {
  for (GameEntity* box : boxes) {
    SfxManager::PlayCoreSfx(CoreType::ChestPickupDefault);
    if (box->distanceToPlayerSqr().value > kTooFar) {
      box->gettingDestroyed(false);
    } else {
      Open(*box);
    }
  }
}

void ContainerDestroySystem::Open(const GameEntity& box) const {
  const Vec3 place(Vec2(box.position().value), 0);
  Effects::Show(SaveLoadManager::Refs().containerExplosionRef, place);
  const PowerupKind drawn = Draw();
  Remember(drawn);
  Boxes::LetKindsRest(state);
  GameEntity& pickup = *game.CreateEntity();
  pickup.AddPosition(place);
  Pickups::Make(pickup, drawn, SaveLoadManager::remoteConfigData().gameplayBoxGoldEarning);
  if (game.isWallSpawn()) Refill({box.coordinate().x, box.coordinate().y});
}

// Some pickups don't come again for some waves, and come for certain when they haven't come for long.
PowerupKind ContainerDestroySystem::Draw() const {
  using enum PowerupKind;
  const int wave = state.hasWave() ? state.wave().value : 0;
  const bool heals = wave > state.healPowerupLockedWave().value, hasBuffs = wave > state.buffPowerupLockedWave().value,
             hasXp = wave > state.doubleXPPowerupLockedWave().value,
             hasMagnets = wave > state.magnetPowerupLockedWave().value &&
                          orvell::OrvellFramework::Settings().directXpGainAmount < 100;  // at 100 there are no gems
  const auto drawBuff = [] { return Random::Range(0, 2) == 0 ? Berserk : DoubleDamage; };
  if (heals && state.healPowerupBLPCount().value >= kLongWithoutHealth) return Health;
  if (hasMagnets && state.magnetPowerupBLPCount().value >= kLongWithoutMagnet) return Magnet;
  if (hasBuffs && state.buffPowerupBLPCount().value >= kLongWithoutBuff) return drawBuff();
  int drawn = Random::Range(0, 100);
  if (heals && (drawn -= 20) < 0) return Health;
  if (hasMagnets && (drawn -= 10) < 0) return Magnet;
  if (hasBuffs && (drawn -= 10) < 0) return drawBuff();
  if (hasXp && (drawn -= 5) < 0) return DoubleXP;
  return Gold;
}

#define RAISE(counter, Counter, by) state.Replace##Counter(state.counter().value + (by))
void ContainerDestroySystem::Remember(PowerupKind drawn) const {
  using enum PowerupKind;
  RAISE(totalOpenedContainer, TotalOpenedContainer, 1);
  RAISE(healPowerupBLPCount, HealPowerupBLPCount, 1);
  RAISE(magnetPowerupBLPCount, MagnetPowerupBLPCount, 1);
  RAISE(buffPowerupBLPCount, BuffPowerupBLPCount, 1);
  switch (drawn) {
    case Health:
      state.ReplaceHealPowerupBLPCount(0);
      return RAISE(totalOpenedHealthContainer, TotalOpenedHealthContainer, 1);
    case Magnet:
      state.ReplaceMagnetPowerupBLPCount(0);
      return RAISE(totalOpenedMagnetContainer, TotalOpenedMagnetContainer, 1);
    case Berserk:
    case DoubleDamage:
      state.ReplaceBuffPowerupBLPCount(0);
      return drawn == Berserk ? RAISE(totalOpenedBerserkContainer, TotalOpenedBerserkContainer, 1)
                              : RAISE(totalOpenedDoubleDamageContainer, TotalOpenedDoubleDamageContainer, 1);
    case DoubleXP:
      return RAISE(totalOpenedDoubleXP, TotalOpenedDoubleXP, 1);
    default:
      return RAISE(totalOpenedGoldContainer, TotalOpenedGoldContainer, 1);
  }
}
#undef RAISE
