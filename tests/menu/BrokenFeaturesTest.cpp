#include "Finger.h"
#include "engine/core/Log.h"
#include "menu/shell/Features.h"
#include "player/Records.h"
#include "player/RichPlayer.h"
#include "player/config/Configuration.h"
#include "player/progress/TrackingEventData.h"
#include "run/Pilot.h"
#include "run/RunGame.h"
#include "ui/ToastManager.h"

using orvell::OrvellFramework;

namespace {

// The text that configures a feature may come damaged, empty or not at all: then this one is absent, and nothing else.
// Each text of the settings is tried: a new one joins by itself.
class BrokenFeaturesTest : public RunGame {
 protected:
  using Settings = orvell::OrvellFrameworkSettings;
  using Text = std::optional<std::string>;

  BrokenFeaturesTest() {
    GrowRich();
    Saved<TrackingEventData>().stageAttempts = {200};  // all features are open
  }
  static bool IsConfiguration(const Text& text) { return text && (text->starts_with("{") || text->starts_with("[")); }
  // Others are refused as they come, and the last good settings count.
  static bool IsTaken(const Settings& settings) {
    try {
      CheckConfiguration(settings);
      return true;
    } catch (const engine::Error&) {
      return false;
    }
  }
  // As at a start with these settings.
  static void Load(const Settings& settings) {
    SaveLoadManager::SaveAllDirty();
    OrvellFramework::Settings() = settings;
    SaveLoadManager::Initialize();
    OrvellFramework::Settings().skipTutorial = true;
    Saved<TrackingEventData>().sessionCount = 1;  // each load counts as one
  }
  static void ComeHome() {
    Pilot(Pilot::Manner::Stands).ComeHome([] { Step(); });  // past all that is shown to him
  }
  void TryToPlay(const Settings& settings) {
    Load(settings);
    Go(SceneEnum::UI);
    ComeHome();
  }
};

TEST_F(BrokenFeaturesTest, AreAbsentAndNothingElseIs) {
  const Settings sound = OrvellFramework::Settings();
  TryToPlay(sound);
  int tried = 0;
  for (const engine::FieldInfo& field : Settings::Record().Fields()) {
    if (field.type != &engine::TypeOf<Text>()) continue;
    if (field.name == std::string_view("simConfigJson")) continue;  // the game's own numbers, not a feature
    for (const Text& text : {Text(), Text(""), Text("{ broken")}) {
      Settings settings = sound;
      Text& changed = *static_cast<Text*>(field.In(&settings));
      if (!IsConfiguration(changed)) continue;
      changed = text;
      if (!IsTaken(settings)) continue;
      SCOPED_TRACE(std::string(field.name) + " = " + text.value_or("nothing"));
      tried++;
      const engine::Log::Capture log;
      Load(sound);
      const engine::Json before = AllOwned();
      TryToPlay(settings);
      Load(sound);
      EXPECT_EQ(TellChanges(before, AllOwned()), "") << "what was saved of it is there again";
      Load(settings);
      Play();
      Step();
      state.SetGameOver(false, false);
      ComeHome();
      for (const auto& line : log.lines) {
        if (line.level == engine::Log::Level::Exception) ADD_FAILURE() << line.text;
      }
    }
  }
  EXPECT_GT(tried, 10);
}

TEST_F(BrokenFeaturesTest, ALockNamesNoStageThatNobodyKnows) {
  std::optional<std::string>& text = OrvellFramework::Settings().featureConfig;
  const auto sound = std::exchange(text, "");
  SaveLoadManager::LoadRemoteDatas();
  Features::TellWhenHeroesCome();
  EXPECT_FALSE(*ToastManager::instance);
  text = sound;
  SaveLoadManager::LoadRemoteDatas();
  Features::TellWhenHeroesCome();
  EXPECT_TRUE(*ToastManager::instance);
}

}  // namespace
