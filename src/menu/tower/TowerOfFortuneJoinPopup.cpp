#include "menu/tower/TowerOfFortuneJoinPopup.h"

#include "menu/tower/TowerOfFortuneEventHandler.h"
#include "player/progress/TrackingEventData.h"
#include "ui/buying/MiniShopPopup.h"

COMPONENT(TowerOfFortuneJoinPopup);

void TowerOfFortuneJoinPopup::Open() {
  if (isOpen || (tower && !tower->CanJoin())) return;  // while it waited for its turn the time has passed
  CustomPopup::Open();
  if (!tower) return;
  priceButtonContainer->Initialize(
      tower->JoinPrice(), [this](bool isPaid, ItemType lacking) { Join(isPaid, lacking); },
      [this](int gems) { tower->OnGemSpent(gems); });
  timer->Initialize(tower->JoinEnd(), [this] { Close(); });
  prize->Initialize(tower->FinalPrize());
  const int floors = tower->Config()->floors.Count();
  top->roundText->SetText(std::to_string(floors));
  below->roundText->SetText(std::to_string(floors - 1));
  const bool isForced = !tower->FirstJoin() && tower->Config()->forceJoinPopupOnExit;
  TrackingEventData::SendFeatureImpressionEvent("tower_of_fortune_join_popup",
                                                isForced ? "force" : "tower_of_fortune_scene_icon");
  TowerOfFortuneEventHandler::OnInitEventSend();
}

void TowerOfFortuneJoinPopup::Join(bool isPaid, ItemType lacking) {
  if (!isPaid) return MiniShopPopup::OpenFor(lacking, IapMenu::MINISHOP_TOF_REJOIN);
  tower->OnJoin();
  Close();
}

void TowerOfFortuneJoinPopup::OnClosed() {
  if (tower && tower->IsJoined()) tower->ShowOngoingPopup(true);
}
