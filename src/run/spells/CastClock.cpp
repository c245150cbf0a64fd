#include "run/spells/CastClock.h"

#include "ecs/Contexts.h"
#include "engine/core/Random.h"
#include "run/world/FloatingText.h"

namespace {

constexpr int kMulticastChance = 2;      // percent
constexpr float kMulticastDelay = 0.1f;  // seconds

float Now() { return Contexts::sharedInstance().gameState.time().value; }

}  // namespace

namespace CastClock {

bool IsDue(const GameEntity& caster, float period) { return Now() >= caster.lastActiveTime().value + period; }

void Restart(GameEntity& caster) { caster.ReplaceLastActiveTime(Now()); }

void RestartOrRepeat(GameEntity& caster, float period) {
  Contexts& contexts = Contexts::sharedInstance();
  if (!contexts.game.hasAmulet3_1() || engine::Random::Range(0, 100) >= kMulticastChance) return Restart(caster);
  caster.ReplaceLastActiveTime(Now() - period + kMulticastDelay);
  contexts.gameState.CreateEntity()->AddProc(ProcType::Gained, "ingame_floating_multicast");
}

}  // namespace CastClock
