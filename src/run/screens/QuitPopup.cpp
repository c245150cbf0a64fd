#include "run/screens/QuitPopup.h"

#include "ecs/Contexts.h"
#include "ui/Popups.h"

COMPONENT(QuitPopup);

void QuitPopup::Quit() {
  GameStateContext& state = Contexts::sharedInstance().gameState;
  if (!state.hasGameOver()) state.SetGameOver(false, true);
  Popups::Get("popups/pause")->Close();
  Close();
}
