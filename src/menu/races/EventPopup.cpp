#include "menu/races/EventPopup.h"

#include <algorithm>

#include "base/time/ServerTimeController.h"
#include "engine/data/Numbers.h"
#include "menu/races/CollaborateEventHandler.h"
#include "menu/races/CollaborateRewardRoad.h"
#include "player/progress/TrackingEventData.h"

namespace {

int SecondsUntil(engine::DateTime end) {
  const engine::TimeSpan left = end - ServerTimeController::Now();
  return std::max(engine::ToInt(left.TotalSeconds()), 0);
}

}  // namespace

void EventPopup::Open() {
  if (isOpen) return;
  if (event) Need<EventLook>()->Wear(event->Config());
  CustomPopup::Open();
}

std::string EventPopup::Named(const std::string& what) const {
  return (event->AsGoal() ? "collaborate_" : "tournament_") + what;
}

void EventPopup::TellImpression(const std::string& popup, const std::string& source) const {
  TrackingEventData::SendFeatureImpressionEvent(Named(popup), source);
}

void EventPopup::Tell(const std::string& what, const Leaderboard& board, engine::DateTime until,
                      const std::string& untilKey) const {
  const int rank = board.PlayerIndex(), count = board.PlayerCount(), left = SecondsUntil(until);
  if (const CollaborateEventHandler* goal = event->AsGoal()) {
    const float progress = CollaborateRewardRoad::GetOverallProgress(goal->Config().milestones.Last(), board.Total());
    TrackingEventData::SendCollaborateEvent(Named(what), rank, count, left, progress, untilKey);
  } else {
    TrackingEventData::SendTournamentEvent(Named(what), rank, count, left, untilKey);
  }
}
