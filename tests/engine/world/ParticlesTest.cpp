/*
 * Checks how long particle effects live, when they tell that they stopped, and how many particles
 * come and how far they fly. Most tests load a ParticleSystem from a small JSON template and move
 * the game on with StepSeconds, while two drive a ParticleCloud directly with time steps of their
 * own. The moments checked follow from the time of emission plus the life of a particle, so
 * changing a number in the JSON shifts them.
 */
#include <glm/glm.hpp>

#include "TestGame.h"
#include "engine/content/Template.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/world/Particles.h"

using namespace engine;

class ParticlesTest : public TestGame {
 protected:
  // The look is pasted into the template as a JSON object, braces included. Each call overwrites
  // effect.json, which can be loaded again by its name.
  ParticleSystem* Make(const std::string& look) {
    WriteAsset("effect.json", R"({ "ParticleSystem": { "look": )" + look + " } }");
    auto* particles = Assets::Load<Template>("effect")->Make<ParticleSystem>();
    particles->onStopped.Add(particles, [this] { stops++; });
    return particles;
  }
  int stops = 0;
};

TEST_F(ParticlesTest, StoppingLetsWhatFliesFinish) {
  ParticleSystem* particles = Make(R"({ "loops": true, "rate": 50, "life": [0.5, 0.5] })");
  EXPECT_EQ(particles->LongestLife(), 0.5f);
  StepSeconds(2);
  EXPECT_TRUE(particles->IsAlive());
  particles->Stop();
  // The youngest particle can be almost new when Stop is called, so with a life of 0.5 s some
  // still fly after 0.4 s and none after 0.6 s. The end is told only then.
  StepSeconds(0.4);
  EXPECT_TRUE(particles->IsAlive());
  EXPECT_EQ(stops, 0);
  StepSeconds(0.2);
  EXPECT_FALSE(particles->IsAlive());
  // One more second shows that the end is told once and not in each later frame.
  StepSeconds(1);
  EXPECT_EQ(stops, 1);
}

TEST_F(ParticlesTest, EachPlayLastsAsLongAsTheFirst) {
  // The last particle comes at about 0.5 s and lives 0.2 s, so a play ends near 0.7 s, between the
  // checks at 0.6 and 0.8. Time left over from an earlier play would make the next one shorter.
  ParticleSystem* particles = Make(R"({ "rate": 50, "seconds": 0.5, "life": [0.2, 0.2] })");
  for (int play = 0; play < 3; play++) {
    particles->Play();
    StepSeconds(0.6);
    EXPECT_TRUE(particles->IsAlive()) << play;
    StepSeconds(0.2);
    EXPECT_FALSE(particles->IsAlive()) << play;
  }
}

TEST_F(ParticlesTest, HidingIsNoEndAndShowingStartsAnew) {
  ParticleSystem* particles = Make(R"({ "burst": 5, "seconds": 0, "life": [0.5, 0.5] })");
  StepSeconds(0.3);
  particles->Object().SetActive(false);
  StepSeconds(1);
  EXPECT_EQ(stops, 0);
  particles->Object().SetActive(true);
  // Had the burst gone on where it was hidden, it would now be 0.7 s old and gone. It is alive
  // because showing it began a new life of 0.5 s.
  StepSeconds(0.4);
  EXPECT_TRUE(particles->IsAlive());
  EXPECT_EQ(stops, 0);
  StepSeconds(0.2);
  EXPECT_EQ(stops, 1);
}

TEST_F(ParticlesTest, InAPausedRunOnlyThoseOfScreensFly) {
  WriteAsset("sparks.json", R"({ "ParticleSystem": { "look": { "burst": 5, "seconds": 0, "life": [0.5, 0.5] } } })");
  auto* ofTheRun = Assets::Load<Template>("sparks")->Make<ParticleSystem>();
  auto* ofAScreen = Assets::Load<Template>("sparks")->Make<ParticleSystem>();
  ofAScreen->isUnscaled = true;
  // Both have about 0.4 s left when time stops, and the second that follows is enough only for the
  // one on unscaled time.
  StepSeconds(0.1);
  Time::SetScale(0);
  StepSeconds(1);
  EXPECT_TRUE(ofTheRun->IsAlive());
  EXPECT_FALSE(ofAScreen->IsAlive());
}

TEST_F(ParticlesTest, AnEffectPlaysWithAllItsParts) {
  WriteAsset("parts.json", R"({ "ParticleSystem": { "playsOnEnable": false }, "children": [
      { "name": "sparks", "ParticleSystem": { "playsOnEnable": false } } ] })");
  auto* effect = Assets::Load<Template>("parts")->Make<ParticleSystem>();
  const auto* sparks = effect->Object().Child(0)->Get<ParticleSystem>();
  EXPECT_FALSE(sparks->IsAlive());
  // The child does not play on its own, so it can be alive only because Play reaches the systems
  // below.
  effect->Play();
  EXPECT_TRUE(sparks->IsAlive());
  effect->Object().SetActive(false);
  effect->Object().SetActive(true);
  EXPECT_FALSE(effect->IsAlive()) << "it waits until it is played, whoever had it before";
}

TEST_F(ParticlesTest, AsManyComeAndFlyAsFarAtAnyFrameRate) {
  ParticleLook look;
  look.loops = true;
  look.burst = 3;  // three new particles each second
  look.rate = 4;
  // Nothing dies within the 2.5 s, so the count is all that ever came.
  look.life = Vec2(99);
  look.speed = Vec2(2);
  look.slowing = 1;
  for (const double delta : {0.1, 0.02, 0.005}) {
    ParticleCloud cloud;
    cloud.Play(look, {});
    for (double time = 0; time < 2.5; time += delta) cloud.Step(look, static_cast<float>(delta), {});
    // Bursts at 0, 1 and 2 s give 9, and a rate of 4 over 2.5 s gives 10, so 19 at each step
    // length.
    EXPECT_NEAR(cloud.Count(), 3 * 3 + 10, 1) << delta;
    float farthest = 0;
    // Draw passes places through this function, which lets the test measure distances without
    // reaching into the cloud.
    const auto at = [&farthest](Vec2 place) {
      farthest = std::max(farthest, glm::length(place));
      return Vec3(place, 0);
    };
    cloud.Draw(look, at, 1, Color());
    // A speed of 2 that fades as exp(-t) covers 2 * (1 - exp(-2.5)), about 1.84.
    EXPECT_NEAR(farthest, 2 * (1 - std::exp(-2.5f)), 0.12f) << delta;
  }
}

TEST_F(ParticlesTest, OnACanvasTheyFlyWhileTheGameStandsStill) {
  auto* confetti = SceneObject::Make("confetti")->Add<CanvasParticles>();
  confetti->look.burst = 5;
  confetti->look.seconds = 0;
  confetti->Play();
  Time::SetScale(0);
  StepSeconds(0.3);
  EXPECT_TRUE(confetti->IsAlive());
  StepSeconds(0.6);
  EXPECT_FALSE(confetti->IsAlive());
}

TEST_F(ParticlesTest, CopiesHaveTheTemplatesStartColor) {
  Make("{}");
  const auto effect = Assets::Load<Template>("effect");
  // The prototype is changed after loading, and copies made later must take the color from it.
  effect->Prototype().Get<ParticleSystem>()->SetStartColor({1, 0, 0, 1});
  EXPECT_EQ(effect->Make<ParticleSystem>()->look.startColor, (Color{1, 0, 0, 1}));
}

TEST_F(ParticlesTest, NoNumberMakesTooMany) {
  for (const char* rate : {"1e30", "-1e30", "3000000000"}) {
    ParticleCloud cloud;
    ParticleLook look;
    // None of these rates fits an int, and converting such a float to one is undefined in C++. The
    // cloud has to limit the numbers first and stops at 5000.
    look.rate = std::strtof(rate, nullptr);
    look.burst = 2'000'000'000;
    cloud.Play(look, {});
    for (int i = 0; i < 3; i++) cloud.Step(look, 0.02f, {});
    EXPECT_EQ(cloud.Count(), 5000) << rate;
  }
}
