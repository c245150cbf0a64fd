#include "TestGame.h"
#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"
#include "engine/core/Log.h"
#include "engine/data/Preferences.h"
#include "engine/device/Device.h"

class SettingsSaveDataTest : public TestGame {
 protected:
  SettingsSaveDataTest() { SaveLoadManager::Initialize(); }
  static SettingsSaveData& Settings() { return *SaveLoadManager::GetSavable<SettingsSaveData>(); }
};

TEST_F(SettingsSaveDataTest, ListenersHearOfAChangeBeforeIt) {
  std::string heard;
  SettingsSaveData::OnToggleSound->Add(
      {}, [&](bool mute) { heard += std::to_string(mute) + std::to_string(Settings().soundMuted) + " "; });
  Settings().ToggleSound(false);
  Settings().ToggleSound(true);
  Settings().ToggleSound(true);
  Settings().ToggleSound(false);
  EXPECT_EQ(heard, "10 01 ");
}

TEST_F(SettingsSaveDataTest, AFaultyScreenLeavesTheSwitchUsable) {
  SettingsSaveData::OnToggleSound->Add({}, [](bool) { throw engine::Error("a screen is broken"); });
  engine::Log::Capture log;
  Settings().ToggleSound(true);
  EXPECT_TRUE(Settings().soundMuted);
}

TEST_F(SettingsSaveDataTest, TheNextStartKnowsWhatIsMuted) {
  EXPECT_EQ(Settings().lastSavedQualitySettings, engine::Device::Quality());
  Settings().ToggleMusic(true);
  EXPECT_EQ(engine::Preferences::GetInt("musicMuted"), 0);
  for (int i = 0; i < 2; i++) Settings().ToggleGraphics();
  for (int i = 0; i < 4; i++) Settings().ToggleSorting();
  SaveLoadManager::SaveAllDirty();
  EXPECT_EQ(engine::Preferences::GetInt("musicMuted"), 1);
  EXPECT_EQ(engine::Preferences::GetInt("soundMuted"), 0);
  Settings().ToggleSound(true);
  SaveLoadManager::SaveAllDirty();
  EXPECT_EQ(engine::Preferences::GetInt("soundMuted"), 1);
  SaveLoadManager::Initialize();
  EXPECT_TRUE(Settings().musicMuted);
  EXPECT_EQ(Settings().graphics, 2);
  EXPECT_EQ(Settings().sorting, 1);
}

TEST_F(SettingsSaveDataTest, AChoiceThatThereIsNoMoreBecomesOneThatThereIs) {
  for (const int stored : {-5, -1, 3, 99}) {
    Settings().graphics = Settings().sorting = stored;
    Settings().SetDirty();
    SaveLoadManager::SaveAllDirty();
    SaveLoadManager::Initialize();
    const int expected = stored < 0 ? 0 : 2;
    EXPECT_EQ(Settings().graphics, expected) << stored;
    EXPECT_EQ(Settings().sorting, expected) << stored;
  }
}

TEST_F(SettingsSaveDataTest, EachChoiceIsStoredByItself) {
  void (*const choices[])(SettingsSaveData&) = {
      [](auto& s) { s.ToggleSound(true); }, [](auto& s) { s.ToggleMusic(true); }, [](auto& s) { s.ToggleGraphics(); },
      [](auto& s) { s.ToggleSorting(); }};
  for (const auto& choose : choices) {
    SaveLoadManager::SaveAllDirty();
    EXPECT_FALSE(Settings().IsDirty());
    choose(Settings());
    EXPECT_TRUE(Settings().IsDirty()) << &choose - choices;
  }
}
