#include "player/skills/EntityUtils.h"
#include "run/RunGame.h"
#include "run/spells/SpellTrial.h"
#include "run/world/EnemyTargeter.h"

using engine::Vec2;
using M = GameMatcher;
using enum SkillType;

namespace {

// All spells at once, in a crowd.
class SpellsTogetherTest : public RunGame {
 protected:
  static constexpr SkillType kSpells[] = {
      FROSTBOLT,  FIREBALL,   LIGHTNINGBOLT, LIGHTNINGSTRIKE,  TORNADO,    LIGHTNINGAURA, FIRECIRCLE,
      FROSTORBS,  METEOR,     FROSTNOVA,     ARCANEBEAM,       FIERYBOOTS, ARCANEBARRAGE, CHAINLIGHTNING,
      CONEOFCOLD, ARCANEDISC, FROSTSHIELD,   CHANNELLIGHTNING, ICICLERAIN, FIREBREATH,    ARCANEBLAST};
  void Fight(float seconds) {
    for (float time = 0; time < seconds; time += 0.02f) {
      hero().ReplaceHealth(hero().maxHealth().value);
      hero().ReplaceLevel(0);
      SpellTrial::KeepCrowd(3);
      for (GameEntity* enemy : game.GetGroup(M::AllOf({M::Enemy, M::Health})).All()) enemy->ReplaceHealth(1e5);
      Vec2 way(std::cos(time), std::sin(time));
      const GameEntity* enemy = std::fmod(time, 2.0f) < 1 ? nullptr : EnemyTargeter::ClosestEnemy();
      if (enemy) way = engine::Normalized(Vec2(enemy->position().value - hero().position().value));  // some hit ahead
      Move(Vec2(400, 500) + 80.0f * way);
      Step();
    }
  }
  // Those that do nothing in so many seconds.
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
    return hero().hasShield() ? idle : idle + "FROSTSHIELD";
  }
  int CountChannelled() {
    return game
        .GetGroup(M::Projectile.AnyOf({M::ChannelLightning, M::FireBreath, M::ArcaneBeam}).NoneOf({M::Destroyed}))
        .Count();
  }
};

TEST_F(SpellsTogetherTest, EndWithTheHeroAndGoOnWithHim) {
  KnowEverySpell();
  Play();
  Step(60);
  for (const SkillType type : kSpells) SpellTrial::Teach(type, 5);
  Step();
  EXPECT_EQ(Idle(12), "");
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
  EXPECT_EQ(Idle(12), "") << "in a run that goes on";
}

}  // namespace
