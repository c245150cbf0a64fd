/*
 * Checks which enemy an attack strategy picks from a list sorted by distance, and whether the pick
 * is taken out of that list. Most tests need no run: they create bare entities with a squared
 * distance, publish them as the game's close enemies and call the targeter directly. As many picks
 * are random, they are repeated and the set of results is judged. The last test starts a real run,
 * because its search needs creatures with bodies in the field.
 */
#include <set>

#include "TestGame.h"
#include "ecs/Contexts.h"
#include "engine/data/Record.h"
#include "engine/physics/Body.h"
#include "run/RunGame.h"
#include "run/world/EnemyTargeter.h"

using enum AttackStrategy;

namespace {

class EnemyTargeterTest : public TestGame {
 protected:
  // Enemies around the hero, the nearest first.
  EnemyTargeter::List Surround(std::initializer_list<float> distances) {
    // The targeter gets its candidates as an argument, but the game's close enemies count as well,
    // so both are filled from the same list. The distances must be given in rising order, since
    // nothing sorts them here.
    EnemyTargeter::List list = EnemyTargeter::List::New();
    for (const float distance : distances) {
      GameEntity* enemy = game.CreateEntity();
      enemy->isEnemy(true);
      enemy->AddDistanceToPlayerSqr(distance);
      list.Add(enemy);
    }
    game.ReplaceCloseEnemies(list);
    return list;
  }
  GameContext& game = Contexts::sharedInstance().game;
};

// How many of eight may be chosen, and whether each choice takes one of them away, by how near the nearest one is.
TEST_F(EnemyTargeterTest, EachWayHasItsReach) {
  constexpr int kMany = 100;
  struct Case {
    AttackStrategy strategy;
    // Squared, like every distance given to Surround: 81 means nine units away.
    float nearest;
    int among;  // from how many targets it picks; 0: there is none
    bool removes = false;
    int projectiles = 1;
  };
  // Rows of one strategy stand on different sides of its limits. FROSTBOLT takes only the nearest
  // at 19.9, one of the nearest five at 20 and nobody at 81. More projectiles can widen the
  // choice: DECREASINGRANDOM at 10 picks from four with one projectile, but from six with six.
  const Case cases[] = {
      {FROSTBOLT, 19.9f, 1},
      {FROSTBOLT, 20, 5},
      {FROSTBOLT, 81, 0},
      {UNIQUERANDOM, 81, 8, true},
      {DECREASINGRANDOM, 10, 4, true},
      {DECREASINGRANDOM, 10, 6, true, 6},
      {DECREASINGRANDOM, 30, 7, true},
      {DECREASINGRANDOM, 50, 8, true},
      {DECREASINGRANDOM, 81, 0},
      {BOLT, 10, 1},
      {BOLT, 20, 5},
      {CLOSEST, 70, 1},
      {CHANNELLIGHTNING, 10, 2},
      {CHANNELLIGHTNING, 30, 4, true},
      {CHANNELLIGHTNING, 30, 8, true, kMany},
      {LIGHTNINGSTRIKE, 70, 3},
      {SECONDCLOSESTBOLT, 10, 2},
      {SECONDCLOSESTBOLT, 30, 5},
      {RANDOM, 81, 8},
      {UNIQUEBOLT, 10, 3},
      {UNIQUEBOLT, 30, 5, true},
      {DISC, 30, 8},
      {DISC, 50, 8, true},
      {CHAKRAM, 10, 2},
      {CHAINLIGHTNING, 10, 4, true},
      {CHAINLIGHTNING, 30, 7, true},
      {CHAINLIGHTNING, 50, 8, true},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(engine::EnumName(each.strategy) + " at " + std::to_string(each.nearest));
    const float d = each.nearest;
    const EnemyTargeter::List close = Surround({d, d + 1, d + 2, d + 3, d + 4, d + 5, d + 6, d + 7});
    std::set<GameEntity*> chosen;
    int left = 8;
    // Enough tries to meet every candidate: were eight equally likely, a given one would be missed
    // with a chance of (7/8)^300, which is below 1e-17.
    for (int i = 0; i < 300; i++) {
      // A pick can shorten the list it was given, so each try needs a fresh copy; otherwise the
      // list would run dry after a few tries.
      const EnemyTargeter::List list = close.Copy();
      if (GameEntity* target = EnemyTargeter::SelectTarget(each.strategy, list, each.projectiles)) {
        chosen.insert(target);
      }
      left = list.Count();
    }
    EXPECT_EQ(static_cast<int>(chosen.size()), each.among);
    EXPECT_EQ(left, each.removes ? 7 : 8);
    // Together with the size check this proves that the chosen are exactly the nearest ones, and
    // not just as many others.
    for (int i = 0; i < each.among; i++) EXPECT_TRUE(chosen.contains(close[i].Get())) << i;
  }
}

TEST_F(EnemyTargeterTest, TheLastOneStaysUnlessAChainEndsWithHim) {
  const EnemyTargeter::List close = Surround({10});
  // These strategies take their pick out of a longer list, but must leave a single enemy in it, so
  // that all five projectiles find a target.
  for (const AttackStrategy each : {UNIQUERANDOM, DECREASINGRANDOM, CHANNELLIGHTNING, DISC}) {
    EXPECT_EQ(EnemyTargeter::SelectTarget(each, close, 5), close[0].Get());
    EXPECT_EQ(close.Count(), 1);
  }
  // CHAINLIGHTNING removes even the last one, so the chain finds nobody on its second call and
  // ends.
  const EnemyTargeter::List chain = close.Copy();
  EXPECT_TRUE(EnemyTargeter::SelectTarget(CHAINLIGHTNING, chain, 5));
  EXPECT_EQ(EnemyTargeter::SelectTarget(CHAINLIGHTNING, chain, 5), nullptr);
}

TEST_F(EnemyTargeterTest, WithNobodyNearOnlySomeWaysFindOthers) {
  // The far ones are handed over as candidates while the game's close enemies are then emptied,
  // which separates the strategies that go by the list from those that need somebody close.
  const EnemyTargeter::List far = Surround({200, 300}).Copy();
  Surround({});
  for (const AttackStrategy each : {UNIQUERANDOM, RANDOM, DISC}) {
    EXPECT_TRUE(EnemyTargeter::SelectTarget(each, far.Copy(), 1)) << engine::EnumName(each);
  }
  for (const AttackStrategy each : {FROSTBOLT, BOLT, CLOSEST, CHAKRAM, CHAINLIGHTNING}) {
    EXPECT_FALSE(EnemyTargeter::SelectTarget(each, far.Copy(), 1)) << engine::EnumName(each);
  }
  EXPECT_FALSE(EnemyTargeter::SelectTarget(RANDOM, {}, 1));
  EXPECT_EQ(EnemyTargeter::ClosestEnemy(), nullptr);
}

TEST_F(EnemyTargeterTest, WhoStandsOnTheHeroIsHit) {
  const EnemyTargeter::List close = Surround({0, 25, 30});
  // A squared distance of 0 is the edge case of a choice weighted by nearness: no draw may go to
  // those at 25 or 30.
  for (int i = 0; i < 50; i++) EXPECT_EQ(EnemyTargeter::WeightedRandom(close, 5, false), close[0].Get());
}

TEST_F(EnemyTargeterTest, ABoxIsAimedAtOnce) {
  const EnemyTargeter::List close = Surround({5, 6, 7});
  close[1]->isContainer(true);
  close[2]->isContainer(true);
  // A box that is already going is passed over, so the first shot goes to the other box, although
  // an enemy is nearer. The second shot takes the nearest again, as a box is aimed at a single
  // time.
  close[1]->gettingDestroyed(true);
  EXPECT_EQ(EnemyTargeter::SelectTarget(FROSTBOLT, close, 1), close[2].Get());
  EXPECT_EQ(EnemyTargeter::SelectTarget(FROSTBOLT, close, 1), close[0].Get());
}

class EnemyTargeterInRunTest : public RunGame {};

// Chakrams fly where they meet the most enemies.
TEST_F(EnemyTargeterInRunTest, AChakramFliesThroughTheDensestRow) {
  Play();
  Disarm();
  // Away from the origin, so that a search which took places in the field for directions from the
  // hero would fail.
  hero().rigidbody().value->SetPosition({12, -9});
  Step(3);
  const engine::Vec3 place = hero().position().value;
  EnemyTargeter::List all = EnemyTargeter::List::New();
  // Two stand to the left and four in a row above. One of the row must be chosen, whichever it is,
  // so only its x and its side are checked.
  for (const engine::Vec3 way : {engine::Vec3(-6, 0, 0), {-7, 1, 0}, {0, 5, 0}, {0, 7, 0}, {0, 9, 0}, {0, 11, 0}}) {
    all.Add(&AddCreature(place + way));
  }
  Step(2);
  const GameEntity* chosen = EnemyTargeter::FindPopulationRaycast(all);
  EXPECT_NEAR(chosen->position().value.x, place.x, 0.5f);
  EXPECT_GT(chosen->position().value.y, place.y);
}

}  // namespace
