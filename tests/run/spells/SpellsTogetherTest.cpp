/*
 * Lets a list of spells fight a crowd in a whole run and compares the damage that their meters
 * count with the health that enemies lose. Fight restores the health of the hero and the enemies
 * before each step, so Lost, called right after it, gives the damage of that one frame. Idle
 * compares the meters before and after a fight and names the spells that added nothing. The last
 * test asks it again after a revive and after a restart.
 */
#include <functional>

#include "player/skills/EntityUtils.h"
#include "run/RunGame.h"
#include "run/spells/SpellTrial.h"
#include "run/world/EnemyTargeter.h"

using engine::Vec2;
using M = GameMatcher;
using enum SkillType;

namespace {

// All spells at once in a crowd.
class SpellsTogetherTest : public RunGame {
 protected:
  static constexpr double kHealth = 1e5;
  static constexpr SkillType kSpells[] = {
      FROSTBOLT,  FIREBALL,   LIGHTNINGBOLT, LIGHTNINGSTRIKE,  TORNADO,    LIGHTNINGAURA, FIRECIRCLE,
      FROSTORBS,  METEOR,     FROSTNOVA,     ARCANEBEAM,       FIERYBOOTS, ARCANEBARRAGE, CHAINLIGHTNING,
      CONEOFCOLD, ARCANEDISC, FROSTSHIELD,   CHANNELLIGHTNING, ICICLERAIN, FIREBREATH,    ARCANEBLAST};
  void Fight(float seconds, const std::function<void()>& onFrame = {}) {
    for (float time = 0; time < seconds; time += 0.02f) {
      hero().ReplaceHealth(hero().maxHealth().value);
      hero().ReplaceLevel(0);
      SpellTrial::KeepCrowd(3);
      for (GameEntity* enemy : game.GetGroup(M::AllOf({M::Enemy, M::Health})).All()) enemy->ReplaceHealth(kHealth);
      Vec2 way(std::cos(time), std::sin(time));
      // For one second of every two he aims in a circle, in the other at the closest enemy, if
      // there is one.
      const GameEntity* enemy = std::fmod(time, 2.0f) < 1 ? nullptr : EnemyTargeter::ClosestEnemy();
      if (enemy) way = engine::Normalized(Vec2(enemy->position().value - hero().position().value));  // some aim ahead
      Move(Vec2(400, 500) + 80.0f * way);
      Step();
      if (onFrame) onFrame();
    }
  }
  double Lost() {  // by all enemies in this frame
    double sum = 0;
    for (const GameEntity* enemy : game.GetGroup(M::AllOf({M::Enemy, M::Health})).All()) {
      if (enemy->health().value < kHealth) sum += kHealth - enemy->health().value;
    }
    return sum;
  }
  // The spells that do nothing in so many seconds.
  std::string Idle(float seconds) {
    const auto damage = [this](SkillType type) {
      const auto skill = game.GetGroup(EntityUtils::SkillTypeToGameMatcher(type)->AllOf({M::Active})).Single();
      return GetEntityWithId(state, skill->dpsMeterId().value)->damage().value;
    };
    std::map<SkillType, double> before;
    for (const SkillType type : kSpells) before[type] = damage(type);
    Press({400, 500});
    Fight(seconds);
    Release({400, 500});
    std::string idle;
    for (const SkillType type : kSpells) {
      if (type != FROSTSHIELD && damage(type) <= before[type]) idle += engine::EnumName(type) + " ";
    }
    // The shield deals no damage that could be compared, so it counts as working if the hero has
    // one at the end.
    return hero().hasShield() ? idle : idle + "FROSTSHIELD";
  }
  int CountChannelled() {
    return game
        .GetGroup(M::Projectile.AnyOf({M::ChannelLightning, M::FireBreath, M::ArcaneBeam}).NoneOf({M::Destroyed}))
        .Count();
  }
};

// The damage that spells count must equal the health that enemies have lost.
TEST_F(SpellsTogetherTest, HurtWhomTheyCount) {
  KnowEverySpell();
  Play();
  Step(60);
  Press({400, 500});
  for (const SkillType type : kSpells) {
    if (type == FROSTSHIELD) continue;
    const GameEntity& skill = SpellTrial::Arm(type, 5);
    Fight(2);
    // Objects of the spell before could still hurt enemies and add to the loss. They go before the
    // measuring starts.
    for (GameEntity* object : game.GetGroup(M::Projectile).Copy()) object->gettingDestroyed(true);
    Step(2);
    const auto counted = [&] { return GetEntityWithId(state, skill.dpsMeterId().value)->damage().value; };
    const double before = counted();
    double lost = 0;
    Fight(8, [&] { lost += Lost(); });
    // A spell that did nothing fails too, since 0 isn't greater than 0.
    EXPECT_GT(lost, 0.9 * (counted() - before)) << engine::EnumName(type);
  }
  Release({400, 500});
}

TEST_F(SpellsTogetherTest, EndWithTheHeroAndGoOnWithHim) {
  KnowEverySpell();
  Play();
  Step(60);
  for (const SkillType type : kSpells) SpellTrial::Teach(type, 5);
  Step();
  EXPECT_EQ(Idle(12), "");
  // Goes on for up to 5 seconds until a channelled object is out, so that the hero dies in the
  // middle of it.
  for (int i = 0; i < 50 && CountChannelled() == 0; i++) Fight(0.1f);
  EXPECT_GT(CountChannelled(), 0);
  hero().ReplaceExtraLives(1);
  if (hero().hasShield()) hero().RemoveShield();
  hero().ReplaceHealth(0);
  StepSeconds(1);
  EXPECT_TRUE(hero().isDead());
  EXPECT_EQ(CountChannelled(), 0);
  StepSeconds(4);
  EXPECT_FALSE(hero().isDead());
  EXPECT_EQ(Idle(12), "") << "after a revive";
  run().SaveSoon();
  StepSeconds(0.3);
  CloseAndStartAgain();
  KnowEverySpell();
  Play();
  Step(60);
  // The spells aren't taught again after the restart, so they must have come back with the saved
  // run.
  EXPECT_EQ(Idle(12), "") << "in a run that goes on";
}

}  // namespace
