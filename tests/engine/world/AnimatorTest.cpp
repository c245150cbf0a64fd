#include "Golden.h"
#include "TestGame.h"
#include "engine/content/Template.h"
#include "engine/core/Time.h"
#include "engine/world/Animator.h"

using namespace engine;

namespace {

struct Striker : Component {
  int strength = 0;
  void Strike(int value) { strength += value; }
  ACTIONS(Striker, Strike)
};
COMPONENT(Striker);

}  // namespace

class AnimatorTest : public TestGame {
 protected:
  AnimatorTest() {
    WriteAsset("moves.json", R"json({ "kind": "AnimatorController", "clips": [
        { "name": "Walk", "seconds": 0.5, "loops": true, "keys": [{ "at": 0 }, { "at": 0.25, "hop": 0.5 }, { "at": 0.5 }] },
        { "name": "Idle", "seconds": 0.5, "loops": true },
        { "name": "Attack", "seconds": 1, "speedFrom": "attackSpeed", "moments": [{ "at": 0.5, "call": "Strike(3)" }] },
        { "name": "special", "seconds": 1 },
        { "name": "Drum", "seconds": 0.5, "loops": true, "moments": [{ "at": 0, "call": "Strike(1)" },
                                                                     { "at": 0.01, "call": "Strike(10)" }] },
        { "name": "Fall", "seconds": 0.5, "stays": true, "moments": [{ "at": 1, "call": "Strike(100)" }] },
        { "name": "Hurt", "seconds": 0.2, "interrupts": true },
        { "name": "Die", "seconds": 1, "interrupts": true, "stays": true, "keys": [{ "at": 1, "fade": 1 }] } ] })json");
    WriteAsset("creature.json", R"({ "Animator": { "controller": "moves" }, "Striker": {},
        "children": [ { "name": "body", "Picture": {} } ] })");
    animator = Assets::Load<Template>("creature")->Make<Animator>();
    picture = animator->Object().GetInChildren<Picture>();
  }
  Animator* animator;
  Picture* picture;
};

TEST_F(AnimatorTest, ATriggerWaitsUntilAStateTakesItUp) {
  animator->SetTrigger("Attack");
  StepSeconds(0.2);
  animator->SetTrigger("special");
  animator->SetTrigger("nobody knows this");
  StepSeconds(0.4);
  EXPECT_EQ(animator->State(), "Attack");
  EXPECT_EQ(animator->Get<Striker>()->strength, 3);
  StepSeconds(0.6);
  EXPECT_EQ(animator->State(), "special");
  StepSeconds(1.1);
  EXPECT_EQ(animator->State(), "Walk");
  EXPECT_EQ(animator->Get<Striker>()->strength, 3);
}

TEST_F(AnimatorTest, WhoFallsInTheMidstOfItDoesNotGetUpToGoOn) {
  for (const char* each : {"Attack", "special", "Die", "Hurt"}) animator->SetTrigger(each);
  StepSeconds(0.5);
  animator->SetTrigger("Attack");
  StepSeconds(2);
  EXPECT_EQ(animator->State(), "Die");
}

TEST_F(AnimatorTest, AControllerLikeAnotherDiffersInWhatItSays) {
  WriteAsset("slow.json", R"({ "kind": "AnimatorController", "like": "moves", "clips": [
      { "name": "Attack", "seconds": 3 }, { "name": "Call", "seconds": 1 } ] })");
  animator->SetTrigger("special");
  animator->SetController("slow");
  Step();
  EXPECT_EQ(animator->State(), "Walk") << "the old one was asked for something";
  animator->SetTrigger("Attack");
  StepSeconds(2.9);
  EXPECT_EQ(animator->State(), "Attack");
  animator->SetTrigger("Call");
  StepSeconds(0.2);
  EXPECT_EQ(animator->State(), "Call");
  animator->SetTrigger("Die");
  StepSeconds(0.1);
  EXPECT_EQ(animator->State(), "Die");
}

TEST_F(AnimatorTest, DeathInterruptsAndItsEndStaysWhileTheCreatureIsHidden) {
  animator->SetTrigger("Attack");
  StepSeconds(0.2);
  animator->SetTrigger("Die");
  StepSeconds(0.5);
  EXPECT_EQ(animator->State(), "Die");
  EXPECT_NEAR(picture->pose.alpha, 0.5f, 0.05f);
  animator->Object().SetActive(false);
  StepSeconds(1);
  animator->Object().SetActive(true);
  EXPECT_NEAR(picture->pose.alpha, 0.5f, 0.05f);
  StepSeconds(2);
  EXPECT_EQ(picture->pose.alpha, 0);
  animator->Play("Walk");
  EXPECT_EQ(picture->pose.alpha, 1);
}

TEST_F(AnimatorTest, FlagsSpeedsAndPlacesInAnAnimation) {
  animator->SetFlag("Idle", true);
  StepSeconds(0.1);
  EXPECT_EQ(animator->State(), "Walk") << "it ends its round first";
  StepSeconds(0.5);
  EXPECT_EQ(animator->State(), "Idle");
  animator->SetFlag("Idle", false);
  StepSeconds(0.6);
  EXPECT_EQ(animator->State(), "Walk");

  animator->Play("Walk", 0.25f);
  EXPECT_NEAR(picture->pose.offset.y, 1, 0.01f);
  animator->SetPlaybackTime(0);
  EXPECT_NEAR(picture->pose.offset.y, 0, 0.01f);

  animator->SetFloat("attackSpeed", 2);
  animator->SetTrigger("Attack");
  StepSeconds(0.4);
  EXPECT_EQ(animator->State(), "Attack");
  StepSeconds(0.2);
  EXPECT_EQ(animator->State(), "Walk") << "twice as fast";
  animator->SetTrigger("special");
  animator->speed = 1000;
  Step(3);
  EXPECT_EQ(animator->State(), "Walk");
}

TEST_F(AnimatorTest, WhoIsUsedAgainIsAsFastAsANewOne) {
  animator->SetFloat("attackSpeed", 9);
  animator->SetFlag("Idle", true);
  animator->SetTrigger("special");
  SceneObject& creature = animator->Object();
  creature.SetActive(false);
  creature.Renew();
  creature.SetActive(true);
  StepSeconds(0.6);
  EXPECT_EQ(animator->State(), "Walk");
  animator->SetTrigger("Attack");
  StepSeconds(0.9);
  EXPECT_EQ(animator->State(), "Attack");
}

TEST_F(AnimatorTest, MomentsComeOnceARoundHoweverTheFramesFall) {
  const auto* striker = animator->Get<Striker>();
  for (const double delta : {1 / 20.0, 1 / 60.0, 1 / 144.0}) {
    const int before = striker->strength;
    animator->Play("Drum");
    StepSeconds(2.25, delta);  // the fifth round has begun
    EXPECT_EQ(striker->strength - before, 55) << delta;
    animator->Play("Fall");
    StepSeconds(2, delta);
    EXPECT_EQ(striker->strength - before, 155) << delta;
  }
}

TEST_F(AnimatorTest, AFootThatStandsStaysInItsPlaceWhileTheOtherOneSteps) {
  WriteAsset("steps.json", R"json({ "kind": "AnimatorController", "clips": [
      { "name": "Walk", "seconds": 0.5, "loops": true, "stride": 1, "lift": 0.25 } ] })json");
  animator->SetController("steps");
  constexpr float kScale = 2;  // the pose is in his own units
  animator->Object().SetLocalScale(Vec3(kScale));
  Step();
  int standing = 0;
  for (int frame = 0; frame < 60; frame++) {
    const Picture::Pose before = picture->pose;
    const Vec2 moved(0.03f, 0.04f);  // at this pace a round takes 40 frames
    animator->Object().SetPosition(animator->Object().Position() + Vec3(moved * kScale, 0));
    Step();
    for (int i = 0; i < 2; i++) {
      const Picture::Foot &last = before.feet[i], &now = picture->pose.feet[i];
      if (frame < 2 || last.turn != 0 || now.turn != 0) continue;
      EXPECT_NEAR(now.offset.x, last.offset.x - moved.x, 1e-4f) << frame;
      EXPECT_NEAR(now.offset.y, last.offset.y - moved.y, 1e-4f) << frame;
      standing++;
    }
  }
  EXPECT_NEAR(standing, 60, 8);
}

TEST_F(AnimatorTest, FeetPassEachOtherLow) {
  WriteAsset("steps.json", R"json({ "kind": "AnimatorController", "clips": [
      { "name": "Walk", "seconds": 0.5, "loops": true, "stride": 1, "lift": 0.25 } ] })json");
  animator->SetController("steps");
  float highest = 0, highestPassing = 0;
  for (int frame = 0; frame < 80; frame++) {
    animator->Object().SetPosition(animator->Object().Position() + Vec3(0.05f, 0, 0));
    Step();
    const Vec2 apart = glm::abs(picture->pose.feet[0].offset - picture->pose.feet[1].offset);
    highest = std::max(highest, apart.y);
    if (apart.x < 0.15f) highestPassing = std::max(highestPassing, apart.y);
  }
  EXPECT_GT(highest, 0.36f);
  EXPECT_GT(highestPassing, 0.1f);
  EXPECT_LT(highestPassing, 0.35f) << "or he stands on a pile of feet";
}

TEST_F(AnimatorTest, NeitherFootJumpsWhenHeStops) {
  WriteAsset("steps.json", R"json({ "kind": "AnimatorController", "clips": [
      { "name": "Walk", "seconds": 0.5, "loops": true, "stride": 1, "lift": 0.25 },
      { "name": "Idle", "seconds": 0.3, "loops": true } ] })json");
  animator->SetController("steps");
  for (int steps = 20; steps < 40; steps++) {  // stops at another point of the round each time
    for (int i = 0; i < steps; i++) {
      animator->Object().SetPosition(animator->Object().Position() + Vec3(0.05f, 0, 0));
      Step();
    }
    const Picture::Pose stopped = picture->pose;
    for (int frame = 0; frame < 20; frame++) {
      const Picture::Pose before = picture->pose;
      Step();
      for (int i = 0; i < 2; i++) {
        const float way = glm::length(stopped.feet[i].offset);
        EXPECT_LE(glm::distance(picture->pose.feet[i].offset, before.feet[i].offset), way / 3 + 0.01f) << steps;
      }
    }
    EXPECT_EQ(animator->State(), "Idle");
  }
}

TEST_F(AnimatorTest, AMovementGoesFromKeyToKeyAndEndsAtRest) {
  WriteAsset("blows.json", R"json({ "kind": "AnimatorController", "clips": [
      { "name": "Idle", "seconds": 1, "loops": true, "keys": [{ "at": 0.25, "lean": 10 }, { "at": 0.75, "lean": -10 }] },
      { "name": "hit", "seconds": 1, "keys": [{ "at": 0, "flash": 1 }, { "at": 0.5, "lunge": -1, "hold": 40 }] } ] })json");
  animator->SetController("blows");
  const auto at = [this](const char* clip, float part) {
    animator->Play(clip, part);
    return picture->pose;
  };
  EXPECT_FLOAT_EQ(at("Idle", 0.5f).lean, 0);
  EXPECT_FLOAT_EQ(at("Idle", 0).lean, 0) << "from the last key to the first of the next round";
  EXPECT_FLOAT_EQ(at("Idle", 0.75f).lean, -10);
  EXPECT_FLOAT_EQ(at("hit", 0).flash, 1);
  EXPECT_FLOAT_EQ(at("hit", 0.25f).flash, 0.5f);
  EXPECT_FLOAT_EQ(at("hit", 0.5f).offset.x, -2) << "as parts of his size";
  EXPECT_FLOAT_EQ(at("hit", 0.75f).hold, 20);
  EXPECT_FLOAT_EQ(at("hit", 1).offset.x, 0);
}

TEST_F(AnimatorTest, WhoWalksStandsWhenHeStopsAndGoesOnWhenHeMoves) {
  WriteAsset("steps.json", R"json({ "kind": "AnimatorController", "clips": [
      { "name": "Walk", "seconds": 0.5, "loops": true, "stride": 1, "lift": 0.5 },
      { "name": "Idle", "seconds": 0.3, "loops": true } ] })json");
  animator->SetController("steps");
  const auto walk = [this](int frames) {
    for (int i = 0; i < frames; i++) {
      animator->Object().SetPosition(animator->Object().Position() + Vec3(0.05f, 0, 0));
      Step();
    }
  };
  walk(20);
  EXPECT_EQ(animator->State(), "Walk");
  StepSeconds(0.7);
  EXPECT_EQ(animator->State(), "Idle");
  EXPECT_EQ(picture->pose.feet[0].offset, Vec2(0)) << "no foot stays in the air";
  EXPECT_EQ(picture->pose.feet[1].offset, Vec2(0));
  walk(2);
  EXPECT_EQ(animator->State(), "Walk");
}

TEST_F(AnimatorTest, ANewSpeedReplacesTheOldOne) {
  animator->SetFloat("other", 5);
  for (const float speed : {0.5f, 4.0f}) {
    animator->SetFloat("attackSpeed", speed);
    EXPECT_EQ(animator->GetFloat("attackSpeed"), speed);
  }
  EXPECT_EQ(animator->GetFloat("other"), 5);
  EXPECT_EQ(animator->GetFloat("none"), 1);
  animator->SetTrigger("Attack");
  StepSeconds(0.2);
  EXPECT_EQ(animator->Get<Striker>()->strength, 3);
  StepSeconds(0.1);
  EXPECT_EQ(animator->State(), "Walk");
}

// All numbers of all poses, since pictures only show large differences.
TEST_F(AnimatorTest, PosesAreAsBefore) {
  WriteAsset("dance.json", R"json({ "kind": "AnimatorController", "clips": [
      { "name": "Walk", "seconds": 0.5, "loops": true, "stride": 1, "lift": 0.25, "keys": [{ "at": 0.2, "hop": 0.1, "lean": 4 }] },
      { "name": "Idle", "seconds": 0.4, "loops": true, "keys": [{ "at": 0.5, "stretch": 0.2, "spread": 0.1 }] },
      { "name": "leap", "seconds": 0.3, "keys": [
        { "at": 0.3, "hop": 0.3, "lunge": 0.2, "lean": 30, "kick": 0.4, "jump": 0.5, "spin": 90, "grow": 0.2 },
        { "at": 0.8, "weaponHand": [0.3, 0.2], "freeHand": [-0.2, 0.4], "hold": 70, "flash": 1, "fade": 0.5 } ] } ] })json");
  picture->size = 2;
  picture->feet = AssetRef("ui/disc");
  auto* hat = SceneObject::Make("hat", &animator->Object())->Add<Picture>();
  animator->Object().SetActive(false), animator->Object().SetActive(true);
  animator->SetController("dance");
  std::string text =
      "offset, scale, lean, jump, spin, grow; of each foot: offset, turn, line, shade; hands; hold, middle, loose, "
      "seconds, flash, alpha\n";
  const auto note = [&text](const Picture::Pose& pose) {
    const auto add = [&text](auto... numbers) { ((text += fmt::format(" {:.3f}", numbers + 0.0f)), ...); };
    add(pose.offset.x, pose.offset.y, pose.scale.x, pose.scale.y, pose.lean, pose.jump, pose.spin, pose.grow);
    for (const Picture::Foot& foot : pose.feet) add(foot.offset.x, foot.offset.y, foot.turn, foot.line, foot.shade);
    for (const Vec2 hand : pose.hands) add(hand.x, hand.y);
    add(pose.hold, pose.middle.x, pose.middle.y, pose.loose.x, pose.loose.y, pose.seconds, pose.flash, pose.alpha);
    text += "\n";
  };
  const std::pair<const char*, Vec2> ways[] = {
      {"right", {0.05f, 0}}, {"stands", {0, 0}},          {"left and up", {-0.04f, 0.03f}}, {"down", {0, -0.05f}},
      {"leaps", {0, 0}},     {"right again", {0.05f, 0}}, {"leaps while he stops", {0, 0}}};
  for (const auto& [name, way] : ways) {
    text += fmt::format("{}\n", name);
    if (name == std::string_view("leaps")) animator->SetTrigger("leap");
    for (int i = 0; i < 30; i++) {
      if (i == 9 && name == std::string_view("leaps while he stops")) animator->SetTrigger("leap");
      animator->Object().SetPosition(animator->Object().Position() + Vec3(way, 0));
      Step();
      if (i % 3 == 0) note(picture->pose);
    }
  }
  text += "a hat\n";
  note(hat->pose);
  ExpectGolden("poses", text, 0.003);
}

// Parts that move by themselves, such as flames, go on whatever the creature does.
TEST_F(AnimatorTest, ItsPicturesKnowHowLongItLives) {
  StepSeconds(1);
  const float before = picture->pose.seconds;
  animator->SetTrigger("Attack");
  StepSeconds(0.5);
  EXPECT_NEAR(picture->pose.seconds - before, 0.5f, 0.03f);
  Time::SetScale(0);  // stops the game's time
  for (const bool isUnscaled : {false, true}) {
    animator->isUnscaled = isUnscaled;
    const float paused = picture->pose.seconds;
    StepSeconds(0.5);
    EXPECT_NEAR(picture->pose.seconds - paused, isUnscaled ? 0.5f : 0, 0.03f);
  }
}
