#include "menu/tower/FortuneFinalAnimationHandler.h"

#include "ui/ThumbRests.h"

COMPONENT(FortuneFinalAnimationHandler);

void FortuneFinalAnimationHandler::Celebrate(const ItemList& won, const RemoteRewardData& finalPrize, int floors) {
  items = won;
  rewards->Init(items);
  prize->Initialize(finalPrize);
  floor->roundText->SetText(std::to_string(floors));
  Open();
}

// A thumb that has tapped all the way up has to pause, or it would run on into what lies behind.
void FortuneFinalAnimationHandler::LetClose() {
  Celebration::LetClose();
  cg->RestUntil(ThumbRests(ThumbRests::kEver));
}

void FortuneFinalAnimationHandler::Close() {
  if (!isOpen) return;
  Celebration::Close();
  rewards->Flow();
}
