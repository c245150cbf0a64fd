#pragma once
#include "menu/races/EventBoardPopup.h"

// The board of a race: each place in the upper half has a chest, which tells what it wins.
class TournamentLeaderboardPopup final : public EventBoardPopup {
 public:
  RECORD_OF(TournamentLeaderboardPopup, EventBoardPopup)

 protected:
  void Fill(const Leaderboard& leaderboard) override;
};
