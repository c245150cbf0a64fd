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
  EXPECT_LT(some, 0.9f);
  put(100);
  EXPECT_LT(opacity(), some - 0.1f);
  StepSeconds(3);
  EXPECT_EQ(opacity(), 1);
}
