#include "base/texts/LanguageManager.h"
#include "base/time/ServerTimeController.h"
#include "menu/races/CollaborateEventHandler.h"
#include "menu/races/TournamentEventHandler.h"
#include "menu/shell/PushNotifManager.h"

// What the device says of races and shared goals while the player is away.
namespace {

constexpr float kSoon = 3600;  // seconds before the end

// The one in which the player can still collect.
template <class Handler>
std::shared_ptr<Handler> Running() {
  for (const auto& each : *ActiveEvents::events) {
    const auto event = std::dynamic_pointer_cast<Handler>(each.lock());
    if (event && event->IsJoined() && !event->IsFinished()) return event;
  }
  return nullptr;
}

template <class Handler>
float UntilEnd() {
  const auto event = Running<Handler>();
  const engine::DateTime now = ServerTimeController::Now();
  return event ? static_cast<float>((event->End() - now).TotalSeconds()) : 0;
}

template <class Handler>
bool IsRunning() {
  return UntilEnd<Handler>() > 0;
}

template <class Handler>
bool IsLong() {
  return UntilEnd<Handler>() > kSoon;
}
template <class Handler>
float UntilSoon() {
  return UntilEnd<Handler>() - kSoon;
}
template <class Handler>
std::string Things() {
  return LanguageManager::GetString(Running<Handler>()->Config().ThingsKey());
}

using Race = TournamentEventHandler;
using Goal = CollaborateEventHandler;

PUSH_NOTIF(RaceSoon, .title = "notice_race_soon_title", .text = "notice_race_soon", .isDue = &IsLong<Race>,
           .after = &UntilSoon<Race>, .about = &Things<Race>);
PUSH_NOTIF(RaceOver, .title = "notice_race_over_title", .text = "notice_race_over", .isDue = &IsRunning<Race>,
           .after = &UntilEnd<Race>);
PUSH_NOTIF(GoalSoon, .title = "notice_goal_soon_title", .text = "notice_goal_soon", .isDue = &IsLong<Goal>,
           .after = &UntilSoon<Goal>, .about = &Things<Goal>);
PUSH_NOTIF(GoalOver, .title = "notice_goal_over_title", .text = "notice_race_over", .isDue = &IsRunning<Goal>,
           .after = &UntilEnd<Goal>);

}  // namespace
