#include "menu/races/EventEndPopup.h"

#include <utility>

#include "menu/events/RewardPanel.h"
#include "menu/rewards/RewardsPopup.h"
#include "menu/shell/NavMenuController.h"
#include "ui/Popups.h"

void EventEndPopup::Open() {
  if (isOpen || (event && !event->IsJoined())) return;
  EventPopup::Open();
  if (!event) return;
  leaderboard = event->GetLeaderboard();
  const ItemList items = RewardPanel::GetItemsToShow(event->GetPrize(leaderboard));
  const bool hasWon = !items.IsEmpty();
  rewardPanelGo->SetActive(hasWon);
  consolationPanelGo->SetActive(!hasWon);
  uiRewards->Show(items);
  confirm->text->SetKey(hasWon ? "ui_claim" : "ui_continue");
  Show(leaderboard, hasWon);
  TellImpression("end_popup", "force");
}

void EventEndPopup::ClaimButton() {
  if (!isOpen) return;
  Close();
  NavMenuController::AwaitThumb();
  if (!event) return;
  Tell("end", leaderboard, {});
  claimed = event->Claim();
}

void EventEndPopup::OnClosed() {
  event = nullptr;
  const ItemList given = std::exchange(claimed, nullptr);
  if (given && !given.IsEmpty()) Popups::Get<RewardsPopup>("popups/rewards")->Open(given);
}
