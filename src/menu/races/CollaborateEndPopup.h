#pragma once
#include "engine/ui/Timelines.h"
#include "menu/races/EventEndPopup.h"

// The end of a shared goal: whether the store is full, and the chests that the player hasn't opened yet.
class CollaborateEndPopup final : public EventEndPopup {
 public:
  engine::Ref<engine::Text> infoText;
  engine::Ref<engine::Text> headline;
  engine::Ref<engine::Timelines> outcome;  // "done" and "over"
  RECORD_OF(CollaborateEndPopup, EventEndPopup, infoText, headline, outcome)

 protected:
  void Show(const Leaderboard& board, bool hasWon) override;
};
