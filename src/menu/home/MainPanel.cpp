#include "menu/home/MainPanel.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/scenes/SceneTransitionManager.h"
#include "base/texts/LanguageManager.h"
#include "engine/data/Numbers.h"
#include "menu/shell/NavMenuController.h"
#include "menu/shell/NotificationManager.h"
#include "player/config/RemoteConfigData.h"
#include "player/config/StageData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/progress/StageProgressData.h"
#include "run/state/GameStateSaveData.h"
#include "ui/ToastManager.h"

using engine::FillIn;

COMPONENT(MainPanel);

namespace {

BADGE(
    BossRewards, [] { return Saved<StageProgressData>().CanGainBossRewards(); },
    [](bool isLit) { (*NavMenuController::instance)->ToggleMenuHighlight(NavMenu::kHomePanel, isLit); });

constexpr float kMiddle = 8, kAbovePrice = 38;  // of what stands on the button

std::string TextOf(const std::string& key) { return LanguageManager::GetString(key); }

}  // namespace

void MainPanel::Awake() {
  instance = this;
  LanguageManager::OnLanguageChange->Add(this, &MainPanel::Refresh);
}

void MainPanel::Activate() {
  CustomPanel::Activate();
  Refresh();
  isReady = true;
}

void MainPanel::Refresh() {
  const bool isContinued = Saved<GameStateSaveData>().IsBegun();
  const int stage = Saved<GameStateSaveData>().StageOfRun();
  const int waves = std::min(Saved<StageProgressData>().GetStageProgress(stage), StageData::kWaves);
  stageTitle->SetText(FillIn(TextOf("ui_home_stage"), stage + 1, TextOf(StageData::TitleKey(stage))));
  island->Show(stage);
  best->SetText(waves > 0 ? FillIn(TextOf("ui_home_best"), waves, StageData::kWaves) : "");
  play->SetText(TextOf(isContinued ? "ui_home_continue" : "ui_home_play"));
  price->SetActive(!isContinued);
  play->GetRect().SetAnchoredPosition({0, isContinued ? kMiddle : kAbovePrice});
  cost->SetText(FillIn("<sprite index=2> {0}", SaveLoadManager::remoteConfigData().energyPerPlay));
}

// An interrupted run goes on in its own stage.
void MainPanel::PlayStage() {
  if (*SceneTransitionManager::Loading) return;
  const GameStateSaveData& save = Saved<GameStateSaveData>();
  const auto& owned = Saved<SecondaryCurrencyData>();
  if (save.IsBegun()) {
    Saved<StageProgressData>().TryChangeCurrentStage(save.StageOfRun());
  } else if (owned.energy < static_cast<float>(SaveLoadManager::remoteConfigData().energyPerPlay)) {
    const std::string time = LanguageManager::GetShortRemainingTimeString(engine::ToInt(owned.NextEnergyToPlayTime()));
    return ToastManager::Show("ui_home_energyIn", time);
  }
  SceneTransitionManager::LoadNewScene(SceneEnum::Game);
}
