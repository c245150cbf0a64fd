#include "run/encounters/Blessings.h"

#include "base/save/SaveLoadManager.h"
#include "player/skills/EntityUtils.h"
#include "run/encounters/Places.h"
#include "run/state/GameStateSaveData.h"
#include "run/world/FloatingText.h"
#include "run/world/ViewSystems.h"

using M = GameMatcher;

namespace {

constexpr float kSpeed = 0.3f, kDamage = 0.15f, kExperience = 200;
constexpr double kHealth = 1.5;

}  // namespace

BlessingHitSystem::BlessingHitSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::BlessingType, M::Destroyed}))),
      game(contexts.game),
      state(contexts.gameState) {}

void BlessingHitSystem::React(const std::vector<GameEntity*>& zones) {
  for (GameEntity* zone : zones) {
    if (const char* name = Bless(*game.playerEntity(), *zone)) {
      state.CreateEntity()->AddProc(ProcType::Gained, std::string("ingame_floating_") + name);
    }
    if (const auto shrine = GetEntityWithId(game, zone->linkedEntity().id)) {
      shrine->isStopTracking(true);
      ShowUsedPlace(*shrine);
    }
    Saved<GameStateSaveData>().encounterDone = true;
  }
}

const char* BlessingHitSystem::Bless(GameEntity& hero, const GameEntity& zone) const {
  switch (zone.blessingType().value) {
    case BlessingType::SPEED:
      EntityUtils::AddPermaSpeed(hero, kSpeed);
      hero.isSpeedBlessing(true);
      return "speedShrine";
    case BlessingType::HEALTH:
      hero.ReplaceMaxHealth(hero.maxHealth().value * kHealth);
      hero.ReplaceHealth(hero.maxHealth().value);
      hero.isHealthBlessing(true);
      return "healthShrine";
    case BlessingType::DAMAGE:
      EntityUtils::AddPermaDamage(hero, kDamage);
      hero.isDamageBlessing(true);
      return "damageShrine";
    case BlessingType::LEVEL:
      hero.ReplaceXpAmount(hero.xpAmount().value + kExperience);
      return nullptr;
    case BlessingType::count:
      break;
  }
  return nullptr;
}
