#include "engine/App.h"
#include "menu/inbox/MailGame.h"
#include "menu/inbox/MessagePopup.h"
#include "menu/shell/NavMenuController.h"
#include "menu/shop/EnergyPopup.h"
#include "menu/shop/StorePanel.h"
#include "partners/brennet/Ads.h"
#include "partners/brennet/Application.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/items/GearsData.h"
#include "player/progress/AdData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "run/screens/OfferedSkills.h"
#include "run/screens/ReviveUI.h"
#include "ui/AdvertScreen.h"
#include "ui/Popups.h"

using namespace engine;
using brennet::Ads, brennet::Application;

namespace {

// Adverts that are asked for and left by touches, on the real screens. Whatever becomes of one, the next one pays.
class NoDeadScreenTest : public MailGame {
 protected:
  static Vec2 PlaceOf(const SceneObject& what) { return Vec2(what.Position()); }
  static AdvertPopup& Advert() { return *AdvertScreen::Get().page; }
  static void Leave(const char* button) {
    if (!Advert().isOpen) return;
    Tap(PlaceOf(*Advert().Object().FindDescendant(button)));
    StepSeconds(0.5);
  }

  // A way in which an offer can go.
  struct Course {
    const char* name;
    const char* operation;
    Application::Answer answer;
    void (*see)();
    bool pays;
  };
  static void SeeAll() {
    StepSeconds(3.5, 0.05);
    EXPECT_FALSE(Advert().isOpen && Advert().leave->Object().IsActive()) << "he could lose what he has earned";
    Leave("take");
  }
  static void CloseSoon() {
    StepSeconds(1.5, 0.05);
    Leave("leave");
  }
  static void WaitInVain() { StepSeconds(4, 0.05); }
  static void Minimise() {
    StepSeconds(1, 0.05);
    App::OnPause().Raise("test", true);
    Application::Suspend();
    Application::Activate();
    App::OnPause().Raise("test", false);
    SeeAll();
  }
  static void GoAway() {
    StepSeconds(0.5);
    Go(SceneEnum::UI);
    SeeAll();
  }
  static constexpr Course kCourses[] = {{"earned", Ads::kShow, {}, &SeeAll, true},
                                        {"closed", Ads::kShow, {}, &CloseSoon, false},
                                        {"refused", Ads::kShow, {.error = 0}, &WaitInVain, false},
                                        {"never shown", Ads::kShow, {.isLost = true}, &WaitInVain, false},
                                        {"answer lost", Ads::kReward, {.isLost = true}, &SeeAll, false},
                                        {"minimised", Ads::kShow, {}, &Minimise, true},
                                        {"scene gone", Ads::kShow, {}, &GoAway, false}};

  // Screens with an offer: `open` brings its button.
  template <class Open, class IsPaid>
  void TryAll(Open open, SceneObject& (*button)(), IsPaid isPaid) {
    for (const Course& each : kCourses) {
      SCOPED_TRACE(each.name);
      BeginAnew();
      open();
      const auto ask = [button] { Tap(PlaceOf(button())); };
      Application::AnswerNext(each.operation, each.answer);
      ask();
      each.see();
      const bool isGone = each.see == &GoAway;
      if (!isGone) EXPECT_EQ(isPaid(), each.pays);
      if (each.pays) continue;
      if (isGone) open();
      ask();
      SeeAll();
      EXPECT_TRUE(isPaid());
    }
  }
};

TEST_F(NoDeadScreenTest, AButtonShowsWhetherThereIsOne) {
  orvell::OrvellFramework::SetReady(true);
  Play();
  hero().ReplaceHealth(0);
  StepSeconds(4, 0.05);
  const ReviveUI& offer = *Popups::Get<ReviveUI>("popups/revive");
  const auto showsOne = [&offer] {
    EXPECT_NE(offer.adButton->adIconGo->IsActive(), offer.adButton->adLoadingGo->IsActive());
    return offer.adButton->adIconGo->IsActive();
  };
  EXPECT_TRUE(showsOne());
  Application::AnswerNext(Ads::kShow, {.error = 0});
  Application::AnswerNext("Ads.Load", {.after = 5});
  Tap(PlaceOf(offer.adButton->Object()));
  StepSeconds(1);
  EXPECT_FALSE(showsOne());
  const std::string count = offer.countText->Shown();
  Tap(PlaceOf(offer.adButton->Object()));  // a toast tells that there is no advert
  StepSeconds(2);
  EXPECT_NE(offer.countText->Shown(), count);
  StepSeconds(3);
  EXPECT_TRUE(showsOne());
}

// After the cards of a new level, say, when the player steers already.
TEST_F(NoDeadScreenTest, OneThatComesByItselfHoldsTheRun) {
  Play();
  orvell::OrvellFramework::ForceToShowInterstitial();
  StepSeconds(0.5);
  EXPECT_TRUE(run().GetPaused() && Advert().isOpen);
  Leave("leave");  // the button isn't there yet
  EXPECT_TRUE(Advert().isOpen);
  StepSeconds(0.5);
  Leave("leave");
  EXPECT_TRUE(run().pausedUntilTouch && !Advert().isOpen);
  Tap({540, 1500});
  EXPECT_FALSE(run().GetPaused());
}

// An interstitial on the way from a run to the menu.
TEST_F(NoDeadScreenTest, OneThatComesByItselfOutlivesItsScene) {
  Play();
  bool isOver = false;
  orvell::OrvellFramework::ForceToShowInterstitial([&isOver](bool isSeen) { isOver = isSeen; });
  Step(3);
  Go(SceneEnum::UI);
  StepSeconds(1);
  EXPECT_TRUE(Advert().isOpen && !isOver);
  EXPECT_EQ(*CustomPopup::count, 1);  // only the advert: home's own popups wait
  Leave("leave");
  EXPECT_TRUE(isOver);
}

TEST_F(NoDeadScreenTest, AtARevive) {
  const auto fall = [this] {
    Play();
    hero().ReplaceHealth(0);
    StepSeconds(4, 0.05);
  };
  const auto button = []() -> SceneObject& { return Popups::Get<ReviveUI>("popups/revive")->adButton->Object(); };
  TryAll(fall, button, [this] { return !hero().isDead(); });
}

TEST_F(NoDeadScreenTest, AtOtherCards) {
  const auto learn = [this] {
    Saved<StageProgressData>().UnlockAllStages();
    Play();
    Step(2);
    hero().ReplaceXpAmount(hero().xpAmount().value + 100);
    StepSeconds(2.5);
  };
  const auto button = []() -> SceneObject& { return (*OfferedSkills::instance)->adButton->Object(); };
  const auto isPaid = [] {
    const auto& run = Saved<GameStateSaveData>();  // an advert whose scene had gone has brought a token
    EXPECT_EQ(run.rerollRewarded + run.rerollToken, (*OfferedSkills::instance)->rerolled ? 1 : 0);
    return (*OfferedSkills::instance)->rerolled;
  };
  TryAll(learn, button, isPaid);
}

TEST_F(NoDeadScreenTest, AtALetter) {
  const auto read = [] {
    GoHome();
    StepSeconds(1);
    auto properties = Find(kGift).MessageData->Properties;
    properties["rewarded"] = "1";
    Popups::Get<MessagePopup>("popups/mail")->Appear(&Inbox(), Find(kGift));
    StepSeconds(1);
  };
  const auto button = []() -> SceneObject& { return Popups::Get<MessagePopup>("popups/mail")->rewardButton->Object(); };
  TryAll(read, button, [] { return Saved<CurrencyData>().gold == 500; });
}

TEST_F(NoDeadScreenTest, WithoutEnergy) {
  const auto lookForSome = [] {
    auto& owned = Saved<SecondaryCurrencyData>();
    if (owned.IsEnergyCapped()) owned.energy = 2;
    GoHome();
    Popups::Open("popups/energy");
    StepSeconds(1);
  };
  const auto button = []() -> SceneObject& {
    return Popups::Get<EnergyPopup>("popups/energy")->remainingBuyEnergyAdButton->Object();
  };
  TryAll(lookForSome, button, [] { return Saved<SecondaryCurrencyData>().CanPlay(); });
}

TEST_F(NoDeadScreenTest, AtAChest) {
  const auto enter = [] {
    Saved<FeatureUnlockData>().newFeaturePopupShopComplete = true;
    orvell::OrvellFramework::Settings().skipTutorial = true;
    GoHome();
    (*NavMenuController::instance)->ChangePanel(0);
    StepSeconds(1.5);
    (*StorePanel::instance)->GoToCategory(StoreSection::Chests);  // it opens at what is free
    StepSeconds(1);
  };
  const auto button = []() -> SceneObject& { return (*StorePanel::instance)->silver->advert->Object(); };
  TryAll(enter, button, [] { return Saved<GearsData>().unequippedGears.Count() == 1; });
}

}  // namespace
