#include "AtHome.h"

#include "Runs.h"
#include "base/save/SaveLoadManager.h"
#include "engine/App.h"
#include "engine/core/Services.h"
#include "engine/draw/Batch.h"
#include "engine/ui/Canvas.h"
#include "menu/shell/NavMenuController.h"
#include "partners/BrennetSessionService.h"
#include "partners/OrvellBrennetInstaller.h"
#include "player/events/LiveOpsService.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"

using namespace engine;

void AtHome::Frame() {
  App::Step(1.0 / 60);
  Canvas::DrawScreen();
  Batch::Flush();
}
void AtHome::Wait(int frames) {
  for (int i = 0; i < frames; i++) App::Step(1.0 / 60);
}

NavMenuController& AtHome::Begin() {
  constexpr int kStage = 5;
  Runs::BeAtHome(kStage);
  return **NavMenuController::instance;
}

NavMenuController& AtHome::BeginWithShop() {
  NavMenuController& menu = Begin();
  LogIn();
  Saved<StageProgressData>().lastUnlockedStage = 29;
  Saved<TrackingEventData>().stageAttempts = {300};
  auto& features = Saved<FeatureUnlockData>();
  features.newFeaturePopupShopComplete = features.newFeaturePopupDailyOffersComplete =
      features.newFeaturePopupRouletteComplete = true;
  menu.UpdatePanelPositions();
  menu.UpdateLocks();
  return menu;
}

void AtHome::LogIn() {
  orvell::OrvellBrennetInstaller::InstallBindings();
  auto& session = *Services::Find<orvell::BrennetSessionService>();
  session.Init();
  session.StartLogin();
}

void AtHome::LogInToEvents() {
  LogIn();
  Wait(60);
  LiveOpsService::Begin();  // the first time nobody was logged in: that calendar is empty
  Wait(60);
}
