#pragma once
#include "base/time/ServerTimeController.h"
#include "partners/brennet/EventRhythm.h"
#include "player/events/Fair.h"
#include "player/offers/EndlessRewardData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "ui/buying/StoreGame.h"

// A player for whom a step offer is open: the first one. Its event has begun six hours ago.
class StepsGame : public StoreGame {
 protected:
  using Settings = RemoteEndlessRewardData;

  StepsGame() {
    orvell::OrvellFramework::Settings().dailyLoginEnabled = false;
    Saved<TrackingEventData>().stageAttempts = {98};
    LoadEvent();
  }
  static EndlessRewardData& Steps() { return Saved<EndlessRewardData>(); }
  // The game is started so many hours after an event has begun, with another configuration if need be.
  static void LoadEvent(double hours = 6, int event = 20, const std::function<void(Settings&)>& change = {},
                        const char* name = "step-offer-1") {
    const auto rhythm =
        engine::Assets::Load<brennet::EventRhythm>(std::string(brennet::EventRhythm::kFolder) + "/" + name);
    orvell::CalendarData::EventData occurrence = *rhythm->Occurrence(name, event);
    if (change) {
      auto settings = engine::FromJson<Settings>(occurrence.config);
      change(settings);
      occurrence.config = engine::ToJson(settings);
    }
    FairCalendar::Keep({occurrence});
    OpenStore();
    ServerTimeController::SetServerTime(engine::DateTime::FromUnixSeconds(occurrence.startDateSec).AddHours(hours));
    CalendarEvent::Initialize();
    for (const bool isV2 : {false, true}) {
      EndlessRewardData::Of(isV2).OnEveryLoad();
      EndlessRewardData::Of(isV2).Follow();
    }
  }
  static void Later(double hours) {
    ServerTimeController::SetServerTime(ServerTimeController::Now().AddHours(hours));
    Steps().Follow();
  }
  static std::string Told(const ItemList& items) { return engine::ToJson(items).ToText(); }
};
