#include "run/flow/RunPause.h"

#include <utility>

#include "ecs/Contexts.h"
#include "run/flow/GameController.h"
#include "run/flow/InputController.h"

void RunPause::Take() {
  GameController* run = *GameController::instance;
  if (!std::exchange(isTaken, true) && run) run->Pause();
}
void RunPause::GiveBack() {
  GameController* run = *GameController::instance;
  const bool isOver = Contexts::sharedInstance().gameState.hasGameOver();
  if (std::exchange(isTaken, false) && run && !isOver) run->UnPauseAfterTouch();
}
void RunPause::EndWithoutTouch() {
  GameController* run = *GameController::instance;
  if (std::exchange(isTaken, false) && run) run->UnPauseAtOnce();
}
void RunPause::AwaitHand() {
  GameController* run = *GameController::instance;
  if (!run || run->GetPaused() || (*InputController::instance)->IsSteering()) return;
  run->Pause();
  run->UnPauseAfterTouch();
}
