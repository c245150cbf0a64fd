#include <set>

#include "player/skills/EntityUtils.h"
#include "run/RunGame.h"
#include "run/flow/Revival.h"
#include "run/spells/AllSkills.h"
#include "run/spells/SkillDraw.h"
#include "run/spells/SpellTrial.h"

using engine::Vec2;
using M = GameMatcher;

namespace {

// A run with each evolved spell.
class EvolvedRunsTest : public RunGame, public testing::WithParamInterface<std::string> {
 protected:
  EvolvedRunsTest() {
    names.push_back(GetParam());
    for (const int i : {0, 1}) names.push_back(EntityUtils::SkillTypeToString(AllSkills::SourceOf(type, i)));
  }
  void Begin() {
    KnowEverySpell();
    Play();
    Step(60);  // waits until the run has begun
  }
  // Damage by the spell while the hero walks in circles among enemies.
  double Fight(int seconds = 8) {
    const double before = Done();
    Press({400, 500});
    for (int frame = 0; frame < 50 * seconds; frame++) {
      hero().ReplaceHealth(hero().maxHealth().value);
      hero().ReplaceLevel(0);
      SpellTrial::KeepCrowd(5);
      const float turn = 0.05f * static_cast<float>(frame);
      Move(Vec2(400, 500) + 80.0f * Vec2(std::cos(turn), std::sin(turn)));
    }
    Release({400, 500});
    return Done() - before;
  }
  // Damage by all meters of the spell and of its two sources.
  double Done() {
    double damage = 0;
    for (const GameStateEntity* meter : state.GetGroup(GameStateMatcher::DpsMeter).All()) {
      if (std::ranges::count(names, meter->name().value)) damage += meter->damage().value;
    }
    return damage;
  }
  // Damage that the results would show for the spell.
  double Told() const {
    double damage = 0;
    for (const std::string& each : names) damage += Saved<GameStateSaveData>().skillTotalDamages.Get(each, 0);
    return damage;
  }
  // Orbs, discs and auras that stay with him.
  int Lasting() {
    M::Of own = *EntityUtils::SkillTypeToGameMatcher(type);
    own.AllOf({M::Projectile}).NoneOf({M::Destroyed});
    return type == SkillType::MASSCHANNEL ? game.GetGroup(own.AllOf({M::LightningAura})).Count()
                                          : game.GetGroup(own.AnyOf({M::FrostOrbs, M::ArcaneDisc})).Count();
  }

  const SkillType type = EntityUtils::StringToSkillType(GetParam());
  std::vector<std::string> names;
};

TEST_P(EvolvedRunsTest, GoesOnOnceHeIsUpAgainAndOnceThePlayerIsBack) {
  Begin();
  for (const int i : {0, 1}) SpellTrial::Teach(AllSkills::SourceOf(type, i), 5);
  Fight(2);  // its damage is in the results, too
  SkillDraw::Learn(*game.GetGroup(M::EvolveReady).Single());
  EXPECT_GT(Fight(), 0);
  const int lasting = Lasting();

  hero().ReplaceHealth(0);
  StepSeconds(2.9);  // still before the question whether he wants to revive
  state.ReplaceRevive(false);
  ReviveHero(true, RevivedBy::Token);
  EXPECT_GT(Fight(), 0);
  EXPECT_EQ(Lasting(), lasting);

  const double done = Done();
  CloseAndStartAgain();
  EXPECT_NEAR(Told(), done, 1e-6 * done);
  Begin();
  EXPECT_GT(Fight(), 0);
  EXPECT_EQ(Lasting(), lasting);
  const double more = Done();
  CloseAndStartAgain();
  EXPECT_NEAR(Told(), done + more, 1e-6 * (done + more));
}

// Projectiles that he sent before his fall still come, for little more than a second.
TEST_P(EvolvedRunsTest, SendsOutNothingMoreBesideAFallenHero) {
  if (type == SkillType::FIRELIGHTBALL) GTEST_SKIP() << "its balls burst wherever they end";
  Begin();
  SpellTrial::Arm(type, 5);
  Fight(6);
  hero().ReplaceHealth(0);
  const auto sent = game.GetGroup(M::AllOf({M::Projectile, M::Damage, M::LinkedEntity}));
  int last = 0;
  std::set<std::string> later;
  for (int frame = 0; frame < 140; frame++) {  // the question comes after three seconds
    SpellTrial::KeepCrowd(5);
    Step();
    for (const GameEntity* each : sent.All()) {
      if (each->creationIndex() <= last) continue;
      last = each->creationIndex();
      if (frame > 70) later.insert(each->hasPrefab() ? each->prefab().name.Get() : "an object that isn't seen yet");
    }
  }
  for (const std::string& each : later) ADD_FAILURE() << each;
}
INSTANTIATE_TEST_SUITE_P(All, EvolvedRunsTest, testing::ValuesIn(AllSkills::OfDefinitions().evolved),
                         [](const auto& info) { return info.param; });

// Icicles that were on their way would still land and turn into beams, without a sound.
TEST_F(RunGame, NoFrostBeamBeginsOnceTheHeroHasFallen) {
  KnowEverySpell();
  Play();
  Step(60);
  SpellTrial::Arm(SkillType::FROSTBEAM, 5);
  const auto seen = game.GetGroup(M::AllOf({M::Projectile, M::FrostBeam}));
  for (int i = 0; i < 500 && seen.Count() == 0; i++) SpellTrial::KeepCrowd(5), Step();
  ASSERT_GT(seen.Count(), 0);
  hero().ReplaceHealth(0);
  StepSeconds(0.5);
  EXPECT_EQ(seen.Count(), 0);
}

}  // namespace
