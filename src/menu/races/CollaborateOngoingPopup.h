#pragma once
#include "menu/races/CollaborateRewardRoad.h"
#include "menu/races/EventBoardPopup.h"

// The board of a shared goal: the store that everybody fills, the chests that open meanwhile, who has brought how much.
class CollaborateOngoingPopup final : public EventBoardPopup {
 public:
  engine::Ref<CollaborateRewardRoad> collaborateRewardRoad;
  RECORD_OF(CollaborateOngoingPopup, EventBoardPopup, collaborateRewardRoad)

 protected:
  void Fill(const Leaderboard& leaderboard) override;

 private:
  bool OnMilestoneCollect(int index);
};
