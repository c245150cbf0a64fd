#include "menu/tower/TowerOfFortuneQuitPopup.h"

#include "menu/rewards/RewardsPopup.h"
#include "menu/tower/TowerOfFortuneEventHandler.h"
#include "player/progress/TrackingEventData.h"
#include "ui/Popups.h"

COMPONENT(TowerOfFortuneQuitPopup);

void TowerOfFortuneQuitPopup::Open() {
  if (isOpen) return;
  CustomPopup::Open();
  if (!tower) return;
  const int jackpot = tower->NextJackpot();
  jackpot < 0 ? stayText->Show("ui_towerOfFortune_quitInfo_lose2", tower->RemainingFloors())
              : stayText->Show("ui_towerOfFortune_quitInfo_lose", jackpot);
  jackpotFloor->SetText(std::to_string(tower->CurrentFloor() + jackpot));
  topFloor->SetText(std::to_string(tower->CurrentFloor() + tower->RemainingFloors()));
  prize->Initialize(tower->FinalPrize());
  TrackingEventData::SendFeatureImpressionEvent("tower_of_fortune_quit_popup", "tower_of_fortune_quit_button");
}

void TowerOfFortuneQuitPopup::Quit() {
  Close();
  if (!tower || !tower->IsJoined()) return;
  tower->OnEventSend("collect");
  const ItemList items = tower->OnCollectAndQuit();
  if (!items.IsEmpty()) Popups::Get<RewardsPopup>("popups/rewards")->Open(items);
}
