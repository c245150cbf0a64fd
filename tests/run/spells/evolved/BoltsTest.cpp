#include "run/spells/MovingSpellTest.h"
#include "run/spells/evolved/Bolts.h"

using enum SkillType;

namespace {

using EvolvedBoltsTest = MovingSpellTest;

// Five a second, whatever the fireball's own numbers.
TEST_F(EvolvedBoltsTest, FrostfireBoltsComeInFives) {
  Use<FrostfireBoltSystem>();
  ActiveSkillData& slow = Define(FIREBALL);
  slow.baseCooldown = 3;
  slow.baseSize = 2;
  slow.basePierceCount = 0;
  slow.UpdateData();
  GameEntity& fireball = AddSkill(FIREBALL);
  GameEntity& evolved = Fuse(FROSTFIREBOLT, fireball, Learn(FROSTBOLT, 1));
  Go(1);
  EXPECT_EQ(CountWaiting(FROSTBOLT), 0);  // nobody is near
  AddClose(4);
  Go(0);
  EXPECT_EQ(CountWaiting(FROSTBOLT), 5);
  for (const size_t count : {1, 2, 3, 4, 5}) {
    Go(count == 1 ? 0.01f : 0.15f);
    EXPECT_EQ(CountShown(FROSTBOLT), count);
  }
  for (const GameEntity* bolt : Objects(FROSTBOLT)) {
    EXPECT_EQ(bolt->prefab().name, "FrostfireBolt_");
    EXPECT_NEAR(bolt->damage().value, 10.5, 1e-6);
    EXPECT_EQ(bolt->size().value, 1);
    EXPECT_EQ(bolt->pierceCount().value, 1);
  }
  Go(0.4f);
  EXPECT_EQ(CountWaiting(FROSTBOLT), 5);

  // One that is repeated comes sooner by the fireball's cooldown, which is longer than a second: at once.
  game.hasAmulet3_1(true);
  const float now = state.time().value;
  for (int i = 0; i < 1000 && state.GetGroup(GameStateMatcher::Proc).Count() == 0; i++) {
    evolved.ReplaceLastActiveTime(0);
    Pass();
  }
  EXPECT_FLOAT_EQ(evolved.lastActiveTime().value, now - 3 + 0.1f);
}

}  // namespace
