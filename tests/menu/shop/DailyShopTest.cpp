#include "Finger.h"
#include "base/time/ServerTimeController.h"
#include "engine/content/Template.h"
#include "engine/device/Device.h"
#include "menu/rewards/FeatureUnlockPopup.h"
#include "menu/shell/Features.h"
#include "menu/shell/MenuWallet.h"
#include "menu/shell/NavMenuController.h"
#include "menu/shop/DailyOffersData.h"
#include "menu/shop/RoulettePopup.h"
#include "menu/shop/StorePanel.h"
#include "player/economy/CurrencyData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "run/RunGame.h"
#include "ui/NewsBadge.h"
#include "ui/Popups.h"
#include "ui/buying/Ware.h"

using engine::SceneObject;

namespace {

// What is new in the shop each day: offers and the roulette, as a thumb finds them.
class DailyShopTest : public RunGame {
 protected:
  DailyShopTest() {
    auto& features = Saved<FeatureUnlockData>();
    features.newFeaturePopupShopComplete = features.newFeaturePopupInventoryComplete =
        features.newFeaturePopupHeroComplete = features.newFeaturePopupDailyOffersComplete =
            features.newFeaturePopupUpgradesComplete = features.newFeaturePopupIdleEarningsComplete =
                features.newFeaturePopupDailyQuestsComplete = features.newFeaturePopupDailyModeComplete =
                    features.newFeaturePopupNewbieComplete = features.newFeaturePopupAchievementsComplete =
                        features.newFeaturePopupRouletteComplete = true;
    orvell::OrvellFramework::Settings().skipTutorial = true;
    orvell::OrvellFramework::Settings().dailyLoginEnabled = false;  // its popup would open
    Saved<StageProgressData>().lastUnlockedStage = 3;
    Saved<TrackingEventData>().stageAttempts = {60};
    GoTo(0, 12);
    Go(SceneEnum::UI);
    StepSeconds(1);
    OpenShop();
  }
  static void GoTo(int day, int hour) {
    const auto date = engine::DateTime::Of(2027, 3, 1, hour, 0, 0, engine::DateKind::Local).AddDays(day);
    ServerTimeController::SetServerTime(date.ToUtc());
  }
  static void OpenShop() {
    (*NavMenuController::instance)->ChangePanel(0);
    StepSeconds(1.5);
  }
  static StorePanel& Shop() { return **StorePanel::instance; }
  static void Show(StoreSection section) {
    Shop().GoToCategory(section);
    StepSeconds(0.5);
  }
  static SceneObject& Part(const char* name) { return *Shop().Object().FindDescendant(name); }
  static Ware& CardOf(const DailyOfferPtr& offer) {
    const int place = Offers().IndexOf(offer);
    return *Part("dailyCategory").FindDescendant("block")->Child(place)->Get<Ware>();
  }
  static engine::List<DailyOfferPtr>& Offers() { return Saved<DailyOffersData>().offers; }
  static DailyOfferPtr OfferFor(ConvertablePriceType price) {
    const auto found = std::ranges::find(Offers(), price, [](const DailyOfferPtr& each) { return each->priceType; });
    return *found;
  }
  static CurrencyData& Wallet() { return Saved<CurrencyData>(); }
  static RoulettePopup* Spin() {
    CustomPopup* popup = Popups::Opened("popups/roulette");
    return popup ? popup->Get<RoulettePopup>() : nullptr;
  }
  static void TapOnScreen(double pace) {
    Tap({540, 700});
    StepSeconds(pace);
  }
};

TEST_F(DailyShopTest, TheGiftIsTakenWithATapAndThenAllIsQuiet) {
  Show(StoreSection::DailyOffers);
  EXPECT_EQ(Shop().GetNews(), StoreNews::Free);
  const float gems = Wallet().gem;
  for (int tap = 0; tap < 5; tap++) Finger::Tap(*CardOf(Offers()[0]).freeGo), StepSeconds(0.1);
  EXPECT_EQ(Wallet().gem, gems + static_cast<float>(Offers()[0]->value));
  StepSeconds(3);
  EXPECT_TRUE(CardOf(Offers()[0]).claimed->IsActive());
}

TEST_F(DailyShopTest, ABargainIsAskedForAndBoughtOnce) {
  const DailyOfferPtr offer = OfferFor(ConvertablePriceType::Gold);
  Wallet().gold = static_cast<float>(offer->GetPrice());
  Show(StoreSection::DailyOffers);
  Finger::Tap(*CardOf(offer).buyButton->Need<CustomButton>());
  StepSeconds(1);
  ASSERT_TRUE(Popups::Opened("popups/daily-offer"));
  GoTo(1, 12);  // a new day begins while he thinks about it
  StepSeconds(3);
  Finger::Tap("button");
  StepSeconds(1);
  EXPECT_EQ(Wallet().gold, 0);
  EXPECT_TRUE(offer->IsCollected());
  StepSeconds(3);
  EXPECT_NE(Offers().IndexOf(offer), 0);
  EXPECT_FALSE(Offers().Contains(offer)) << "then the new ones come";
}

TEST_F(DailyShopTest, WhoLacksGoldIsLedToIt) {
  const DailyOfferPtr offer = OfferFor(ConvertablePriceType::Gold);
  Wallet().gold = static_cast<float>(offer->GetPrice() - 1);
  Show(StoreSection::DailyOffers);
  Finger::Tap(*CardOf(offer).buyButton->Need<CustomButton>());
  StepSeconds(1);
  EXPECT_FALSE(Popups::Opened("popups/daily-offer"));
  EXPECT_GT(Shop().scrollRectTransform->AnchoredPosition().y, 500);
  EXPECT_FALSE(offer->IsCollected());
}

// He sees the strip fly; a tap ends it, another one brings him back, with the prize in his wallet.
TEST_F(DailyShopTest, ASpinEndsWithATap) {
  Show(StoreSection::Roulette);
  Finger::Tap("defaultButton");
  StepSeconds(1);
  ASSERT_TRUE(Spin());
  const ItemList won = Saved<RouletteData>().LastSpin().won;
  EXPECT_TRUE(won[0]->isCollected) << "it is his from the beginning";
  EXPECT_EQ(Spin()->Held()[0], won[0]) << "and the wallet tells nothing";
  EXPECT_FALSE(Spin()->card->won->Object().IsActive());
  TapOnScreen(1);
  ASSERT_TRUE(Spin());
  EXPECT_EQ(Spin()->card->won->Shown(), won[0]);
  TapOnScreen(1);
  EXPECT_FALSE(Spin());
}

TEST_F(DailyShopTest, OpenedFiftyTimesItIsTheSame) {
  const std::function<int(const SceneObject&)> count = [&](const SceneObject& tree) {
    int all = 1;
    for (int i = 0; i < tree.ChildCount(); i++) all += count(*tree.Child(i));
    return all;
  };
  const SceneObject& menu = (*NavMenuController::instance)->Object();
  const auto visit = [](double seconds) {
    (*NavMenuController::instance)->ChangePanel(NavMenu::kHomePanel);
    StepSeconds(seconds);
    (*NavMenuController::instance)->ChangePanel(0);
    StepSeconds(seconds);
  };
  visit(1.5);
  const int things = count(menu);
  for (int i = 0; i < 50; i++) visit(i % 3 == 0 ? 1 : 0.2);  // also before it has arrived
  visit(1.5);
  EXPECT_EQ(count(menu), things);
  Show(StoreSection::DailyOffers);
  EXPECT_TRUE(Finger::Find("buyButton"));
}

// He hears each prize tick past the pointer, slower and slower, and sees it stand before any word says what he has won.
TEST_F(DailyShopTest, TheStripStandsByItselfAtThePrize) {
  constexpr double kFrame = 0.02;
  LetSound();
  Show(StoreSection::Roulette);
  Finger::Tap("defaultButton");
  StepSeconds(0.5);
  const RouletteItem& card = *Spin()->card;
  std::vector<double> ticks;  // when he hears a prize pass
  double seconds = 0.5;
  for (int before = 0; !card.won->Object().IsActive() && seconds < 12; seconds += kFrame) {
    EXPECT_FALSE(card.wonText->Object().IsActive());
    Step(1, kFrame);
    const int heard = TimesHeard("ui_meta_roulette_tick");
    if (std::exchange(before, heard) != heard) ticks.push_back(seconds);
  }
  EXPECT_NEAR(seconds, 8.4, 0.5);
  ASSERT_GT(ticks.size(), 25u);
  for (size_t i = ticks.size() - 5; i < ticks.size(); i++) {
    EXPECT_GT(ticks[i] - ticks[i - 1], ticks[i - 1] - ticks[i - 2]);
    RecordProperty("tick " + std::to_string(i), fmt::format("{:.2f} s", ticks[i]));
  }
  EXPECT_EQ(card.won->Shown(), Saved<RouletteData>().LastSpin().won[0]);
}

// His first gift waits behind a tab that he hasn't known before. At home a chest calls, too.
TEST_F(DailyShopTest, TheTabOfNewOffersCallsFirst) {
  (*NavMenuController::instance)->ChangePanel(NavMenu::kHomePanel);
  StepSeconds(1.5);
  SceneObject& home = *(*NavMenuController::instance)->panelParent->Object().Child(NavMenu::kHomePanel);
  auto* chest = engine::Assets::Load<engine::Template>("kit/badge")->Make<NewsBadge>(&home);
  chest->turn = 10;
  const auto leads = [] {
    StepSeconds(1.1);
    const SceneObject& tab = (*NavMenuController::instance)->tabs->tabs[0]->Object();
    return tab.FindDescendant("notifGo")->FindDescendant("count")->IsActiveInTree();
  };
  EXPECT_FALSE(leads());
  *StorePanel::justUnlocked = StoreSection::DailyOffers;
  EXPECT_TRUE(leads());
  EXPECT_FALSE(chest->count->IsActive());
  OpenShop();
  (*NavMenuController::instance)->ChangePanel(NavMenu::kHomePanel);
  EXPECT_FALSE(leads()) << "he has been there";
}

TEST_F(DailyShopTest, TheRouletteIsPresentedAndTheShopOpensAtIt) {
  auto& features = Saved<FeatureUnlockData>();
  features.newFeaturePopupRouletteComplete = false;
  StepSeconds(1.5);
  EXPECT_FALSE(Part("rouletteCategory").IsActive());
  (*NavMenuController::instance)->ChangePanel(NavMenu::kHomePanel);
  StepSeconds(1.5);
  Go(SceneEnum::UI);
  StepSeconds(3);
  CustomPopup* news = Popups::Opened("popups/new-feature");
  ASSERT_TRUE(news);
  EXPECT_EQ(news->Get<FeatureUnlockPopup>()->featureNameTmp->Shown(), "Lucky roulette");
  news->Close();
  StepSeconds(4);
  EXPECT_TRUE(features.newFeaturePopupRouletteComplete);
  OpenShop();
  Finger::Tap("defaultButton");  // in sight
  StepSeconds(1);
  EXPECT_TRUE(Spin());
}

// Eight taps a second, or two, for a minute: the golden spin would cost 60 gems.
TEST_F(DailyShopTest, AThumbOnAFreeSpinPaysNoGems) {
  Wallet().gem = 500;
  for (const double pace : {0.125, 0.5}) {
    Saved<AdData>().GetRewardedAdData(RewardedType::RouletteRewarded).currentAttempts = 0;
    Saved<AdData>().GetRewardedAdData(RewardedType::RouletteFree).GainMaxAttempts();
    Saved<RouletteData>().OnEveryLoad();
    Shop().Activate();
    Show(StoreSection::Roulette);
    StepSeconds(3);  // another kind of spin waits until the thumb has paused
    const engine::Vec2 place(Part("defaultButton").Position());
    for (double left = 60; left > 0; left -= pace) {
      Tap(place);
      StepSeconds(pace - 0.04);
    }
    EXPECT_GE(Wallet().gem, 500);
    EXPECT_EQ(Saved<RouletteData>().NextType(), RouletteType::Golden);
  }
}

// Both come down and are lifted in one frame. What they meant was free.
TEST_F(DailyShopTest, TwoFingersOnWhatIsFreePayNoGems) {
  Wallet().gem = 500;
  Saved<AdData>().GetRewardedAdData(RewardedType::RouletteRewarded).currentAttempts = 0;
  for (const auto& [section, name] :
       {std::pair{StoreSection::Roulette, "defaultButton"}, {StoreSection::Gold, "goldCategory"}}) {
    Show(section);
    const SceneObject& part = Part(name);
    const auto& button =
        *(section == StoreSection::Gold ? part.FindDescendant("freeGo") : &part)->Get<engine::Button>();
    for (const int finger : {0, 1}) Finger::Tap(button, finger);
    StepSeconds(1);
    for (int tap = 0; tap < 2 && Spin(); tap++) TapOnScreen(1);
    EXPECT_GE(Wallet().gem, 500) << name;
  }
  EXPECT_EQ(Saved<AdData>().GetRewardedAdData(RewardedType::RouletteGem).currentAttempts, 3);
}

TEST_F(DailyShopTest, WithoutANetworkWhatIsFreeWorks) {
  engine::Device::SetReachability(engine::Reachability::None);
  const float gems = Wallet().gem;
  Show(StoreSection::DailyOffers);
  Finger::Tap(*CardOf(Offers()[0]).freeGo);
  StepSeconds(3);
  EXPECT_EQ(Wallet().gem, gems + static_cast<float>(Offers()[0]->value));
  Show(StoreSection::Roulette);
  Finger::Tap("defaultButton");
  StepSeconds(1);
  EXPECT_TRUE(Spin());
}

TEST_F(DailyShopTest, ANewDayCallsFromTheTab) {
  Offers()[0]->Collect();
  Saved<AdData>().GetRewardedAdData(RewardedType::RouletteFree).TryFree(false);
  Saved<RouletteData>().OnClaim(RouletteType::Free);
  Saved<CurrencyData>().TrySpendKeys(ContextCategory::Null, kSilverKey);  // he may have won one, which calls, too
  Saved<AdData>().GetRewardedAdData(RewardedType::GoldFree).TryFree(false);
  EXPECT_NE(Shop().GetNews(), StoreNews::Free);
  (*NavMenuController::instance)->ChangePanel(NavMenu::kHomePanel);
  StepSeconds(2);
  GoTo(1, 7);
  EXPECT_EQ(Shop().GetNews(), StoreNews::Free) << "though he hasn't looked yet";
  OpenShop();
  EXPECT_FALSE(CardOf(Offers()[0]).claimed->IsActive());
  EXPECT_EQ(Saved<RouletteData>().NextType(), RouletteType::Free);
}

}  // namespace
