#include "menu/races/EventEndPopup.h"

#include <utility>

#include "engine/ui/Group.h"
#include "menu/events/RewardPanel.h"
#include "menu/rewards/RewardsPopup.h"
#include "menu/shell/NavMenuController.h"
#include "ui/Popups.h"
#include "ui/ThumbRests.h"

namespace {

// PLAY lies where the player claims, and a thumb that taps on would begin a run once the rewards are away.
void HoldThumbBack() {
  const NavMenuController* menu = *NavMenuController::instance;
  if (!menu) return;
  menu->panelParent->Need<engine::Group>()->RestUntil(
      [thumb = ThumbRests::AfterTaps()]() mutable { return thumb() && *CustomPopup::count == 0; });
}

}  // namespace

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
  HoldThumbBack();
  if (!event) return;
  Tell("end", leaderboard, {});
  _items = event->Claim();
}

void EventEndPopup::OnClosed() {
  event = nullptr;
  const ItemList given = std::exchange(_items, nullptr);
  if (given && !given.IsEmpty()) Popups::Get<RewardsPopup>("popups/rewards")->Open(given);
}
