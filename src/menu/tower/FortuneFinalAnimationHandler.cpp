#include "menu/tower/FortuneFinalAnimationHandler.h"

COMPONENT(FortuneFinalAnimationHandler);

void FortuneFinalAnimationHandler::Celebrate(const ItemList& won, const RemoteRewardData& finalPrize, int floors) {
  items = won;
  rewards->Init(items);
  prize->Initialize(finalPrize);
  floor->roundText->SetText(std::to_string(floors));
  Open();
}

void FortuneFinalAnimationHandler::Close() {
  if (!isOpen) return;
  Celebration::Close();
  rewards->Flow();
}
