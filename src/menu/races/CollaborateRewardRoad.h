#pragma once
#include <functional>

#include "menu/races/RaceConfig.h"
#include "menu/races/RewardChestNode.h"

// The road of a shared goal: one chest after another opens as everybody's total grows. races/road
class CollaborateRewardRoad final : public engine::Component {
 public:
  using Milestone = CollaborateConfigData::Milestone;
  using Milestones = engine::List<Milestone>;
  engine::Ref<engine::Rect> nodes;  // the row of chests
  engine::AssetRef node;            // a RewardChestNode
  int most = 5;                     // chests at their full size

  void Initialize(const Milestones& milestones, const engine::List<int>& collectedMilestones,
                  int64_t totalCollectableCollected, std::function<bool(int)> onMilestoneCollect);
  // How much of the way from the chest before it is done; from 1 on it is reached.
  static float GetMilestoneProgress(const Milestones& milestones, int64_t total, int index);
  static float GetOverallProgress(const Milestone& finalMilestone, int64_t total);
  RECORD(CollaborateRewardRoad, nodes, node, most)
};
