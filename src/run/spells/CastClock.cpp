/*
 * Keeps the rhythm of casts in each caster's `LastActiveTime`. A cast is due when that time plus
 * the period is reached, and `Restart` then moves the time on. The check and the restart both
 * allow half a frame, so a period that ends slightly early doesn't shift the next one.
 */
#include "run/spells/CastClock.h"

#include <cmath>

#include "ecs/Contexts.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "run/world/FloatingText.h"

namespace {

constexpr int kMulticastChance = 2;      // percent of casts that are repeated at once
constexpr float kMulticastDelay = 0.1f;  // seconds until the repeated cast

float Now() { return Contexts::sharedInstance().gameState.time().value; }

}  // namespace

namespace CastClock {

bool IsOver(float begin, float period) { return Now() + engine::Time::Delta() / 2 >= begin + period; }

float NextAfter(float begin, float period) {
  const float due = begin + period;
  return std::abs(Now() - due) <= engine::Time::Delta() / 2 ? due : Now();
}

bool IsDue(const GameEntity& caster, float period) { return IsOver(caster.lastActiveTime().value, period); }

void Restart(GameEntity& caster, float period) {
  caster.ReplaceLastActiveTime(NextAfter(caster.lastActiveTime().value, period));
}

void RestartOrRepeat(GameEntity& caster, float period, float skipped) {
  Contexts& contexts = Contexts::sharedInstance();
  if (!contexts.game.hasAmulet3_1() || engine::Random::Range(0, 100) >= kMulticastChance)
    return Restart(caster, period);
  // With `skipped` and the period both 5, the last cast seems 4.9 seconds old, so the caster is
  // due again in 0.1 seconds.
  caster.ReplaceLastActiveTime(Now() - skipped + kMulticastDelay);
  contexts.gameState.CreateEntity()->AddProc(ProcType::Gained, "ingame_floating_multicast");
}

}  // namespace CastClock
