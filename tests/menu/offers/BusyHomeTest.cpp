/*
 * Puts everything that sells or gives at home side by side and checks that the pieces do not
 * disturb each other. Load imitates a start of the game: it stores a calendar, sets both clocks to
 * a fixed noon and loads the saved records. The tests then break one configuration, move the clock
 * or cut the network. They judge by the icons that Missing finds absent, by the popups that open
 * and by the start times of the events.
 */
#include <map>
#include <set>

#include "base/settings/OrvellFrameworkSettings.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/SceneObject.h"
#include "engine/data/ToJson.h"
#include "engine/device/Device.h"
#include "engine/ui/Canvas.h"
#include "menu/daily/DailyLoginManager.h"
#include "menu/quests/NewbieQuestData.h"
#include "menu/shell/HomeIcons.h"
#include "partners/brennet/EventRhythm.h"
#include "player/events/Fair.h"
#include "player/offers/BlackMarketData.h"
#include "player/offers/EndlessRewardData.h"
#include "player/offers/IapGiftData.h"
#include "player/offers/OffersData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/PiggyBankData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "ui/Popups.h"
#include "ui/buying/StoreGame.h"
#include "ui/items/RewardTile.h"

using orvell::OrvellFramework;
using enum HomeIconPlace;

namespace {

// Missing looks only for these. An icon that is not listed here can vanish without failing a test.
constexpr HomeIconPlace kAll[] = {PiggyBank, AdvertMeter, PurchaseGift, BlackMarket, SecondStepOffer, Offers};

// Somebody for whom all is open that sells or gives at home, on a day on which it is there.
class BusyHomeTest : public StoreGame {
 protected:
  // Progress is stored before Load, so the records are loaded for somebody far enough in the game.
  // The piggy bank and the two offers are marked as shown only after it, once their data has been
  // loaded.
  BusyHomeTest() {
    OrvellFramework::Settings().dailyLoginEnabled = false;
    Saved<FeatureUnlockData>().newFeaturePopupShopComplete = true;
    Saved<StageProgressData>().lastUnlockedStage = 10;
    Saved<TrackingEventData>().stageAttempts = {170};
    Load();
    Saved<PiggyBankData>().isShown = true;
    for (const char* group : {"Hoard", OfferData::kRewardMeter})
      Saved<OffersData>().GetOfferDataFromGroupId(group)->OnShown();
  }
  // The game begins. One of the calendar's events may have other settings.
  static void Load(const std::string& event = "", const char* config = "") {
    // A fixed moment, so that every run gets the same calendar.
    const engine::DateTime now = engine::DateTime::Of(2026, 12, 28, 12, 0, 0, engine::DateKind::Utc);
    orvell::CalendarData calendar = brennet::EventRhythm::CalendarAt(now);
    for (auto& each : calendar.events) {
      // The text goes in as a string value and is not parsed here. Even "{ broken" therefore
      // leaves the calendar around it readable, and only this one event suffers.
      if (each.templateId == event) each.config = engine::Json(std::string(config));
    }
    FairCalendar::KeepText(R"({"events":)" + engine::ToJson(calendar).ToText() + "}");
    OpenStore();
    Grant();
    // Calendar text and clocks are in place before Initialize and the records' load, which are to
    // find the events of this moment.
    ServerTimeController::SetClock(now);
    ServerTimeController::SetServerTime(now);
    CalendarEvent::Initialize();
    Load<OffersData, BlackMarketData, EndlessRewardData, EndlessRewardDataV2, IapGiftData, PiggyBankData>();
  }
  template <class... Records>
  static void Load() {
    (Saved<Records>().OnEveryLoad(), ...);
    // Follow comes when all the records given have been loaded, in the order in which they are
    // listed.
    Saved<BlackMarketData>().Follow();
    Saved<EndlessRewardDataV2>().Follow();
  }
  // Refreshes first, so that the answer fits the present data and not the last drawing. The home
  // scene must have been opened before, as HomeIcons has to exist.
  static std::set<HomeIconPlace> Missing() {
    (*HomeIcons::instance)->Refresh();
    std::set<HomeIconPlace> missing;
    for (const HomeIconPlace each : kAll) {
      if (!HomeIcons::ObjectOf(each)) missing.insert(each);
    }
    return missing;
  }
  static void CloseAll() {
    for (CustomPopup* each : Popups::Layer().Object().GetAllInChildren<CustomPopup>()) each->Close();
    StepSeconds(1);
  }
  // One line for each tile in sight, with name and amount. Two looks give the same text only if
  // goods, amounts and order are all the same.
  static std::string GoodsOf(const CustomPopup& popup) {
    std::string all;
    for (const RewardTile* tile : popup.Object().GetAllInChildren<RewardTile>()) {
      if (tile->Shown() && tile->Object().IsActiveInTree())
        all += tile->Shown()->GetName(true) + " " + tile->amountText->Shown() + "\n";
    }
    return all;
  }
};

TEST_F(BusyHomeTest, GoodsAreTheSameHoweverOftenHeLooks) {
  Play();
  std::map<std::string, std::set<std::string>> seen;
  for (int i = 0; i < 5; i++) {
    for (const char* path : {"popups/market", "popups/steps-mine", "popups/purchase-gift", "popups/offer-hoard"}) {
      Popups::Open(path);
      StepSeconds(0.5);
      // Equal looks fall together in the set, so five openings must leave a single entry.
      seen[path].insert(GoodsOf(*Popups::Get(path)));
      Popups::Get(path)->Close();
      StepSeconds(0.5);
    }
  }
  for (const auto& [path, goods] : seen) {
    EXPECT_EQ(goods.size(), 1u) << path << "\n" << *goods.begin() << "\n" << *goods.rbegin();
    // Without this, a popup that shows no goods at all would pass as the same five times.
    EXPECT_NE(*goods.begin(), "") << path;
  }
}

TEST_F(BusyHomeTest, OnlyWhatLacksItsConfigurationIsGone) {
  auto& settings = OrvellFramework::Settings();
  // A copy, while settings refers to the live ones. It is put back after each case, so that no
  // broken text reaches the next. The calendar needs no such care, as each Load builds it anew.
  const auto sound = settings;
  // Each row spoils one configuration and names the icons that must go with it. The first spoils
  // nothing and shows that a plain Load loses no icon. The text for offers feeds two icons, and
  // the season's offer takes none of the listed ones with it.
  const struct {
    const char* what;
    std::function<void(const char* text)> change;
    std::set<HomeIconPlace> gone;
  } cases[] = {
      {"nothing", [](const char*) { Load(); }, {}},
      {"offers", [&](const char* text) { settings.remoteOfferConfig = text, Load(); }, {AdvertMeter, Offers}},
      {"the piggy bank", [&](const char* text) { settings.piggyBankConfig = text, Load(); }, {PiggyBank}},
      {"the gift", [&](const char* text) { settings.iapGiftConfig = text, Load(); }, {PurchaseGift}},
      {"the market", [](const char* text) { Load(CalendarEvent::blackMarket, text); }, {BlackMarket}},
      {"step offers", [](const char* text) { Load(CalendarEvent::stepOfferv2, text); }, {SecondStepOffer}},
      {"the season's offer", [](const char* text) { Load(CalendarEvent::seasonalOffer, text); }, {}},
  };
  Go(SceneEnum::UI);
  StepSeconds(2);
  // A missing text and an unreadable one must have the same effect: two texts by seven rows make
  // 14 loads.
  for (const char* text : {"", "{ broken"}) {
    for (const auto& [what, change, gone] : cases) {
      change(text);
      EXPECT_EQ(Missing(), gone) << what << " '" << text << "'";
      settings = sound;
    }
  }
  Load();
  EXPECT_EQ(Missing(), std::set<HomeIconPlace>()) << "what is stored has stayed";
}

// A phone keeps the game open for weeks, longer than the calendar of its start reaches.
TEST_F(BusyHomeTest, NextEventsComeWithoutAStart) {
  const engine::DateTime first = Saved<BlackMarketData>()._startTime;
  for (int event = 0; event < 6; event++) {
    // The market returns every five days, so the six rounds begin on days 0, 5 and so on to 25.
    // Only the clock moves; Load is not called again.
    const engine::DateTime begin = first.AddDays(5 * event);
    ServerTimeController::SetClock(begin.AddDays(1));
    Go(SceneEnum::UI);
    StepSeconds(2);
    EXPECT_EQ(Saved<BlackMarketData>()._startTime, begin) << event;
    EXPECT_TRUE(Saved<BlackMarketData>().IsThere()) << event;
    // The two are either there or not, so unequal means that exactly one of them runs at a time.
    EXPECT_NE(Saved<EndlessRewardData>().IsThere(), Saved<EndlessRewardDataV2>().IsThere()) << event;
  }
}

// Whoever lies at home as they begin finds them there, with the daily gift.
TEST_F(BusyHomeTest, NextEventsComeToWhoStaysAtHome) {
  const engine::DateTime next = Saved<BlackMarketData>()._startTime.AddDays(5);
  // Ten seconds leave room for the four stepped here and the one in CloseAll, so the old event
  // must still be running at the first check.
  ServerTimeController::SetClock(next.AddSeconds(-10));
  Go(SceneEnum::UI);
  StepSeconds(4);
  CloseAll();
  EXPECT_LT(Saved<BlackMarketData>()._startTime, next);
  ServerTimeController::SetClock(next.AddSeconds(1));
  // No Go this time: the change has to reach somebody who has not left the home scene.
  StepSeconds(4);
  CloseAll();
  EXPECT_EQ(Saved<BlackMarketData>()._startTime, next);
}

// The daily gift opens with each day, and leaves what sells a homecoming of its own.
TEST_F(BusyHomeTest, OffersComeToAGameThatStaysOpen) {
  Saved<NewbieQuestData>().ClaimAllRewards();  // his first week is long over
  OrvellFramework::Settings().dailyLoginEnabled = OrvellFramework::Settings().skipTutorial = true;
  std::map<std::string, int> opened;
  PopupNotices::OnPopupOpen->Add({}, [&](const OpenPopUpData& popup) { opened[popup.GameObjectName]++; });
  const engine::DateTime first = ServerTimeController::Now();
  for (int homecoming = 0; homecoming < 32; homecoming++) {
    // Whole division gives two homecomings to each day, 32 over 16 days. The daily gift may take
    // the first, and the second is left for the offers.
    ServerTimeController::SetClock(first.AddDays(homecoming / 2));
    Go(SceneEnum::UI);
    StepSeconds(4);
    (*DailyLoginManager::instance)->TryToClaim();
    CloseAll();
  }
  // One less than the 16 days, so a single day may pass without the gift.
  EXPECT_GE(opened["daily"], 15);
  for (const char* each : {"enchanted", "offer-hoard", "reward-meter"}) EXPECT_GT(opened[each], 0) << each;
}

TEST_F(BusyHomeTest, StandsOffline) {
  engine::Device::SetReachability(engine::Reachability::None);
  ServerTimeController::ForgetServerTime();
  Go(SceneEnum::UI);
  StepSeconds(5);
  // Without a network or server time none of these may open by itself, yet every icon has to stay.
  for (const char* each : {"popups/market", "popups/steps-mine", "popups/piggybank", "popups/offer-winter"})
    EXPECT_FALSE(Popups::Opened(each)) << each;
  EXPECT_EQ(Missing(), std::set<HomeIconPlace>());
}

}  // namespace
