#include "run/combat/CombatTest.h"
#include "run/spells/CastClock.h"

namespace {

class CastClockTest : public CombatTest {};

TEST_F(CastClockTest, SpellsComeAsOftenOnASlowDevice) {
  GameEntity& caster = Add({0, 0, 0});
  for (const int frames : {60, 20, 10}) {  // a second
    Step(1, 1.0 / frames);
    caster.ReplaceLastActiveTime(10);
    int casts = 0;
    for (int i = 1; i <= 27 * frames + 1; i++) {
      SetTime(10 + static_cast<float>(i) / static_cast<float>(frames));
      if (!CastClock::IsDue(caster, 0.27f)) continue;
      CastClock::Restart(caster, 0.27f);
      casts++;
    }
    EXPECT_EQ(casts, 100) << frames << " frames a second";
  }
}

// A spell that found no enemy for a while doesn't cast several times at once.
TEST_F(CastClockTest, WhatIsLongPastIsNotCaughtUp) {
  GameEntity& caster = Add({0, 0, 0});
  caster.AddLastActiveTime(10);
  SetTime(15);
  CastClock::Restart(caster, 2);
  EXPECT_EQ(caster.lastActiveTime().value, 15);
}

}  // namespace
