#pragma once
#include "menu/races/EventPopup.h"
#include "ui/CustomButton.h"
#include "ui/items/RewardRow.h"

// The end of a race or a shared goal: how it went, and what the player has won. Claiming that ends it for him.
class EventEndPopup : public EventPopup {
 public:
  engine::Ref<engine::SceneObject> rewardPanelGo, consolationPanelGo;
  engine::Ref<RewardRow> uiRewards;
  engine::Ref<CustomButton> confirm;

  void Open() override;
  void ClaimButton();
  void OnClosed() override;
  RECORD_OF(EventEndPopup, EventPopup, rewardPanelGo, consolationPanelGo, uiRewards, confirm)
  ACTIONS_OF(EventEndPopup, EventPopup, ClaimButton)

 protected:
  virtual void Show(const Leaderboard& board, bool hasWon) = 0;

 private:
  Leaderboard leaderboard;
  ItemList claimed;  // what was given
};
