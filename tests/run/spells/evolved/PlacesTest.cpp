#include <map>

#include "run/spells/AllSkills.h"
#include "run/spells/MovingSpellTest.h"
#include "run/spells/SkillStatistics.h"
#include "run/spells/Ways.h"
#include "run/spells/evolved/Places.h"

using engine::Vec2;
using engine::Vec3;
using enum SkillType;
using M = GameMatcher;

namespace {

class EvolvedPlacesTest : public MovingSpellTest {
 protected:
  EvolvedPlacesTest() {
    Use<BurningBlastSystem, FrostBeamSystem, ColdBlastSystem, CircleOfFireballsActivationSystem,
        ConeOfFireActivationSystem, LightningCircleActivationSystem, LightsicleActivationSystem,
        LightsicleReactiveSystem, MeteorageActivationSystem>();
  }
  // It casts at once, and then for a long time not again.
  GameEntity& Begin(SkillType spell, float first = 1, float second = 1, int enemies = 1) {
    for (int i = 0; i < enemies; i++) AddClose(3 + 0.1f * static_cast<float>(i), 0.2f);
    const float counts[] = {first, second};
    for (const int i : {0, 1}) {
      sources[i] = &Learn(AllSkills::SourceOf(spell, i), 1);
      sources[i]->ReplaceProjectileCount(counts[i]);
      sources[i]->ReplaceCooldown(40);
    }
    SetTime(100);
    GameEntity& evolved = Fuse(spell, *sources[0], *sources[1]);
    Go(0);
    return evolved;
  }
  // What has lasted long enough ends.
  void Live(float seconds) {
    Go(seconds);
    for (GameEntity* each : game.GetGroup(M::AllOf({M::Projectile, M::Duration})).Copy()) {
      each->gettingDestroyed(Ways::AgeOf(*each) > each->duration().value);
    }
  }
  std::vector<GameEntity*> Of(SkillType spell, SkillType kind) {
    M::Of matcher = *EntityUtils::SkillTypeToGameMatcher(spell);
    return game.GetGroup(matcher.AllOf({M::Projectile, M::Of(*EntityUtils::SkillTypeToGameMatcher(kind))})).Copy();
  }
  static float AngleOf(Vec3 way) { return glm::degrees(std::atan2(way.y, way.x)) - 90; }  // from straight up

  GameEntity* sources[2] = {};
};

struct Sent {
  SkillType kind;
  size_t count;
  double damage;  // where the source does 10
};
struct Cast {
  SkillType spell;
  float first, second;  // the counts of its sources
  int enemies;
  Sent sent, followed;
};
const Cast kCasts[] = {
    {BURNINGBLAST, 2.5f, 1, 0, {ARCANEBLAST, 3, 13}, {METEOR, 3, 13}},
    {COLDBLAST, 2.5f, 1, 0, {ARCANEBLAST, 3, 26}, {CONEOFCOLD, 15, 33}},
    {CONEOFFIRE, 15, 1, 1, {CONEOFCOLD, 15, 15}, {FIERYBOOTS, 1, 2}},
    {CIRCLEOFFIREBALLS, 1, 2.5f, 1, {FIRECIRCLE, 1, 12}, {FIREBALL, 5, 10}},
    {LIGHTNINGCIRCLE, 3, 1, 5, {LIGHTNINGSTRIKE, 3, 10}, {FIRECIRCLE, 3, 3.8}},
    {LIGHTNINGCIRCLE, 3, 1, 2, {LIGHTNINGSTRIKE, 2, 10}, {FIRECIRCLE, 2, 3.8}},
    {METEORAGE, 3, 1, 1, {METEOR, 3, 13}, {ARCANEBARRAGE, 24, 15}},
    {FROSTBEAM, 5, 1, 10, {ICICLERAIN, 2, 14}, {ARCANEBEAM, 2, 14}},
    {FROSTBEAM, 5, 1, 1, {ICICLERAIN, 1, 14}, {ARCANEBEAM, 1, 14}},
    {LIGHTSICLE, 1, 7, 5, {ICICLERAIN, 3, 6.5}, {LIGHTNINGAURA, 3, 3.7}},
};
class EvolvedCastTest : public EvolvedPlacesTest, public testing::WithParamInterface<Cast> {};

TEST_P(EvolvedCastTest, SendsOutSoMany) {
  const Cast& cast = GetParam();
  Begin(cast.spell, cast.first, cast.second, cast.enemies);
  std::map<SkillType, std::map<int, double>> damages;  // of all that it has sent out, by their ids
  for (int i = 0; i < 100; i++) {
    Live(0.05f);
    for (const SkillType kind : {cast.sent.kind, cast.followed.kind}) {
      for (const GameEntity* each : Of(cast.spell, kind)) damages[kind][each->id().value] = each->damage().value;
    }
  }
  for (const Sent& sent : {cast.sent, cast.followed}) {
    EXPECT_EQ(damages[sent.kind].size(), sent.count) << engine::EnumName(sent.kind);
    for (const auto& [id, damage] : damages[sent.kind]) EXPECT_NEAR(damage, sent.damage, 1e-5);
  }
}
INSTANTIATE_TEST_SUITE_P(All, EvolvedCastTest, testing::ValuesIn(kCasts), [](const auto& info) {
  return engine::EnumName(info.param.spell) + std::to_string(info.index);
});

TEST_F(EvolvedPlacesTest, RocksFallIntoARowOfBlasts) {
  Begin(BURNINGBLAST, 3);
  for (int i = 0; i < 4; i++) Go(0.1f);
  const std::vector<GameEntity*> blasts = Of(BURNINGBLAST, ARCANEBLAST), rocks = Of(BURNINGBLAST, METEOR);
  ASSERT_EQ(blasts.size(), 3);
  for (size_t i = 0; i < blasts.size(); i++) {
    EXPECT_NEAR(blasts[i]->position().value.y, 2.5f + 2.6f * static_cast<float>(i), 1e-4);
    EXPECT_NEAR(blasts[i]->lastActiveTime().value, 100 + 0.1f * static_cast<float>(i), 1e-3);
  }
  ASSERT_FALSE(rocks.empty());
  EXPECT_FLOAT_EQ(rocks[0]->size().value, 1.1f);
}

TEST_F(EvolvedPlacesTest, ShardsFanOutBehindHimAndFlamesAhead) {
  Begin(COLDBLAST);
  const std::vector<GameEntity*> shards = Of(COLDBLAST, CONEOFCOLD);
  ASSERT_EQ(shards.size(), 15);
  EXPECT_NEAR(AngleOf(-shards[0]->direction().value), -35, 0.01);
  EXPECT_NEAR(AngleOf(-shards[14]->direction().value), 30.33, 0.01);
  EXPECT_FLOAT_EQ(shards[0]->duration().value, 0.25f);

  Begin(CONEOFFIRE, 15);
  const std::vector<GameEntity*> flames = Of(CONEOFFIRE, CONEOFCOLD);
  ASSERT_EQ(flames.size(), 15);
  EXPECT_NEAR(AngleOf(flames[0]->direction().value), -35, 0.01);
  EXPECT_FLOAT_EQ(flames[0]->speed().value, 6);
  EXPECT_FLOAT_EQ(flames[0]->duration().value, 0.4f);
  for (int i = 0; i < 2; i++) Go(0.02f);
  for (GameEntity* each : flames) each->rigidbody().value->SetPosition(Vec2(4.0f * each->direction().value));
  for (int i = 0; i < 2; i++) Go(0.02f);
  EXPECT_EQ(Of(CONEOFFIRE, FIERYBOOTS).size(), 6);  // one at the hero, and one behind every third
}

// In whole degrees: a seventh of the circle is 51, two are 102, three 154.
TEST_F(EvolvedPlacesTest, ARingOfFireFlingsOutItsBallsWhenItIsLargest) {
  Begin(CIRCLEOFFIREBALLS, 1, 3.5f);
  for (int i = 0; i < 21; i++) Go(0.1f);
  GameEntity& ring = *Of(CIRCLEOFFIREBALLS, FIRECIRCLE).at(0);
  EXPECT_NEAR(ring.visual().gameObject->LocalScale().x, 1, 0.06);
  const std::vector<GameEntity*> balls = Of(CIRCLEOFFIREBALLS, FIREBALL);
  ASSERT_EQ(balls.size(), 7);
  constexpr float kDegrees[] = {0, 51, 102, 154, 205, 257, 308};
  for (size_t i = 0; i < balls.size(); i++) {
    const Vec3 way = engine::RotateAround({0, 1.25f, 0}, Vec3(0), kDegrees[i]);
    EXPECT_LT(glm::distance(balls[i]->position().value, way), 1e-4) << i;
    EXPECT_FLOAT_EQ(balls[i]->speed().value, 18);
  }
}

TEST_F(EvolvedPlacesTest, ABeamGoesRoundOnce) {
  GameEntity& evolved = Begin(FROSTBEAM, 2);
  for (int i = 0; i < 4; i++) Go(0.02f);
  GameEntity& beam = *Of(FROSTBEAM, ARCANEBEAM).at(0);
  const float before = beam.rigidbody().value->Angle();
  for (int i = 0; i < 100; i++) Go(0.02f);
  EXPECT_NEAR(beam.rigidbody().value->Angle() - before, 180, 4);  // after half of its time

  game.hasAmulet3_1(true);  // a cast that is repeated comes after half a cooldown
  for (int i = 0; i < 1000 && state.GetGroup(GameStateMatcher::Proc).Count() == 0; i++) {
    evolved.ReplaceLastActiveTime(0);
    Pass();
  }
  EXPECT_NEAR(evolved.lastActiveTime().value, state.time().value - 40 + 0.1f, 1e-3);
}

TEST_F(EvolvedPlacesTest, EachStrikeLeavesARingThatOpensAndCloses) {
  game.hasRing4_2(true);
  Begin(LIGHTNINGCIRCLE, 5, 1, 5);
  const std::vector<GameEntity*> strikes = Of(LIGHTNINGCIRCLE, LIGHTNINGSTRIKE);
  ASSERT_EQ(strikes.size(), 5);
  for (size_t i = 0; i < 5; i++) {
    EXPECT_NEAR(strikes[i]->lastActiveTime().value, 100 + 0.5f * static_cast<float>(i), 1e-3);
    EXPECT_EQ(strikes[i]->critChance().value == 100, i == 4);  // every fifth, with the perk for it
  }
  std::map<int, float> largest;
  for (int i = 0; i < 60; i++) {
    Live(0.1f);
    for (GameEntity* ring : Of(LIGHTNINGCIRCLE, FIRECIRCLE)) {
      if (!ring->hasVisual()) continue;
      float& size = largest[ring->id().value];
      size = std::max(size, ring->visual().gameObject->LocalScale().x);
    }
  }
  ASSERT_EQ(largest.size(), 5);
  for (const auto& [ring, size] : largest) EXPECT_NEAR(size, 1, 0.06);
}

TEST_F(EvolvedPlacesTest, AStarLeavesEachRockAlsoWithNobodyNear) {
  Begin(METEORAGE);
  Go(0.1f);
  ForgetClose();
  for (int i = 0; i < 2; i++) Go(0.1f);
  const std::vector<GameEntity*> star = Of(METEORAGE, ARCANEBARRAGE);
  ASSERT_EQ(star.size(), 8);
  EXPECT_FALSE(star[0]->hasPrefab());
  for (int i = 0; i < 4; i++) Go(0.1f);
  for (size_t i = 0; i < 8; i++) {
    EXPECT_TRUE(star[i]->hasPrefab());
    const Vec3 way = engine::RotateAround({0, 1, 0}, Vec3(0), 45 * static_cast<float>(i));
    EXPECT_LT(glm::distance(star[i]->direction().value, way), 1e-4);
  }
}

TEST_F(EvolvedPlacesTest, GlobesTakeALittleOfHisAuraAndBringItBack) {
  GameEntity& evolved = Begin(LIGHTSICLE, 1, 7, 5);
  GameEntity& aura = *sources[0];
  for (int i = 0; i < 6; i++) Go(0.05f);
  const std::vector<GameEntity*> globes = Of(LIGHTSICLE, LIGHTNINGAURA);
  ASSERT_EQ(globes.size(), 3);
  EXPECT_FLOAT_EQ(aura.size().value, 0.85f);
  GameEntity& globe = *globes[0];
  EXPECT_GT(glm::dot(globe.direction().value, globe.targetPosition().value), 0);
  globe.rigidbody().value->SetPosition(Vec2(globe.targetPosition().value));
  for (int i = 0; i < 3; i++) Go(0.02f);
  EXPECT_LT(glm::dot(globe.direction().value, PlaceOf(globe).x * Vec3(1, 0, 0)), 0);
  globe.rigidbody().value->SetPosition({0, 0});
  for (int i = 0; i < 3; i++) Go(0.02f);
  EXPECT_TRUE(globe.gettingDestroyed());
  EXPECT_FLOAT_EQ(aura.size().value, 0.9f);
  // All that the aura does from now on is Lightsicle's, and it does less also once the hero has got stronger.
  EXPECT_EQ(aura.dpsMeterId().value, evolved.dpsMeterId().value);
  EXPECT_NEAR(aura.damage().value, 3.7, 1e-5);
  EXPECT_NEAR(SkillStatistics::Damage(aura), 3.7, 1e-5);
}

}  // namespace
