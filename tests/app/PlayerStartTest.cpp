#include <gtest/gtest.h>

#include "app/PlayerStart.h"
#include "base/save/SaveLoadManager.h"
#include "engine/App.h"
#include "engine/content/SceneLoading.h"
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Files.h"
#include "engine/data/SaveFile.h"
#include "engine/ui/Text.h"
#include "player/PlayerTest.h"
#include "player/economy/CurrencyData.h"

using namespace engine;

namespace {

class PlayerStartTest : public PlayerTest {
 protected:
  std::string Save() const { return Folder() + "/" + SavePrefix::kSaveFile; }
  // The program again, up to its first picture.
  void Begin() {
    Restart();
    Assets::SetFolder(std::string(GAME_FOLDER) + "/assets");
    LoadSceneNow(PlayerStart::SceneAfterLoad("scenes/Field"));
    Step(40);
  }
  static bool Shows(const char* name) {
    for (SceneObject* root : Scene::Active()->Roots()) {
      SceneObject* found = root->Name() == name ? root : root->FindDescendant(name);
      if (found && found->IsActiveInTree()) return true;
    }
    return false;
  }
};

TEST_F(PlayerStartTest, WhatOneStartStoresTheNextOneShows) {
  SaveLoadManager::GetSavable<CurrencyData>()->GainGold(ContextCategory::LevelUp, 70);
  App::Quit();
  Begin();
  EXPECT_TRUE(Shows("hero"));
  EXPECT_EQ(SaveLoadManager::GetSavable<CurrencyData>()->gold, 70);
}

TEST_F(PlayerStartTest, ADamagedSaveIsToldAndNeverLost) {
  App::Quit();
  Files::Delete(Files::PreviousOf(Save()));
  const std::string sound = *Files::Read(Save()), damaged = sound.substr(0, sound.size() / 2);
  Files::Write(Save(), damaged);
  Log::Capture log;
  Begin();
  EXPECT_TRUE(Shows("anew"));
  App::Quit();
  EXPECT_EQ(Files::Read(Save()), damaged);

  // He tries again, in vain; then he begins anew.
  const auto press = [](void (BrokenStart::*action)()) {
    for (SceneObject* root : Scene::Active()->Roots()) (root->FindDescendant("popup")->Get<BrokenStart>()->*action)();
    Step(40);
  };
  press(&BrokenStart::TryAgain);
  EXPECT_TRUE(Shows("anew"));
  press(&BrokenStart::BeginAnew);
  EXPECT_TRUE(Shows("hero"));
  EXPECT_EQ(Files::Read(Save() + ".damaged"), damaged);
  App::Quit();
  EXPECT_TRUE(Files::Exists(Save()));
}

TEST_F(PlayerStartTest, ARecordThatCannotBeReadCostsNothingAndLeavesAWayOn) {
  const auto spoil = [this] {
    SaveFile file(Save());
    file.Load();
    file.Write(SavePrefix::GetPrefix<CurrencyData>(), Json::Parse(R"({ "gold": "x" })"));
    file.Store();
  };
  SaveLoadManager::GetSavable<CurrencyData>()->GainGold(ContextCategory::LevelUp, 70);
  App::Quit();
  spoil();
  Log::Capture log;
  Begin();
  ASSERT_TRUE(Shows("hero"));
  EXPECT_EQ(SaveLoadManager::GetSavable<CurrencyData>()->gold, 70);  // from the previous save

  App::Quit();
  spoil();
  spoil();  // the previous one, too
  Begin();
  ASSERT_TRUE(Shows("anew"));
  for (SceneObject* root : Scene::Active()->Roots()) root->FindDescendant("popup")->Get<BrokenStart>()->BeginAnew();
  Step(40);
  EXPECT_TRUE(Shows("hero"));
  EXPECT_TRUE(Files::Exists(Save() + ".damaged2"));
}

}  // namespace
