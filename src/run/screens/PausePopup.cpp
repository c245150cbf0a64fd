#include "run/screens/PausePopup.h"

#include "base/save/SaveLoadManager.h"
#include "base/texts/LanguageManager.h"
#include "ecs/Contexts.h"
#include "player/config/StageData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "run/screens/QuitPopup.h"
#include "run/state/GameStateSaveData.h"
#include "run/state/RunKind.h"
#include "ui/Popups.h"

COMPONENT(PausePopup);

static constexpr float kStepsBack = 0.15f;  // seconds that the popup needs to fade

void PausePopup::Open() {
  mainSkillBar->Show();
  spells->Show();
  passives->Show();
  ShowPlace();
  const auto& wallet = Saved<SecondaryCurrencyData>();
  totalReviveText->SetText(std::to_string(wallet.GetToken(TokenType::REVIVE)));
  totalRerollText->SetText(std::to_string(wallet.GetToken(TokenType::REROLL)));
  quit->SetActive(!SaveLoadManager::IsTutorialActive());  // a new player has nowhere to go yet
  RunPopup::Open();
}

void PausePopup::ShowPlace() {
  GameStateContext& state = Contexts::sharedInstance().gameState;
  const bool isOnStage = !RunKind::Current().IsBossRush() && state.hasWave();
  place->Object().SetActive(isOnStage);
  if (!isOnStage) return;
  place->Write([stage = RunKind::Current().stage, wave = state.wave().value + 1] {
    return engine::FillIn(LanguageManager::GetString("ui_run_place"),
                          LanguageManager::GetString(StageData::TitleKey(stage)), wave, StageData::kWaves);
  });
}

// The popup fades behind the question, and comes back if the player stays.
engine::Task<> PausePopup::AskToQuit() {
  engine::FadeGroup(cg, 0, kStepsBack).Unscaled();
  co_await Popups::Open<QuitPopup>("popups/quit")->Closed();
  if (isOpen) engine::FadeGroup(cg, 1, kStepsBack).Unscaled();
}
