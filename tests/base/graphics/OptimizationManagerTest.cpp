#include "Golden.h"
#include "base/graphics/FPSRecorder.h"
#include "base/graphics/GraphicsButton.h"
#include "base/graphics/OptimizationManager.h"
#include "base/settings/SettingsSaveData.h"
#include "engine/App.h"
#include "engine/core/SceneObject.h"
#include "engine/device/Device.h"
#include "player/PlayerTest.h"

using namespace engine;

class OptimizationManagerTest : public PlayerTest {
 protected:
  static constexpr double kSmooth = 1.0 / 60, kSlow = 1.0 / 30;
  static FPSCounter* BeginRun() {
    SceneObject* run = SceneObject::Make("run");
    auto* counter = run->Add<FPSCounter>();
    run->Add<OptimizationManager>();
    return counter;
  }
  static int Saved() { return ::Saved<SettingsSaveData>().lastSavedQualitySettings; }
  static void Choose(int graphics, int level) {
    auto& settings = ::Saved<SettingsSaveData>();
    settings.graphics = graphics;
    settings.lastSavedQualitySettings = level;
    Device::SetQuality(level);
  }
};

TEST_F(OptimizationManagerTest, QualityRisesOnceAndFallsWhenItIsTooMuch) {
  const int top = static_cast<int>(Device::QualityLevels().size()) - 1;
  Choose(0, top - 1);
  BeginRun();
  Step(250, kSmooth);
  EXPECT_EQ(Device::Quality(), top - 1);
  Step(5, kSmooth);
  EXPECT_EQ(Saved(), top);
  Step(290, kSlow);
  EXPECT_EQ(Saved(), top);
  Step(20, kSlow);
  EXPECT_EQ(Saved(), top - 1);
  BeginRun();
  Step(400, kSmooth);
  EXPECT_EQ(Saved(), top - 1);
}

TEST_F(OptimizationManagerTest, ThePlayersChoiceIsAStepAtEachRun) {
  const int top = static_cast<int>(Device::QualityLevels().size()) - 1;
  Choose(2, 0);
  const FPSCounter* counter = BeginRun();
  Step();
  EXPECT_FALSE(counter->IsEnabled());  // nobody needs it with this choice
  EXPECT_EQ(Device::Quality(), 1);
  Choose(1, 1);
  BeginRun();
  Step();
  EXPECT_EQ(Device::Quality(), 0);
  EXPECT_EQ(App::TargetFrameRate(), 30);
  Device::SetQuality(top);  // the game was started again
  BeginRun();
  Step();
  EXPECT_EQ(Device::Quality(), 0);
  EXPECT_EQ(App::TargetFrameRate(), 30);
  Choose(2, top);
  BeginRun();
  Step(600, kSlow);
  EXPECT_EQ(Saved(), top);
  EXPECT_EQ(App::TargetFrameRate(), 60);
}

// Whatever he has chosen and however fast it runs: golden/quality.txt tells when the quality changes in a run, and how
// many frames a second are asked for.
TEST_F(OptimizationManagerTest, EachRunHasTheQualityItCanBear) {
  std::string told;
  for (const int choice : {0, 1, 2}) {
    for (int level = 0; level < static_cast<int>(Device::QualityLevels().size()); level++) {
      for (const auto& [name, first, second] :
           {std::tuple{"ever slower", kSmooth, kSlow}, {"smooth", kSmooth, kSmooth}, {"slow", kSlow, kSlow}}) {
        if (choice != 0 && first == second) continue;  // a chosen quality stays as it is
        StartAgain();
        Choose(choice, level);
        BeginRun();
        told += fmt::format("choice {}, level {}, {}:", choice, level, name);
        std::string last;
        for (int frame = 0; frame < 1000; frame += 10) {
          Step(10, frame < 500 ? first : second);
          const std::string now = fmt::format("{} saved {} for {}", Device::Quality(), Saved(), App::TargetFrameRate());
          if (now != last) told += fmt::format(" frame {}: {},", frame, now);
          last = now;
        }
        told += "\n";
      }
    }
  }
  ExpectGolden("quality", told);
}

TEST_F(OptimizationManagerTest, AFrameWithoutTimeLowersNothing) {
  auto* counter = SceneObject::Make("run")->Add<FPSCounter>();
  Step(30, kSmooth);
  EXPECT_NEAR(counter->AverageFPS, 30, 1);  // half of the frames are still to come
  Step(30, 0);
  EXPECT_NEAR(counter->AverageFPS, 30, 1);
  EXPECT_NEAR(counter->HighestFPS, 60, 1);
  EXPECT_EQ(counter->LowestFPS, 0);
  Step(60, kSlow);
  EXPECT_NEAR(counter->HighestFPS, 30, 1);
  EXPECT_NEAR(counter->LowestFPS, 30, 1);
  counter->frameRange = 0;  // then the last frame counts at least
  Step(2, kSmooth);
  EXPECT_NEAR(counter->AverageFPS, 60, 1);
}

TEST_F(OptimizationManagerTest, AStretchOfPlayIsToldOnce) {
  EXPECT_EQ(FPSRecorder::GetDeviceFpsString(), "null|null|null");
  Step(300, 0.05);  // frames of the menu
  SceneObject::Make("run")->Add<FPSRecorder>();
  Step(190, 0.05);
  EXPECT_EQ(FPSRecorder::GetDeviceFpsString(), "null|null|null");
  Step(30, 0.05);
  (*FPSRecorder::instance)->Reset();
  Step(10, 0.04);
  Step(10, 0.1);
  EXPECT_EQ(FPSRecorder::GetDeviceFpsString(), "17|25|10");
  EXPECT_EQ(FPSRecorder::GetDeviceFpsString(), "null|null|null");  // no frames since the last call
}

TEST_F(OptimizationManagerTest, AButtonGoesThroughAllChoices) {
  auto* canvas = SceneObject::Make("canvas");
  auto* button = canvas->Add<GraphicsButton>();
  button->choices = List<Ref<Text>>::New();
  button->quiet = {0.5f, 0.5f, 0.5f, 1};
  for (int i = 0; i < 3; i++) {
    SceneObject* place = SceneObject::Make("choice", canvas);
    place->Add<Rect>()->SetAnchoredPosition({100.0f * static_cast<float>(i), 0});
    button->choices.Add(place->Add<Text>());
  }
  button->light = SceneObject::Make("light", canvas)->Add<Rect>();
  for (const int chosen : {1, 2, 0}) {
    button->Toggle();
    EXPECT_EQ(::Saved<SettingsSaveData>().graphics, chosen);
    StepSeconds(0.3);
    EXPECT_NEAR(button->light->AnchoredPosition().x, 100 * chosen, 0.1f);
    for (int i = 0; i < 3; i++) EXPECT_EQ(button->choices[i]->color == Color(), i == chosen);
  }
}
