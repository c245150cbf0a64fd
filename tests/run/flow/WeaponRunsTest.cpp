#include "engine/world/Animator.h"
#include "run/RunGame.h"
#include "run/flow/Revival.h"
#include "run/spells/CastingSystem.h"
#include "run/spells/SpellTrial.h"

using engine::Vec2;
using M = GameMatcher;

namespace {

// A run with each weapon.
class WeaponRunsTest : public RunGame, public testing::WithParamInterface<int> {
 protected:
  // How many fall while he walks in circles among them.
  int Fight() {
    const int before = hero().killCount().value;
    Press({400, 500});
    for (int frame = 0; frame < 600; frame++) {
      hero().ReplaceLevel(0);
      SpellTrial::KeepCrowd(0);
      const float turn = 0.05f * static_cast<float>(frame);
      Move(Vec2(400, 500) + 80.0f * Vec2(std::cos(turn), std::sin(turn)));
    }
    Release({400, 500});
    return hero().killCount().value - before;
  }
  ecs::GroupOf<GameEntity> sent =
      game.GetGroup(M::Projectile.AnyOf({M::Staff, M::Sword, M::Chakram, M::ElectroBridge}).NoneOf({M::Destroyed}));
};

TEST_P(WeaponRunsTest, ItAttacksUntilHeFallsAndAgainOnceHeIsUp) {
  Wear(ItemSlot::Weapon, GetParam(), ItemRarity::Epic);
  Play();
  Step(60);  // waits until the run has begun
  EXPECT_GT(Fight(), 3);
  hero().ReplaceHealth(0);
  Step();
  for (GameEntity* each : sent.Copy()) each->gettingDestroyed(true);
  const auto book = game.GetGroup(M::AllOf({M::Active, M::Spellbook, M::Rigidbody})).Single();
  const engine::Vec3 place = book ? book->position().value : engine::Vec3(0);
  StepSeconds(2.9);            // still before the question whether he wants to revive
  EXPECT_EQ(sent.Count(), 0);  // a fallen hero sends out nothing more
  if (book) EXPECT_LT(glm::distance(book->position().value, place), 0.5f) << "it flies nowhere without him";
  state.ReplaceRevive(false);
  ReviveHero(true, RevivedBy::Token);
  EXPECT_GT(Fight(), 3);
  hero().ReplaceHealth(hero().maxHealth().value);
  CloseAndStartAgain();
  Play();
  Step(60);
  EXPECT_EQ(game.GetGroup(M::AllOf({M::Active, M::Level})).Count(), 1);
  EXPECT_GT(Fight(), 3);
}
INSTANTIATE_TEST_SUITE_P(All, WeaponRunsTest, testing::Range(0, 5));

}  // namespace

// A bridge that is wound up swings as long as it takes to come.
TEST_F(RunGame, AWeaponMaySwingFasterForOnce) {
  Play();
  const engine::Animator& hands = *hero().animator().value;
  CastingSystem::Swing("attack", 3);
  EXPECT_EQ(hands.GetFloat("attackSpeed"), 3);
  CastingSystem::Swing();
  EXPECT_EQ(hands.GetFloat("attackSpeed"), 1);
}
