#include "menu/races/CollaborateRewardRoad.h"

#include <algorithm>
#include <utility>

#include "menu/events/RewardPanel.h"
#include "ui/Rows.h"

COMPONENT(CollaborateRewardRoad);

namespace {

float PartOf(int64_t total, int from, int to) {
  return static_cast<float>(total - from) / static_cast<float>(to - from);
}

}  // namespace

float CollaborateRewardRoad::GetMilestoneProgress(const Milestones& milestones, int64_t total, int index) {
  const int from = index == 0 ? 0 : milestones[index - 1].requiredCollectableAmount;
  return PartOf(total, from, milestones[index].requiredCollectableAmount);
}

float CollaborateRewardRoad::GetOverallProgress(const Milestone& finalMilestone, int64_t total) {
  return PartOf(total, 0, finalMilestone.requiredCollectableAmount);
}

void CollaborateRewardRoad::Initialize(const Milestones& milestones, const engine::List<int>& collectedMilestones,
                                       int64_t totalCollectableCollected, std::function<bool(int)> onMilestoneCollect) {
  const int count = milestones.Count();
  nodes->Object().SetLocalScale(engine::Vec3(std::min(static_cast<float>(most) / static_cast<float>(count), 1.0f)));
  Rows::Fill<RewardChestNode>(nodes, node, count, [&](RewardChestNode& each, int index) {
    const float progress = GetMilestoneProgress(milestones, totalCollectableCollected, index);
    each.Initialize({.fillAmount = progress,
                     .isSpecial = index == count - 1,
                     .isCollected = collectedMilestones.Contains(index),
                     .isCollectable = progress >= 1,
                     .requiredCollectableAmount = milestones[index].requiredCollectableAmount,
                     .items = RewardPanel::GetItemsToShow(milestones[index].reward)},
                    [onMilestoneCollect, index] { return onMilestoneCollect(index); });
  });
}
