#include "base/save/SaveLoadManager.h"
#include "engine/content/SceneLoading.h"
#include "engine/core/SceneObject.h"
#include "menu/home/HomeScreen.h"
#include "player/PlayerTest.h"
#include "player/progress/StageProgressData.h"

class HomeScreenTest : public PlayerTest {};

TEST_F(HomeScreenTest, ABestWaveIsShownOnceThereIsOne) {
  SaveLoadManager::Initialize();
  const engine::Ref<HomeScreen> home = engine::SceneObject::Make("home")->Add<HomeScreen>();
  for (auto* text : {&home->stageTitle, &home->best, &home->play, &home->energy, &home->gold, &home->gems}) {
    *text = engine::SceneObject::Make("text")->Add<engine::Text>();
  }
  home->Refresh();
  EXPECT_EQ(home->best->text, "");
  auto& progress = Saved<StageProgressData>();
  progress.UpdateStageProgress(progress.CurrentStage(), 12);
  home->Refresh();
  EXPECT_NE(home->best->text.find("12"), std::string::npos);
}
