#include "run/spells/CastClock.h"

#include <cmath>

#include "ecs/Contexts.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "run/world/FloatingText.h"

namespace {

constexpr int kMulticastChance = 2;      // percent
constexpr float kMulticastDelay = 0.1f;  // seconds

float Now() { return Contexts::sharedInstance().gameState.time().value; }

}  // namespace

namespace CastClock {

// In the frame nearest to that time. The next period begins at that very time, too: a slow device would cast less
// often.
bool IsDue(const GameEntity& caster, float period) {
  return Now() + engine::Time::Delta() / 2 >= caster.lastActiveTime().value + period;
}

void Restart(GameEntity& caster, float period) {
  const float due = caster.lastActiveTime().value + period;
  const bool isNearest = std::abs(Now() - due) <= engine::Time::Delta() / 2;
  caster.ReplaceLastActiveTime(isNearest ? due : Now());
}

void RestartOrRepeat(GameEntity& caster, float period) {
  Contexts& contexts = Contexts::sharedInstance();
  if (!contexts.game.hasAmulet3_1() || engine::Random::Range(0, 100) >= kMulticastChance)
    return Restart(caster, period);
  caster.ReplaceLastActiveTime(Now() - period + kMulticastDelay);
  contexts.gameState.CreateEntity()->AddProc(ProcType::Gained, "ingame_floating_multicast");
}

}  // namespace CastClock
