#include "run/RunGame.h"
#include "run/screens/OfferedSkills.h"

namespace {

class StandInOfferTest : public RunGame {
 protected:
  // All levels of all skills, and how many skills of a kind there are.
  int Levels() {
    int sum = 0;
    for (const GameEntity* skill : Owned()) sum += skill->level().value + 1;
    return sum;
  }
  std::vector<GameEntity*> Owned() {
    return game.GetGroup(GameMatcher::AllOf({GameMatcher::Skill, GameMatcher::Level})).Copy();
  }
};

TEST_F(StandInOfferTest, EachLevelIsWorthALevelOfASkillUntilHeHasAll) {
  Play();
  Step(2);
  const int first = Levels();
  hero().ReplaceXpAmount(500);
  Step(7);
  EXPECT_EQ(Levels(), first + 5);
  EXPECT_EQ((*OfferedSkills::instance)->lastPlayerLevel, 5);
  hero().ReplaceXpAmount(20000);
  Step(250);
  EXPECT_LE(Owned().size(), 12u);  // six spells, six passive skills
  EXPECT_EQ(Levels(), 6 * static_cast<int>(Owned().size()));
}

}  // namespace
