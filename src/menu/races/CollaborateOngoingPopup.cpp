#include "menu/races/CollaborateOngoingPopup.h"

#include "base/sounds/SfxManager.h"
#include "menu/events/RewardPanel.h"
#include "menu/races/CollaborateEventHandler.h"
#include "menu/races/GoalStore.h"
#include "menu/rewards/RewardsPopup.h"
#include "ui/Popups.h"

COMPONENT(CollaborateOngoingPopup);

namespace {

constexpr float kBurst = 0.35f;  // seconds until a chest is open

}  // namespace

void CollaborateOngoingPopup::Fill(const Leaderboard& leaderboard) {
  const CollaborateEventHandler& goal = *event->AsGoal();
  const auto& milestones = goal.Config().milestones;
  const int64_t total = leaderboard.Total();
  Need<EventLook>()->look->Need<GoalStore>()->Show(total,
                                                   CollaborateRewardRoad::GetOverallProgress(milestones.Last(), total));
  collaborateRewardRoad->Initialize(milestones, goal.CollectedMilestones(), total,
                                    [this](int index) { return OnMilestoneCollect(index); });
  if (!RewardPanel::GetItemsToShow(goal.GetPrize(leaderboard)).IsEmpty())
    SfxManager::Play2D(SoundEvent::ui_meta_goal_milestone);
}

bool CollaborateOngoingPopup::OnMilestoneCollect(int index) {
  const ItemList items = isOpen ? event->AsGoal()->CollectMilestone(index) : nullptr;
  if (!items) return false;
  Tell("reward_" + std::to_string(index), leaderboard, event->End());
  if (!items.IsEmpty()) Popups::Get<RewardsPopup>("popups/rewards")->OpenAfter(kBurst, items);
  return true;
}
