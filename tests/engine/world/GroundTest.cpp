/*
 * Strews things over a square ground from JSON layers and checks where they land, how they are
 * drawn and when they fade. The fixture writes small templates, and each test splices its own
 * fields into a ground, copies it and reads the children, which come in the order of the layers.
 * The later tests also move a light around a tree and step the game, since fading and drifting air
 * follow from where things are at that moment. Ground keeps shared state, such as the visits and
 * the current ground, so the order of making, stepping and switching off matters.
 */
#include <glm/glm.hpp>

#include "Golden.h"
#include "TestGame.h"
#include "engine/content/Template.h"
#include "engine/world/Daylight.h"
#include "engine/world/Picture.h"

using namespace engine;

class GroundTest : public TestGame {
 protected:
  GroundTest() {
    WriteAsset("stone.json", R"({ "scale": [2, 1, 1], "Picture": { "size": 1 } })");
    WriteAsset("puddle.json", R"({ "Picture": { "size": 1, "queue": 2000 } })");
    WriteAsset("tree.json", R"({ "Picture": { "size": 4 } })");
    WriteAsset(
        "light.json",
        R"({ "Daylight": {}, "Landmark": {}, "children": [ { "name": "air", "ParticleSystem": { "playsOnEnable": false } } ] })");
  }

  // The fields go inside the Ground object after the size, so they need no outer braces and no
  // leading comma. Each call overwrites the same asset, and with a size of 20 local positions run
  // from -10 to 10.
  SceneObject* Make(const std::string& fields, Vec3 place = {}) {
    WriteAsset("ground.json", R"({ "Ground": { "size": 20, )" + fields + "} }");
    return Assets::Load<Template>("ground")->Copy(place, Quat(1, 0, 0, 0));
  }

  // Things in neighbouring squares keep the same distance as within one.
  static float Distance(const SceneObject* a, const SceneObject* b) {
    // The height is dropped, and each axis is wrapped by whole squares: a difference of 19 becomes
    // 19 - 20 = -1, so the two are 1 apart. The 20 must match the size in Make.
    const Vec2 way = Vec2(a->LocalPosition() - b->LocalPosition());
    return glm::length(way - glm::round(way / 20.0f) * 20.0f);
  }
};

TEST_F(GroundTest, TheSameSeedStrewsTheSameWithoutTouchingTheGamesRandomNumbers) {
  // The second count can never be reached, so this also shows that strewing ends once no room is
  // found.
  const std::string layers = R"("layers": [
      { "thing": "stone", "count": 12, "scale": [0.5, 2], "room": 2 }, { "thing": "stone", "count": 1999999999, "room": 5 } ])";
  const auto before = Random::State();
  SceneObject* first = Make(layers, Vec3(100, 0, 0));
  SceneObject* second = Make(layers);
  EXPECT_EQ(Random::State(), before);
  ASSERT_EQ(first->ChildCount(), second->ChildCount());
  ASSERT_GT(first->ChildCount(), 12);
  EXPECT_LT(first->ChildCount(), 40) << "what has no room is left out";
  for (int i = 0; i < first->ChildCount(); i++) {
    const Vec3 place = first->Child(i)->LocalPosition(), scale = first->Child(i)->LocalScale();
    EXPECT_EQ(place, second->Child(i)->LocalPosition());
    EXPECT_LE(std::max(std::abs(place.x), std::abs(place.y)), 10);
    // The template is twice as wide as high, and the random factor must keep that shape.
    EXPECT_FLOAT_EQ(scale.x, scale.y * 2);
    // Only pairs within the first twelve are compared, since the second layer has another room.
    for (int j = 0; j < std::min(i, 12) && i < 12; j++) EXPECT_GE(Distance(first->Child(i), first->Child(j)), 2);
  }
}

// A second run begins on the same stage, but not among the same trees.
TEST_F(GroundTest, EachVisitIsToAnotherPlace) {
  const auto come = [this](int visits) {
    // Must be set before the ground is made, since strewing depends on it.
    Ground::visits = visits;
    const SceneObject* ground = Make(R"("way": [[-10, -10], [10, 10]], "layers": [
        { "thing": "stone", "every": 15 }, { "thing": "stone", "count": 1 }])");
    const Vec3 onWay = ground->Child(0)->LocalPosition();
    // On odd visits the way is mirrored, running along y = -x. Visits 0 and 2 share a way, so only
    // the loose stone, the last child, can tell them apart.
    EXPECT_NEAR(onWay.y, visits % 2 == 0 ? onWay.x : -onWay.x, 1e-3) << visits;
    return ground->Child(ground->ChildCount() - 1)->LocalPosition();
  };
  const Vec3 first = come(0);
  EXPECT_NE(come(1), first);
  EXPECT_NE(come(2), first);
  EXPECT_EQ(come(0), first) << "a run that is gone on with";
}

TEST_F(GroundTest, LowThingsHideNobody) {
  const SceneObject* ground = Make(R"("layers": [{ "thing": "stone", "count": 1 }, { "thing": "tree", "count": 1 },
      { "thing": "puddle", "count": 1 }])");
  const int creatures = Picture().queue;
  EXPECT_LT(ground->Child(0)->Get<Picture>()->queue, creatures);
  EXPECT_EQ(ground->Child(1)->Get<Picture>()->queue, creatures);
  EXPECT_EQ(ground->Child(2)->Get<Picture>()->queue, 2000) << "what lies lower stays there";
}

TEST_F(GroundTest, WhatIsStrewnKeepsClearOfTheWayAndOfWhatWantsToBeFree) {
  const SceneObject* ground =
      Make(R"("way": [[-10, -10], [-5, -5], [0, 0], [5, 5], [10, 10]], "wayBegins": [0, 5], "layers": [
      { "thing": "stone", "every": 7, "across": [1, 1], "free": 9 },
      { "thing": "stone", "count": 1, "scale": [2, 2], "free": 2 }, { "thing": "stone", "count": 30, "room": 1, "clear": 2 } ])");
  // With a stone about every 7 on the way, a free of 9 around each would cover the whole square.
  // More than ten children therefore show that it does not hold off the later layers.
  ASSERT_GT(ground->ChildCount(), 10);
  for (int i = 0; i < ground->ChildCount(); i++) {
    const Vec3 place = ground->Child(i)->LocalPosition();
    // The way starts 5 higher, so it follows y = x + 5. At (10, -5) the difference is -20, which
    // wraps to 0: that is the way again, coming in from the next square.
    const float above = place.y - place.x - 5,
                fromWay = std::abs(above - std::round(above / 20) * 20) / std::sqrt(2.0f);
    if (i < 4) {
      EXPECT_NEAR(fromWay, 1, 1e-4) << "along the way";
    } else if (i > 4) {
      EXPECT_GE(fromWay, 2 - 1e-4);
      // Child 4 is the single stone of scale 2, and its free of 2 grows with it to 4.
      EXPECT_GE(Distance(ground->Child(i), ground->Child(4)), 4);
    }
  }
}

TEST_F(GroundTest, WhatGrowsTogetherStandsSideBySide) {
  const SceneObject* ground = Make(R"("layers": [{ "thing": "stone", "count": 8, "room": 2, "together": 1 }])");
  ASSERT_GT(ground->ChildCount(), 4);
  for (int i = 1; i < ground->ChildCount(); i++) {
    // Larger than any wrapped distance, which is at most about 14.1.
    float nearest = 20;
    for (int j = 0; j < i; j++) nearest = std::min(nearest, Distance(ground->Child(i), ground->Child(j)));
    // Room 2 plus together 1 gives a span of 2 to 3, with a little slack for rounding. Only
    // earlier stones are compared, so each must have grown beside one already standing.
    EXPECT_TRUE(nearest >= 2 && nearest < 3.01f) << nearest;
    EXPECT_LE(std::abs(ground->Child(i)->LocalPosition().x), 10);
  }
}

TEST_F(GroundTest, ATallThingHidesAsMuchAsItIsLarge) {
  SceneObject* light = Assets::Load<Template>("light")->Copy();
  // The tree's size is 4, so scale 0.5 puts its top at 2. The scale is text because it is spliced
  // into the JSON, as both ends of the range.
  for (const auto& [scale, top] : {std::pair("0.5", 2.0f), {"1", 4.0f}, {"2", 8.0f}}) {
    SceneObject* ground =
        Make(R"("layers": [{ "thing": "tree", "count": 1, "scale": [)" + std::string(scale) + ", " + scale + "] }]");
    const SceneObject* tree = ground->Child(0);
    light->SetPosition(tree->Position() + Vec3(0, top - 0.2f, 0));
    Step();
    EXPECT_LT(tree->Get<Picture>()->pose.alpha, 0.5f) << "behind the top of one of scale " << scale;
    light->SetPosition(tree->Position() + Vec3(0, top + 1.6f, 0));
    Step();
    EXPECT_EQ(tree->Get<Picture>()->pose.alpha, 1) << "above one of scale " << scale;
    ground->Destroy();
    Step();
  }
}

// Around a tree, a row for each height: how much of it is seen, in percent.
TEST_F(GroundTest, ATreeFadesAsSomebodyComesNear) {
  SceneObject* light = Assets::Load<Template>("light")->Copy();
  light->Get<Landmark>()->radius = 0.5f;
  const SceneObject* tree = Make(R"("layers": [{ "thing": "tree", "count": 1 }])")->Child(0);
  std::string text;
  for (int up = 10; up >= -6; up--) {
    for (int right = -8; right <= 8; right++) {
      // Half steps: the light goes from 5 above the tree's position to 3 below, and 4 to either
      // side.
      light->SetPosition(tree->Position() + Vec3(right, up, 0) / 2.0f);
      // Called directly instead of stepping, so no game time passes between the samples.
      Ground::ShowLandmarks();
      text += fmt::format(" {:3.0f}", tree->Get<Picture>()->pose.alpha * 100);
    }
    text += "\n";
  }
  ExpectGolden("trees", text, 1);
}

TEST_F(GroundTest, TheHeroBringsTheLightAndLandmarksAreSeenThroughWhatIsTall) {
  SceneObject* light = Assets::Load<Template>("light")->Copy();
  const auto* air = light->Child(0)->Get<ParticleSystem>();
  Step();
  EXPECT_FALSE(air->IsAlive()) << "nothing drifts where there is no ground";

  SceneObject* ground = Make(
      R"("air": { "burst": 3, "life": [9, 9], "rate": 0, "loops": true }, "layers": [ { "thing": "tree", "count": 1 } ])");
  const auto* tree = ground->Child(0)->Get<Picture>();
  light->SetPosition(ground->Child(0)->Position() + Vec3(0, 2, 0));
  Step();
  EXPECT_TRUE(air->IsAlive());
  EXPECT_LT(tree->pose.alpha, 0.5f);
  light->SetPosition(ground->Child(0)->Position() + Vec3(0, -3, 0));
  Step();
  EXPECT_EQ(tree->pose.alpha, 1);
  // The light stays below the tree from here on, so any fading now is the shrine's doing.
  SceneObject* shrine = SceneObject::Make("shrine");
  shrine->Add<Landmark>();
  shrine->SetPosition(ground->Child(0)->Position() + Vec3(0, 1, 0));
  Step();
  EXPECT_LT(tree->pose.alpha, 0.5f);
  shrine->SetPosition(ground->Child(0)->Position() + Vec3(6, 2, 0));
  Step();
  EXPECT_EQ(tree->pose.alpha, 1);
  shrine->Get<Landmark>()->radius = 4;
  Step();
  EXPECT_LT(tree->pose.alpha, 0.5f) << "it reaches below the tree";
  shrine->SetActive(false);
  Step();
  EXPECT_EQ(tree->pose.alpha, 1);

  SceneObject* next = Make(R"("air": { "burst": 4, "loops": true })");
  Step();
  EXPECT_EQ(air->look.burst, 4) << "that of the ground that came last";
  // Both are switched off before the next step, as either one left active would still count as the
  // current ground.
  next->SetActive(false);
  ground->SetActive(false);
  StepSeconds(1);
  EXPECT_EQ(Ground::Now(), nullptr);
  EXPECT_FALSE(air->IsAlive()) << "it went with the last ground";
}
