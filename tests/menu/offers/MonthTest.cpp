#include <cstdio>
#include <map>

#include "base/time/ServerTimeController.h"
#include "engine/core/SceneObject.h"
#include "engine/data/ToJson.h"
#include "engine/ui/Canvas.h"
#include "menu/offers/OfferPopupManager.h"
#include "partners/brennet/EventRhythm.h"
#include "player/events/CalendarEvent.h"
#include "player/events/Fair.h"
#include "player/offers/BlackMarketData.h"
#include "player/offers/EndlessRewardData.h"
#include "player/offers/IapGiftData.h"
#include "player/offers/OfferTriggers.h"
#include "player/offers/OffersData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/PiggyBankData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "ui/NavMenu.h"
#include "ui/Popups.h"
#include "ui/UIScenePopupManager.h"
#include "ui/buying/StoreGame.h"

namespace {

// Somebody for whom everything opens that may, and who closes whatever comes. He can pay, and never does. What opened
// by itself is printed, day by day: build/develop/tests --gtest_filter='MonthTest.*'
class MonthTest : public StoreGame {
 protected:
  static constexpr int kRunsADay = 8;
  struct Seen {
    int day, runs;
    std::string popup;
    bool sells;
  };
  std::vector<Seen> seen;
  int runs = 0;

  // Three starts a day, and eight runs, after each of which he comes home.
  void PlayDay(int day) {
    constexpr double kStarts[] = {8, 13, 20};
    for (int i = 0; i < kRunsADay; i++) {
      const int start = i * 3 / kRunsADay;
      if (i == 0 || start != (i - 1) * 3 / kRunsADay) StartAt(day, kStarts[start]);
      PlayRun(i % 3 == 0);
      ComeHome();
    }
  }
  void StartAt(int day, double hour) {
    engine::DateTime now = engine::DateTime::Of(2026, 9, 28).AddDays(day).AddHours(hour);
    now.kind = engine::DateKind::Local;
    CloseAndStartAgain();
    PopupNotices::OnPopupOpen->Add({}, [this, day](const OpenPopUpData& opened) { Note(day, opened.GameObjectName); });
    FairCalendar::KeepText(R"({"events":)" + engine::ToJson(brennet::EventRhythm::CalendarAt(now.ToUtc())).ToText() +
                           "}");
    OpenStore();
    Grant();
    ServerTimeController::SetServerTime(now.ToUtc());
    CalendarEvent::Initialize();
    Reload<OffersData, BlackMarketData, EndlessRewardData, EndlessRewardDataV2, IapGiftData>();
    Saved<FeatureUnlockData>().newFeaturePopupShopComplete = true;
    ComeHome();
  }
  template <class... Records>
  static void Reload() {  // with the calendar of that day
    (Saved<Records>().OnEveryLoad(), ...);
  }
  void PlayRun(bool isWon) {
    OfferTriggers::Raise(OfferTriggerType::Attempt);
    Saved<TrackingEventData>().stageAttempts = {++runs};
    Saved<TrackingEventData>().SetDirty();
    Saved<PiggyBankData>().GainGems(isWon);
    OfferTriggers::RunEnded(isWon);
  }
  void Note(int day, const std::string& popup) {
    const auto all = Popups::Layer().Object().GetAllInChildren<CustomPopup>();
    const auto found = std::ranges::find(all, popup, [](const CustomPopup* each) { return each->Object().Name(); });
    seen.push_back({day, runs, popup, found != all.end() && (*found)->Get<Sells>()});
  }
  // A menu of nothing but popups.
  static void ComeHome() {
    engine::SceneObject* home = engine::SceneObject::Make("menu");
    home->Add<NavMenu>()->popupsShown = true;
    home->Add<UIScenePopupManager>();
    home->Add<OfferPopupManager>();
    for (int i = 0; i < 2; i++) {
      Step(12, 0.1);
      for (CustomPopup* each : Popups::Layer().Object().GetAllInChildren<CustomPopup>()) each->Close();
      Step(6, 0.1);
    }
    home->Destroy();
    Step();
  }
  void Print() const {
    if (testing::FLAGS_gtest_brief) return;
    for (const Seen& each : seen)
      std::printf("day %2d, after run %3d: %s\n", each.day + 1, each.runs, each.popup.c_str());
  }
  int CountSales(int from, int to) const {
    return static_cast<int>(
        std::ranges::count_if(seen, [&](const Seen& each) { return each.sells && each.day >= from && each.day < to; }));
  }
  void CheckBounds(int days) const {
    for (int day = 0; day < days; day++) {
      EXPECT_LE(CountSales(day, day + 1), 1) << "day " << day + 1;
      EXPECT_LE(CountSales(day, day + 7), 4) << "the week from day " << day + 1;
    }
  }
};

TEST_F(MonthTest, NobodyIsPestered) {
  constexpr int kDays = 30;
  Saved<StageProgressData>().UnlockAllStages();
  for (int day = 0; day < kDays; day++) PlayDay(day);
  Print();
  CheckBounds(kDays);
  const std::map<std::string, int> firstRuns{{"market", 82},     {"piggybank", 90},         {"steps-trail", 98},
                                             {"steps-mine", 98}, {"reward-meter", 106},     {"offer-hoard", 154},
                                             {"enchanted", 154}, {"offer-second-wind", 154}};
  std::map<std::string, int> times;
  for (const Seen& each : seen) {
    times[each.popup]++;
    const auto first = firstRuns.find(each.popup);
    if (first != firstRuns.end()) EXPECT_GE(each.runs, first->second) << each.popup << " comes before its time";
  }
  for (const char* once : {"market", "steps-trail", "steps-mine", "enchanted"}) EXPECT_EQ(times[once], 1) << once;
  EXPECT_GT(times["offer-hoard"], 0);
}

// He was away for three weeks, and starts the game ten times in an evening.
TEST_F(MonthTest, WhoComesBackIsGreetedOnce) {
  Saved<StageProgressData>().UnlockAllStages();
  runs = 200;
  for (int day = 0; day < 2; day++) PlayDay(day);
  seen.clear();
  for (int start = 0; start < 10; start++) StartAt(23, 18 + start * 0.2);
  Print();
  EXPECT_EQ(CountSales(23, 24), 1);
}

}  // namespace
