#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "run/RunGame.h"
#include "run/spells/Spell.h"
#include "run/spells/SpellTrial.h"
#include "run/world/FaintSpells.h"

TEST_F(RunGame, ManySpellsAreFaint) {
  Play();
  const auto opacity = [] {
    StepSeconds(1.2);
    return engine::SceneObject::Find("faintSpells")->Get<FaintSpells>()->Opacity();
  };
  const Spell spell(SpellTrial::Arm(SkillType::FROSTBOLT, 0));
  const auto put = [&](int count) {
    const SpellObject lasting{.speed = kNone, .duration = Fixed(3), .hasBody = false};
    for (int i = 0; i < count; i++) spell.Put(lasting, hero().position().value);
  };
  put(30);
  EXPECT_EQ(opacity(), 1);
  put(70);
  const float some = opacity();
  EXPECT_NEAR(some, 0.725f, 0.04f);
  put(100);
  EXPECT_NEAR(opacity(), 0.45f, 0.01f) << "and no fainter";
  StepSeconds(3);
  EXPECT_EQ(opacity(), 1);
  const engine::Log::Capture log;       // an incomplete boss, which is logged as a fault
  AddCreature({0, 8, 0}).isBoss(true);  // a boss can be seen through spells: his pose tells what he does
  EXPECT_NEAR(opacity(), 0.89f, 0.03f);
}
