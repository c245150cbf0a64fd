#include "AtHome.h"
#include "OffScreen.h"
#include "base/save/SaveLoadManager.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/SceneObject.h"
#include "menu/home/MainPanel.h"
#include "menu/shell/NavMenuController.h"
#include "menu/stages/StageRoad.h"
#include "player/progress/FeatureUnlockData.h"
#include "ui/Popups.h"

using namespace engine;

namespace {

constexpr int kTalents = 4;  // index of the talents' panel

// Opens these popups, each for the first time since home has loaded. Milliseconds of the worst frame.
double Opening(std::initializer_list<const char*> popups) {
  AtHome::Begin();
  ServerTimeController::SetServerTime(DateTime::UtcNow());
  auto& features = Saved<FeatureUnlockData>();
  features.newFeaturePopupAchievementsComplete = features.newFeaturePopupNewbieComplete =
      features.newFeaturePopupIdleEarningsComplete = features.newFeaturePopupDailyModeComplete = true;
  AtHome::Wait(120);  // a week begins
  AtHome::Frame();    // home's own letters are drawn: they cost the popups nothing
  double worst = 0;
  for (const char* each : popups) {
    if (CustomPopup* unasked = Popups::Opened(each)) unasked->Close(), AtHome::Wait(60);
    worst = std::max(worst, AtHome::WorstOf(30, [each] { Popups::Open(each); }));
    if (!Popups::Opened(each)) throw Error(std::string("nobody sees ") + each);
    Popups::Get(each)->Close();
    AtHome::Wait(60);
  }
  return worst;
}

// Milliseconds of the worst frame in which a panel is slid to for the first time since home was loaded. It is drawn:
// what the panel shows has to be on the graphics card.
double FirstSlides() {
  constexpr int kShop = 0, kGear = 1, kHeroes = 3;
  OffScreen window(108, 192);  // drawing itself is none of it
  NavMenuController& menu = AtHome::BeginWithShop();
  window.Play(300);
  double worst = 0;
  for (const int panel : {kShop, kHeroes, kTalents, kGear}) {
    for (int i = 0; i < 30; i++) {
      const double start = ProcessorTime();
      if (i == 0 && !menu.ChangePanel(panel)) throw Error("a panel is still locked");
      App::Step(1.0 / 60);
      worst = std::max(worst, 1000 * (ProcessorTime() - start));
      Window::Present();
    }
    menu.ChangePanel(NavMenu::kHomePanel);
    window.Play(60);
  }
  return worst;
}

const Bench rest("menu", "ms, a frame of home at rest, up to the GL calls", 1, [] {
  AtHome::Begin();
  return 1000 * TimeOf(&AtHome::Frame);
});
const Bench slide("menu-slide", "ms, a frame while it slides to the talents and back", 1, [] {
  NavMenuController& menu = AtHome::Begin();
  return AtHome::InMotion([&menu](int round) {
    if (!menu.ChangePanel(round % 2 == 0 ? kTalents : NavMenu::kHomePanel)) throw Error("there are no talents");
  });
});
const Bench road("menu-road", "ms, a frame while the stage road moves", 1, [] {
  AtHome::Begin();
  StageRoad& stages = *(*MainPanel::instance)->stageRoad;
  stages.Open();
  AtHome::Wait(120);
  return AtHome::InMotion([&stages](int round) { stages.Step(round % 2 == 0 ? -1 : 1); });
});
const Bench calls("menu-draw-calls", "draw calls of home, off screen", 40, [] {
  AtHome::Begin();
  return DrawCallsOffScreen();
});
const Bench firstSlide("menu-first-slide",
                       "ms, the worst frame of the first slide to shop, gear, heroes or talents, off screen", 5,
                       &FirstSlides);
const Bench questsOpen("menu-quests-open", "ms, the worst frame while one of the lists of quests opens", 5,
                       [] { return Opening({"popups/daily-quests", "popups/achievements", "popups/first-week"}); });
const Bench dayOpens("menu-day-opens",
                     "ms, the worst frame while gift, tower, boss rush or another thing of the day opens", 5, [] {
                       return Opening({"popups/daily", "popups/watchtower", "popups/night-guard", "popups/boss-rush",
                                       "popups/snitch", "popups/reward-meter", "popups/piggybank"});
                     });

}  // namespace
