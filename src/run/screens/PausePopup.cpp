#include "run/screens/PausePopup.h"

#include "ecs/Contexts.h"
#include "ui/Popups.h"

COMPONENT(PausePopup);
COMPONENT(QuitPopup);

void PausePopup::Open() {
  pause.Take();
  mainSkillBar->Show();
  spells->Show();
  passives->Show();
  CustomPopup::Open();
}

void PausePopup::Continue() {
  Close();
  pause.GiveBack();
}

void PausePopup::AskToQuit() { Popups::Open<QuitPopup>("popups/quit"); }

// The pause is kept, or a touch on the results would let the run go on behind them.
void QuitPopup::Quit() {
  Close();
  Popups::Get("popups/pause")->Close();
  GameStateContext& state = Contexts::sharedInstance().gameState;
  if (!state.hasGameOver()) state.SetGameOver(false, true);
}
