#include "Bench.h"
#include "OffScreen.h"
#include "Runs.h"
#include "base/save/SaveLoadManager.h"
#include "engine/ui/Canvas.h"
#include "menu/home/MainPanel.h"
#include "menu/shell/NavMenuController.h"
#include "player/progress/FeatureUnlockData.h"

using namespace engine;

namespace {

constexpr int kStage = 5;

// Somebody who has seen all that there was to show.
NavMenuController& Home() {
  Runs::ComeTo(kStage);
  auto& features = Saved<FeatureUnlockData>();
  features.newFeaturePopupUpgradesComplete = true;
  features.showLevelupPopup = false;
  NavMenuController& menu = **NavMenuController::instance;
  menu.UpdatePanelPositions();
  for (int i = 0; i < 300; i++) App::Step(1.0 / 60);
  return menu;
}

void Frame() {
  App::Step(1.0 / 60);
  Canvas::DrawScreen();
  Batch::Flush();
}

const Bench rest("menu", "ms, a frame of home at rest, up to the GL calls", 1, [] {
  Home();
  return 1000 * TimeOf(&Frame);
});
const Bench slide("menu-slide", "ms, a frame while it slides to the talents and back", 1, [] {
  NavMenuController& menu = Home();
  constexpr int kFrames = 24;  // in which it moves
  double seconds = 0;
  for (int i = 0; i < 10; i++) {
    if (!menu.ChangePanel(i % 2 == 0 ? 4 : NavMenu::kHomePanel)) return 1e6;
    const double start = ProcessorTime();
    for (int frame = 0; frame < kFrames; frame++) Frame();
    seconds += ProcessorTime() - start;
    for (int frame = 0; frame < 60; frame++) App::Step(1.0 / 60);
  }
  return 1000 * seconds / (10 * kFrames);
});
const Bench road("menu-road", "ms, a frame while islands go by on the stage road", 1, [] {
  Home();
  (*MainPanel::instance)->stageRoad->Open();
  for (int i = 0; i < 60; i++) App::Step(1.0 / 60);
  constexpr int kFrames = 40;
  const double start = ProcessorTime();
  for (int i = 0; i < 10; i++) {
    (*StageUIManager::instance)->scroller->GlideTo(i % 2 == 0 ? kStage + 2 : kStage - 2);
    for (int frame = 0; frame < kFrames; frame++) Frame();
  }
  return 1000 * (ProcessorTime() - start) / (10 * kFrames);
});
const Bench calls("menu-draw-calls", "draw calls of home, off screen", 40, [] {
  Home();
  return DrawCallsOffScreen();
});

}  // namespace
