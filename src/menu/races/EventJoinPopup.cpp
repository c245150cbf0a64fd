#include "menu/races/EventJoinPopup.h"

#include "menu/events/RewardPanel.h"
#include "menu/races/CollaborateEventHandler.h"
#include "menu/races/GoalStore.h"
#include "menu/races/PlayerSearchPopup.h"
#include "ui/Popups.h"

COMPONENT(EventJoinPopup);

namespace {

constexpr float kExample = 0.55f;  // how full a store looks before anybody has brought anything

}  // namespace

void EventJoinPopup::Open() {
  if (isOpen || (event && !event->CanJoin())) return;  // while it waited for its turn the time has passed
  EventPopup::Open();
  if (!event) return;
  const CollectableEventConfig& config = event->Config();
  closeButton->SetActive(!config.forceEnter);
  gift->SetActive(!RewardPanel::GetItemsToShow(config.joinReward).IsEmpty());
  timer->Initialize(event->JoinEnd(), [this] { Close(); });
  if (const auto* goal = event->AsGoal()) {
    Need<EventLook>()->look->Need<GoalStore>()->Show(goal->Config().milestones.Last().requiredCollectableAmount,
                                                     kExample);
  }
  TellImpression("join_popup", config.forceEnter ? "force" : Named("scene_icon"));
}

void EventJoinPopup::Confirm() {
  if (!isOpen || !event) return;
  Tell("start", {}, event->JoinEnd(), "liveops_remaining_time");
  Close();  // first: what opens on an open popup doesn't blur the screen
  auto* search = Popups::Get<PlayerSearchPopup>(playerSearch);
  search->event = event;
  search->Open();
}
