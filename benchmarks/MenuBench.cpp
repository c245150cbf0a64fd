#include "Bench.h"
#include "OffScreen.h"
#include "Runs.h"
#include "engine/ui/Canvas.h"
#include "menu/home/MainPanel.h"
#include "menu/shell/NavMenuController.h"
#include "menu/stages/StageRoad.h"
#include "run/Pilot.h"
#include "ui/Popups.h"

using namespace engine;

namespace {

constexpr int kStage = 5;

void Frame() {
  App::Step(1.0 / 60);
  Canvas::DrawScreen();
  Batch::Flush();
}
void Wait(int frames) {
  for (int i = 0; i < frames; i++) App::Step(1.0 / 60);
}

// Somebody who has seen all that there was to show him.
NavMenuController& Home() {
  Runs::ComeTo(kStage);
  Pilot pilot(Pilot::Manner::Stands);
  for (int i = 0; i < 5 || *CustomPopup::count > 0; i++) {
    pilot.ComeHome([] { Wait(1); });
    Wait(60);
    if (i > 20) throw Error("the menu goes on showing " + Popups::Layer().Object().Children().back()->Name());
  }
  return **NavMenuController::instance;
}

// Milliseconds of a frame in which something moves that `begin` sets going, again and again.
template <class Function>
double InMotion(const Function& begin) {
  constexpr int kRounds = 10, kFrames = 24;
  double seconds = 0;
  for (int i = 0; i < kRounds; i++) {
    begin(i);
    const double start = ProcessorTime();
    for (int frame = 0; frame < kFrames; frame++) Frame();
    seconds += ProcessorTime() - start;
    Wait(60);
  }
  return 1000 * seconds / (kRounds * kFrames);
}

const Bench rest("menu", "ms, a frame of home at rest, up to the GL calls", 1, [] {
  Home();
  return 1000 * TimeOf(&Frame);
});
const Bench slide("menu-slide", "ms, a frame while it slides to the talents and back", 1, [] {
  NavMenuController& menu = Home();
  return InMotion([&menu](int round) {
    if (!menu.ChangePanel(round % 2 == 0 ? 4 : NavMenu::kHomePanel)) throw Error("there are no talents");
  });
});
const Bench road("menu-road", "ms, a frame while the stage road moves", 1, [] {
  Home();
  StageRoad& stages = *(*MainPanel::instance)->stageRoad;
  stages.Open();
  Wait(120);
  return InMotion([&stages](int round) { stages.Step(round % 2 == 0 ? -1 : 1); });
});
const Bench calls("menu-draw-calls", "draw calls of home, off screen", 40, [] {
  Home();
  return DrawCallsOffScreen();
});

}  // namespace
