#pragma once
#include "base/time/ServerTimeController.h"
#include "partners/brennet/EventRhythm.h"
#include "player/events/Fair.h"
#include "player/offers/BlackMarketData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "ui/buying/StoreGame.h"

// A player for whom the black market is open. Its event has begun six hours ago.
class MarketGame : public StoreGame {
 protected:
  using Settings = RemoteBlackMarketData;
  static constexpr int kEvent = 20;

  MarketGame() {
    orvell::OrvellFramework::Settings().dailyLoginEnabled = false;
    Saved<FeatureUnlockData>().newFeaturePopupShopComplete = true;
    Saved<StageProgressData>().lastUnlockedStage = 5;
    Saved<TrackingEventData>().stageAttempts = {82};
    Saved<FeatureUnlockData>().SetDirty();
    Saved<StageProgressData>().SetDirty();
    Saved<TrackingEventData>().SetDirty();
    LoadEvent();
  }
  static BlackMarketData& Market() { return Saved<BlackMarketData>(); }
  static engine::DateTime Begin(int event = kEvent) {
    engine::DateTime begin = Rhythm()->BeginOf(event);
    begin.kind = engine::DateKind::Local;
    return begin.ToUtc();
  }
  // The game is started so many hours after that, with another configuration if need be.
  static void LoadEvent(double hours = 6, int event = kEvent, const std::function<void(Settings&)>& change = {}) {
    orvell::CalendarData::EventData occurrence = *Rhythm()->Occurrence("market", event);
    if (change) {
      auto settings = engine::FromJson<Settings>(occurrence.config);
      change(settings);
      occurrence.config = engine::ToJson(settings);
    }
    FairCalendar::Keep({occurrence});
    OpenStore();
    ServerTimeController::SetServerTime(Begin(event).AddHours(hours));
    CalendarEvent::Initialize();
    Market().OnEveryLoad();
    Market().Follow();
  }
  static void Later(double hours) {
    ServerTimeController::SetServerTime(ServerTimeController::Now().AddHours(hours));
    Market().Follow();
  }
  static ItemList Take(int deal) {
    return Market().Claim(Market().offers[deal]->seed, Market().offers[deal]->GetRewardData());
  }

 private:
  static std::shared_ptr<const brennet::EventRhythm> Rhythm() {
    return engine::Assets::Load<brennet::EventRhythm>("services/events/black-market");
  }
};
