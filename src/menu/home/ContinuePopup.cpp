#include "menu/home/ContinuePopup.h"

#include "base/save/SaveLoadManager.h"
#include "base/scenes/SceneTransitionManager.h"
#include "base/texts/LanguageManager.h"
#include "menu/home/MainPanel.h"
#include "menu/shell/Arrivals.h"
#include "player/config/StageData.h"
#include "run/screens/RunEnd.h"
#include "run/state/GameStateSaveData.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"

COMPONENT(ContinuePopup);

namespace {

engine::Task<> Ask() { co_await Popups::Open<ContinuePopup>("popups/continue")->Closed(); }

engine::Task<> TellOutdated() {
  GameStateSaveData::wasOutdated = false;
  ToastManager::Show("ui_continue_outdated");
  co_await engine::WaitSeconds(1);  // nothing covers it before it has been read
}

ARRIVAL(OutdatedRun, [] { return *GameStateSaveData::wasOutdated; }, &TellOutdated);
ARRIVAL(ContinueRun, [] { return Saved<GameStateSaveData>().IsBegun(); }, &Ask);

}  // namespace

void ContinuePopup::Open() {
  const auto& run = Saved<GameStateSaveData>();
  progress->Write([stage = run.StageOfRun(), wave = run.waveCount + 1] {
    return engine::FillIn(LanguageManager::GetString("ui_continue_progress"),
                          LanguageManager::GetString(StageData::TitleKey(stage)), wave);
  });
  const bool isBroken = run.EndsTheProgram();
  goOn->SetActive(!isBroken);
  title->SetKey(isBroken ? "ui_start_title" : "ui_continue_title");
  question->SetKey(isBroken ? "ui_continue_broken" : "ui_continue_question");
  CustomPopup::Open();
}

void ContinuePopup::Continue() {
  (*MainPanel::instance)->LoadRun();
  Close();
}

void ContinuePopup::Decline() {
  RunEnd::Decline();
  (*MainPanel::instance)->Refresh();
  Close();
}
