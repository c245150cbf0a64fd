#include "menu/races/TournamentLeaderboardPopup.h"

#include "menu/races/TournamentEventHandler.h"

COMPONENT(TournamentLeaderboardPopup);

void TournamentLeaderboardPopup::Fill(const Leaderboard& board) {
  Need<EventLook>()->LetPlayerRide(board.PlayerIndex());
  scrollContainer->ActivateRewardBox(dynamic_cast<const TournamentEventHandler&>(*event).Config().placementRewards);
}
