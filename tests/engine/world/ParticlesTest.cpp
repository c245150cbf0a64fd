#include "TestGame.h"
#include "engine/content/Template.h"
#include "engine/core/SceneObject.h"
#include "engine/world/Particles.h"

using namespace engine;

class ParticlesTest : public TestGame {
 protected:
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
  StepSeconds(0.4);
  EXPECT_TRUE(particles->IsAlive());
  EXPECT_EQ(stops, 0);
  StepSeconds(0.2);
  EXPECT_FALSE(particles->IsAlive());
  StepSeconds(1);
  EXPECT_EQ(stops, 1);
}

TEST_F(ParticlesTest, HidingIsNoEndAndShowingStartsAnew) {
  ParticleSystem* particles = Make(R"({ "burst": 5, "seconds": 0, "life": [0.5, 0.5] })");
  StepSeconds(0.3);
  particles->Object().SetActive(false);
  StepSeconds(1);
  EXPECT_EQ(stops, 0);
  particles->Object().SetActive(true);
  StepSeconds(0.4);
  EXPECT_TRUE(particles->IsAlive());
  EXPECT_EQ(stops, 0);
  StepSeconds(0.2);
  EXPECT_EQ(stops, 1);
}

TEST_F(ParticlesTest, AnEffectPlaysWithAllItsParts) {
  WriteAsset("parts.json", R"({ "ParticleSystem": { "playsOnEnable": false }, "children": [
      { "name": "sparks", "ParticleSystem": { "playsOnEnable": false } } ] })");
  auto* effect = Assets::Load<Template>("parts")->Make<ParticleSystem>();
  const auto* sparks = effect->Object().Child(0)->Get<ParticleSystem>();
  EXPECT_FALSE(sparks->IsAlive());
  effect->Play();
  EXPECT_TRUE(sparks->IsAlive());
}

TEST_F(ParticlesTest, CopiesHaveTheTemplatesStartColor) {
  Make("{}");
  const auto effect = Assets::Load<Template>("effect");
  effect->Prototype().Get<ParticleSystem>()->SetStartColor({1, 0, 0, 1});
  EXPECT_EQ(effect->Make<ParticleSystem>()->look.startColor, (Color{1, 0, 0, 1}));
}

TEST_F(ParticlesTest, NoNumberMakesTooMany) {
  for (const char* rate : {"1e30", "-1e30", "3000000000"}) {
    ParticleCloud cloud;
    ParticleLook look;
    look.rate = std::strtof(rate, nullptr);
    look.burst = 2'000'000'000;
    cloud.Play(look, {});
    for (int i = 0; i < 3; i++) cloud.Step(look, 0.02f, {});
    EXPECT_EQ(cloud.Count(), 5000) << rate;
  }
}
