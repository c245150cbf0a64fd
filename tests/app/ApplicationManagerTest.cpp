#include "app/ApplicationManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/App.h"
#include "engine/core/Log.h"
#include "engine/data/Preferences.h"
#include "player/PlayerTest.h"

using namespace engine;

class ApplicationManagerTest : public PlayerTest {};

// Some memory is freed as the settings say, some on request.
TEST_F(ApplicationManagerTest, LittleMemoryIsTidied) {
  auto& settings = orvell::OrvellFramework::Settings();
  for (int i = 0; i < 2; i++) ApplicationManager::Install();
  for (const bool assets : {false, true}) {
    for (const bool garbage : {false, true}) {
      const auto tidied = [&](const std::function<void()>& tidy) {
        const Log::Capture log;
        tidy();
        EXPECT_EQ(log.Contains("Unused assets unloaded"), assets);
        EXPECT_EQ(log.Contains("Garbage collection started"), garbage);
        return log.lines.size();
      };
      settings.enableUnloadUnusedAsset = settings.enableGarbageCollection = false;
      tidied([&] { ApplicationManager::CollectGarbage(assets, garbage); });
      settings.enableUnloadUnusedAsset = assets, settings.enableGarbageCollection = garbage;
      const size_t lines = tidied([] { App::OnLowMemory().Raise("test"); });
      EXPECT_EQ(lines, 1u + assets + garbage) << "it is told once";
    }
  }
}

TEST_F(ApplicationManagerTest, HowMuchIsLoggedOutlivesTheProgram) {
  EXPECT_EQ(ApplicationManager::ActiveLogType(), LogType::Log);
  ApplicationManager::SetActiveLogType(LogType::Warning);
  EXPECT_EQ(Log::Filter(), Log::Level::Warning);
  Preferences::Save();  // as when the program ends
  StartAgain();
  EXPECT_EQ(ApplicationManager::ActiveLogType(), LogType::Warning);
}
