#include <regex>

#include "Golden.h"
#include "base/settings/OrvellLog.h"
#include "engine/App.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Services.h"
#include "engine/data/Files.h"
#include "engine/device/Device.h"
#include "partners/ads/AdManager.h"
#include "partners/ads/BrennetAdsSdkHandler.h"
#include "partners/ads/RewardedAdManager.h"
#include "partners/analytics/EventFile.h"
#include "partners/analytics/OrvellAnalytics.h"
#include "partners/brennet/Application.h"
#include "player/PlayerTest.h"
#include "player/progress/StageProgressData.h"

using namespace engine;
using brennet::Ads, brennet::Application;
using F = orvell::OrvellFramework;

namespace {

// Adverts without a screen: they count as seen in the next frames.
class AdvertsTest : public PlayerTest {
 protected:
  AdvertsTest() {
    PlayerStart::LetPartnersAnswer();
    AdManager::Install();
    StepSeconds(1);  // waits until adverts are loaded
  }
  static orvell::OrvellFrameworkSettings& Settings() { return F::Settings(); }
  // Whether an interstitial may be shown now; if so, it is shown and closed.
  static bool ComesByItself() {
    std::string end;
    F::ShowInterstitial("test", [&end](bool isSeen) { end += isSeen ? "seen" : "refused"; });
    StepSeconds(0.1);
    EXPECT_TRUE(end == "seen" || end == "refused") << end;
    return end == "seen";
  }
};

TEST_F(AdvertsTest, ThoseThatComeByThemselvesKeepTheirDistance) {
  EXPECT_FALSE(ComesByItself());  // a session's first 10 seconds
  StepSeconds(9, 0.05);
  EXPECT_TRUE(ComesByItself());
  StepSeconds(19, 0.05);
  EXPECT_FALSE(ComesByItself());
  StepSeconds(1, 0.05);
  F::ShowRewardedVideo("test");  // an advert that the player chose counts, too
  StepSeconds(1, 0.05);
  EXPECT_FALSE(ComesByItself());
  StepSeconds(19.2, 0.05);
  EXPECT_TRUE(ComesByItself());
  Settings().interstitialFrequency = 1;
  F::ShowRewardedVideo("test");
  StepSeconds(1.2, 0.05);
  EXPECT_FALSE(ComesByItself());  // too soon after an advert that the player chose
  F::OnGamePlayed(orvell::GameEvent()), F::OnGamePlayed(orvell::GameEvent());
  EXPECT_TRUE(ComesByItself());  // unless he has played since
  F::ShowRewardedVideo("test");
  StepSeconds(1.2, 0.05);
  EXPECT_FALSE(ComesByItself());  // the pause counts anew after each advert
  Settings().isAdsEnabled = false;
  StepSeconds(30, 0.05);
  EXPECT_FALSE(ComesByItself());
  bool isForced = false;
  F::ForceToShowInterstitial([&isForced](bool isSeen) { isForced = isSeen; });
  StepSeconds(0.1);
  EXPECT_TRUE(isForced);
}

TEST_F(AdvertsTest, TestersAreSparedWhatTheySkip) {
  *F::IsRewardedSkipped = *F::IsInterstitialSkipped = true;
  std::string ends;
  F::ShowRewardedVideo("test", [&ends](bool isSeen) { ends += isSeen ? "seen " : "refused "; });
  F::ShowInterstitial("test", [&ends](bool isSeen) { ends += isSeen ? "seen " : "refused "; });
  EXPECT_EQ(ends, "seen seen ") << "at once";
}

TEST_F(AdvertsTest, WhoHasChosenOneIsSparedTheFirstThatComesByItself) {
  StepSeconds(8, 0.05);
  F::ShowRewardedVideo("test");
  StepSeconds(3, 0.05);
  EXPECT_FALSE(ComesByItself());
  StepSeconds(3, 0.05);
  EXPECT_TRUE(ComesByItself());
}

// Even in a paused run. After each advert the next one is loaded.
TEST_F(AdvertsTest, EveryRequestEndsOnce) {
  const struct {
    const char* name;
    const char* operation;
    Application::Answer answer;
    float seconds;  // seconds until the advert ends
    bool rewarded, interstitial;
  } cases[] = {{"usual", Ads::kShow, {}, 0.1f, true, true},
               {"late", Ads::kShow, {.after = 2}, 2.1f, true, true},
               {"refused", Ads::kShow, {.error = 0}, 0, false, true},
               {"never shown", Ads::kShow, {.isLost = true}, 3.1f, false, true},
               {"too late", Ads::kShow, {.after = 5}, 3.1f, false, true},
               {"without its reward", Ads::kReward, {.error = 0}, 0.1f, false, true},
               {"reward lost", Ads::kReward, {.isLost = true}, 0.1f, false, true}};
  Time::SetScale(0);
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    std::string ends;
    Application::AnswerNext(each.operation, each.answer);
    F::ShowRewardedVideo("RewardVideo.Gold", [&ends](bool isEarned) { ends += isEarned ? "earned " : "nothing "; });
    EXPECT_FALSE(F::HasRewardedVideo());
    StepSeconds(each.seconds);
    EXPECT_EQ(ends, each.rewarded ? "earned " : "nothing ");
    StepSeconds(6);
    EXPECT_EQ(ends, each.rewarded ? "earned " : each.answer.after > 3 ? "nothing earned " : "nothing ");
    EXPECT_TRUE(F::HasRewardedVideo());
    if (each.operation == Ads::kReward) continue;
    ends.clear();
    Application::AnswerNext(each.operation, each.answer);
    F::ForceToShowInterstitial([&ends](bool isSeen) { ends += isSeen ? "seen " : "refused "; });
    StepSeconds(6);
    EXPECT_EQ(ends, each.interstitial ? "seen " : "refused ");  // an advert that fails still ends
    EXPECT_TRUE(F::HasInterstitial());
  }
}

TEST_F(AdvertsTest, ARewardIsOfTheAdvertUnderWayAndStaysEarned) {
  constexpr const char* kPlace = "RewardVideo.Late";
  const auto ads = std::make_shared<Ads>(std::make_shared<brennet::Session>(brennet::IdentitySessionParameters()));
  const auto advert = std::make_shared<orvell::RewardedVideoAd>(orvell::FullScreenAd::Names{kPlace});
  advert->SetAds(ads);
  ads->SetStateChangedHandler(
      [advert = advert.get()](const std::string& place, Ads::State state) { advert->OnStateChanged(place, state); });
  ads->AddPlacement(kPlace);
  StepSeconds(1);
  advert->OnRewardResult(kPlace,
                         Ads::RewardResult::RewardConfirmed);  // the result of an advert that was closed long ago
  std::string ends;
  const auto show = [&] {
    advert->Show(kPlace, {}, [&ends](bool isEarned) { ends += isEarned ? "earned " : "nothing "; });
  };
  show(), StepSeconds(1);
  EXPECT_EQ(ends, "nothing ");  // no reward was reported for this advert
  show();
  advert->OnRewardResult(kPlace, Ads::RewardResult::RewardCompleted);
  advert->OnRewardResult(kPlace,
                         Ads::RewardResult::RewardFailed);  // the confirmation fails: the reward counts all the same
  StepSeconds(1);
  EXPECT_EQ(ends, "nothing earned ");
}

TEST_F(AdvertsTest, WhoOffersThemHearsWhetherThereIsOne) {
  std::string heard;
  F::OnRewardedAvailabilityChanged->Add({}, [&heard](bool hasAd) { heard += hasAd ? "one " : "none "; });
  F::OnApplicationPaused->Add({}, [&heard](bool isPaused) { heard += isPaused ? "covered " : "seen again "; });
  F::ShowRewardedVideo("test");
  StepSeconds(1);
  EXPECT_EQ(heard, "none covered seen again one ");
}

TEST_F(AdvertsTest, ABannerComesAsSoonAsItCan) {
  orvell::BrennetAdsSdkHandler& adverts = orvell::BrennetAdsSdkHandler::Install();
  F::ShowBanner();  // has to wait: nobody is logged in yet
  adverts.Init(std::make_shared<brennet::Session>(brennet::IdentitySessionParameters()));
  StepSeconds(1);
  EXPECT_TRUE(*F::IsBannerLoaded && *F::BannerHeight == 90);
  F::HideBanner();
  F::ShowBanner();
  F::HideBanner();
  StepSeconds(1);
  EXPECT_FALSE(*F::IsBannerLoaded);
  EventFile::Begin();
  orvell::OrvellAnalytics::InstallBindings();
  F::ShowBanner();
  StepSeconds(1);
  EXPECT_TRUE(*F::IsBannerLoaded);
  const auto told = EventFile::Read();
  EXPECT_EQ(std::ranges::count_if(told, [](const auto& each) { return each.find("advert Show Banner") != each.npos; }),
            1);
}

// However soon the banner is hidden again, or asked for once more.
TEST_F(AdvertsTest, ABannerIsSeenJustWhenItIsWanted) {
  const auto isSeen = std::make_shared<bool>(false);  // shared, since the banner is hidden again as the program ends
  Ads::ShowBy({}, [isSeen](const std::function<void()>& tap) { *isSeen = tap != nullptr; });
  orvell::BrennetAdsSdkHandler::Install().Init(
      std::make_shared<brennet::Session>(brennet::IdentitySessionParameters()));
  RandomGenerator random(1);
  for (int i = 0; i < 40; i++) {
    bool isWanted = false;
    for (int change = random.Range(1, 5); change > 0; change--) {
      isWanted = random.Range(0, 2) == 0;
      if (isWanted) Application::AnswerNext(Ads::kShow, {.after = 0.05f});
      isWanted ? F::ShowBanner() : F::HideBanner();
      Step(random.Range(0, 4));
    }
    StepSeconds(1.5);
    EXPECT_EQ(*isSeen, isWanted) << i;
    EXPECT_EQ(*F::IsBannerLoaded, isWanted) << i;
  }
  F::ShowBanner();
  StepSeconds(1.5);
  EXPECT_TRUE(*isSeen);
  F::DestroyAds();  // as when the player has bought adverts off
  StepSeconds(1.5);
  EXPECT_FALSE(*isSeen);
}

TEST_F(AdvertsTest, ATapOnABannerIsToldOnceAndItCanBeHiddenAllTheSame) {
  const auto tap = std::make_shared<std::function<void()>>();
  Ads::ShowBy({}, [tap](const std::function<void()>& onTap) { *tap = onTap; });
  orvell::BrennetAdsSdkHandler::Install().Init(
      std::make_shared<brennet::Session>(brennet::IdentitySessionParameters()));
  EventFile::Begin();
  orvell::OrvellAnalytics::InstallBindings();
  F::ShowBanner();
  StepSeconds(1);
  ASSERT_TRUE(*tap);
  (*tap)();
  const auto told = EventFile::Read();
  EXPECT_EQ(
      std::ranges::count_if(told, [](const auto& each) { return each.find("advert Clicked Banner") != each.npos; }), 1);
  F::HideBanner();
  StepSeconds(1);
  EXPECT_FALSE(*tap);
  EXPECT_FALSE(*F::IsBannerLoaded);
}

TEST_F(AdvertsTest, TheProgramBeginsAnewInTheMiddleOfOne) {
  std::string ends;
  const auto end = [&ends](bool isEarned) { ends += isEarned ? "earned " : "nothing "; };
  Application::AnswerNext(Ads::kShow, {.after = 1});
  F::ShowRewardedVideo("test", end);
  Services::Find<orvell::BrennetAdsSdkHandler>()->Dispose();
  EXPECT_EQ(ends, "nothing ");
  PlayerStart::LetPartnersAnswer();
  StepSeconds(1);
  F::ShowRewardedVideo("test", end);
  StepSeconds(2);
  EXPECT_EQ(ends, "nothing earned ");
}

TEST_F(AdvertsTest, AGameWhoseAdvertsEndBelowOneGoesOn) {
  const Completion<bool> nobodyClosesIt;
  Ads::ShowBy([nobodyClosesIt](Ads::Format) -> Task<bool> { return nobodyClosesIt; }, {});
  bool isPaused = false;
  F::OnApplicationPaused->Add({}, [&isPaused](bool isCovered) { isPaused = isCovered; });
  F::ShowRewardedVideo("test");
  StepSeconds(0.5);
  EXPECT_TRUE(isPaused);
  Services::Find<orvell::BrennetAdsSdkHandler>()->Dispose();
  EXPECT_FALSE(isPaused);
}

struct Rating final : IRatingService {
  void ForceShow() override {}
  bool OnReadyToShowRating(bool isPlayerHappy) override {
    return asked += isPlayerHappy ? "happy " : "counted ", false;
  }
  std::string asked;
};

// When no advert comes the player may be asked for a rating; during an advert he is not.
TEST_F(AdvertsTest, WhoSeesNoneMayBeAskedForARating) {
  const auto rating = std::make_shared<Rating>();
  Services::Set<IRatingService>(rating);
  F::ShowInterstitial("test");  // too early for another advert
  EXPECT_EQ(std::exchange(rating->asked, ""), "happy ");
  StepSeconds(10, 0.05);
  Application::AnswerNext(Ads::kShow, {.after = 1});
  for (int i = 0; i < 2; i++) F::ShowInterstitial("test");
  EXPECT_EQ(std::exchange(rating->asked, ""), "counted ");
  StepSeconds(2);
  F::ShowInterstitial("test");  // an advert was just shown
  F::ShowInterstitial("test", nullptr, nullptr, false);
  EXPECT_EQ(rating->asked, "happy ");
}

TEST_F(AdvertsTest, TheMakersOtherGamesHavePlacesOfTheirOwn) {
  const std::string place = Settings().portfolioAdUnits[0].Value().value();
  std::string told;
  const auto show = [&told](const std::string& where) {
    F::ShowPortfolio(
        where, [&told](bool isSeen) { told += isSeen ? "seen " : "refused "; }, [&told] { told += "begun "; });
  };
  EXPECT_TRUE(F::HasPortfolio(place));
  EXPECT_FALSE(F::HasPortfolio("elsewhere"));
  show("elsewhere");
  EXPECT_EQ(std::exchange(told, ""), "refused ");
  show(place);
  EXPECT_FALSE(F::HasPortfolio(place));
  StepSeconds(1);
  EXPECT_EQ(told, "begun seen ");
  EXPECT_TRUE(F::HasPortfolio(place));
  EXPECT_EQ(F::GetSecondsSinceLastAd(), 1);
}

TEST_F(AdvertsTest, WhoBuysThemAwayLosesNoRequest) {
  std::string ends;
  Application::AnswerNext(Ads::kShow, {.after = 1});
  Application::AnswerNext(Ads::kShow, {.after = 1});
  F::ShowRewardedVideo("test", [&ends](bool isEarned) { ends += isEarned ? "earned " : "nothing "; });
  F::ForceToShowInterstitial([&ends](bool isSeen) { ends += isSeen ? "seen " : "refused "; });
  int offers = 0;
  for (auto* changed : {&F::OnRewardedAvailabilityChanged, &F::OnInterstitialAvailabilityChanged})
    (*changed)->Add({}, [&offers](bool) { offers++; });
  F::DestroyAds();
  EXPECT_EQ(ends, "refused nothing ");
  StepSeconds(5);
  EXPECT_EQ(offers, 0);  // no more adverts are offered
  EXPECT_EQ(ends, "refused nothing ");
}

// ---- The game's own part

TEST_F(AdvertsTest, ARewardIsBookedOnceAndInALaterFrame) {
  auto* adverts = Services::Find<AdPresenter>();
  const int before = Saved<AdData>().GetRewardedAdData(RewardedType::Energy).currentAttempts;
  for (const bool isSkipped : {false, true}) {
    F::IsRewardedSkipped = isSkipped;
    int earned = 0, refused = 0;
    const auto ask = [&](RewardedType type) {
      return adverts->TryShowRewarded(type, {}, [&] { earned++; }, [&] { refused++; });
    };
    EXPECT_TRUE(ask(RewardedType::Energy));
    EXPECT_FALSE(ask(RewardedType::Gold));  // a double tap asks twice
    EXPECT_EQ(earned, 0);
    StepSeconds(1);
    EXPECT_EQ(earned, 1);
    EXPECT_EQ(refused, 0);
    EXPECT_FALSE(Saved<AdData>().IsDirty()) << "he has paid with his time: it is stored at once";
  }
  EXPECT_EQ(Saved<AdData>().GetRewardedAdData(RewardedType::Energy).currentAttempts, before - 2);
  EXPECT_EQ(Saved<AdData>().adCount, 4);
}

// The player was told that there is none, and goes on. However often he asks again, each that he sees pays once.
TEST_F(AdvertsTest, ALateOneBelongsToWhoAskedForIt) {
  std::string told;
  const auto ask = [&](RewardedType type) {
    return Services::Find<AdPresenter>()->TryShowRewarded(
        type, {}, [&, type] { told += EnumName(type) + " "; }, [&] { told += "none "; });
  };
  Application::AnswerNext(Ads::kShow, {.after = 5});
  EXPECT_TRUE(ask(RewardedType::Gold));
  StepSeconds(3.2);
  EXPECT_EQ(told, "none ");
  EXPECT_FALSE(ask(RewardedType::Gold));
  StepSeconds(10, 0.1);
  EXPECT_EQ(std::exchange(told, ""), "none Gold ");
  Application::AnswerNext(Ads::kShow, {.after = 5});
  EXPECT_TRUE(ask(RewardedType::Energy));
  StepSeconds(3.2);
  Settings().interstitialChance = 100;  // of the other kind there is one
  EXPECT_TRUE(ask(RewardedType::Gold));
  StepSeconds(5);
  EXPECT_EQ(told, "none Gold Energy ");
}

// Two places, and the advert of the first comes when the second one's is due.
TEST_F(AdvertsTest, EachPlacePaysItsOwn) {
  std::string ends;
  Settings().brennetSdkAdUnits.RewardedVideoAdUnits.Add({"RewardVideo.Second", "RewardVideo.Second"});
  PlayerStart::LetPartnersAnswer();
  StepSeconds(1);
  const auto show = [&ends](const char* place, float after) {
    Application::AnswerNext(Ads::kShow, {.after = after});
    F::ShowRewardedVideo(place, [&ends, place](bool isEarned) { ends += place + std::string(isEarned ? "+ " : "- "); });
  };
  show("first", 5);
  StepSeconds(3.2);
  show("RewardVideo.Second", 2.5f);
  StepSeconds(2.2);
  EXPECT_EQ(ends, "first- first+ ");
  StepSeconds(1);
  EXPECT_EQ(ends, "first- first+ RewardVideo.Second+ ");
}

TEST_F(AdvertsTest, AnEngineerReadsWhatBecameOfThem) {
  EventFile::Begin();
  orvell::OrvellAnalytics::InstallBindings();
  Saved<StageProgressData>().lastUnlockedStage = 3;  // the player repeats the first stage
  Application::AnswerNext(Ads::kReward, {.error = 0});
  Services::Find<AdPresenter>()->TryShowRewarded(RewardedType::Revive, {}, nullptr);
  StepSeconds(1);
  std::string told;
  for (const std::string& line : EventFile::Read()) told += line.substr(10) + "\n";
  const auto place = [&told](const char* line) { return told.find(line); };
  const size_t shown = place("advert Show RewardedVideo: placement rewardvideo.default_rewarded\n");
  const size_t seen = place(
      "custom_ad_impression: ad_type Rewarded, revenue 0, networkName Placeholder, placement "
      "rewardvideo.default_rewarded, rewarded_id revive, stage_index 1");
  const size_t ended = place("advert RewardFailed: placement RewardVideo.default\n");
  EXPECT_TRUE(shown < seen && seen < ended && ended < told.size()) << told;
  Services::Find<orvell::OrvellAnalytics>()->design.Init(true);
  F::ForceToShowInterstitial();
  StepSeconds(1);
  const std::string all = *Files::Read(Folder() + "/events/000001.jsonl");
  EXPECT_NE(all.find(R"("mediation":"brennet")"), std::string::npos) << "designers don't know whose it was";
}

TEST_F(AdvertsTest, EachIsToldWithTheStageThatItHelpsWith) {
  EventFile::Begin();
  orvell::OrvellAnalytics::InstallBindings();
  Saved<StageProgressData>().lastUnlockedStage = 3;  // the player repeats the first stage
  for (const auto& [type, told] : {std::pair(RewardedType::Revive, "rewarded_id revive, stage_index 1"),
                                   {RewardedType::Reroll, "rewarded_id reroll, stage_index 1"},
                                   {RewardedType::Energy, "rewarded_id energy, stage_index 4"}}) {
    Services::Find<AdPresenter>()->TryShowRewarded(type, {}, nullptr);
    StepSeconds(1);
    const auto lines = EventFile::Read();
    EXPECT_TRUE(std::ranges::any_of(lines, [told](const auto& line) { return line.find(told) != line.npos; })) << told;
  }
}

TEST_F(AdvertsTest, SomeRewardsAreForThoseThatComeByThemselves) {
  std::string shown;
  F::OnInterstitialShown->Add({}, [&shown] { shown += "itself "; });
  F::OnRewardedShown->Add({}, [&shown] { shown += "video "; });
  Settings().interstitialChance = 100;
  int earned = 0;
  for (const float seconds : {0, 10, 1}) {  // at first it isn't time for an interstitial: a video comes instead
    StepSeconds(seconds, 0.05);
    EXPECT_TRUE(Services::Find<AdPresenter>()->TryShowRewarded(RewardedType::Energy, {}, [&] { earned++; }));
    StepSeconds(1);
  }
  EXPECT_EQ(shown, "video itself video ");
  EXPECT_EQ(earned, 3);
}

TEST_F(AdvertsTest, TheirChanceDependsOnTheirNumberAlone) {
  Settings().interstitialChance = 50;
  int changes = 0;
  AdManager::RewardedStateChanged->Add({}, [&changes] { changes++; });
  Random::Seed(7);
  const int next = Random::Range(0, 1000);
  int ofOtherKind = 0, told = 0;
  for (int i = 0; i < 200; i++) {
    Saved<AdData>().adCount = i;
    Random::Seed(7);
    const bool isInterstitial = AdManager::IsInterstitial();
    EXPECT_EQ(AdManager::IsInterstitial(), isInterstitial);
    EXPECT_EQ(Random::Range(0, 1000), next);
    ofOtherKind += isInterstitial;
    Saved<AdData>().adCount = i + 1;
    told += AdManager::IsInterstitial() != isInterstitial;
  }
  EXPECT_NEAR(ofOtherKind, 100, 30);
  Saved<AdData>().adCount = 0;
  for (int i = 0; i < 200; i++) Services::Find<AdPresenter>()->TryShowRewarded(RewardedType::Mail, {}, nullptr);
  EXPECT_EQ(changes, told);
}

TEST_F(AdvertsTest, CardsHearWhatCanBeHadAgain) {
  std::string heard;
  RewardedAdManager::OnRewardedStateChanged->Add({}, [&heard](RewardedType type) { heard += EnumName(type) + " "; });
  SceneObject::Make("menu")->Add<RewardedAdManager>();
  StepSeconds(2);
  EXPECT_EQ(heard, "");
  RewardedAdData& chest = Saved<AdData>().GetRewardedAdData(RewardedType::SmallChest);
  chest.SpendAttempt();
  StepSeconds(2);
  EXPECT_EQ(heard, "SmallChest ");
  chest.GainMaxAttempts();
  StepSeconds(2);
  EXPECT_EQ(heard, "SmallChest SmallChest ");
}

// Each kind of advert in each way that it can go, with all that the game, its maker and its engineers hear of it:
// golden/adverts.txt.
TEST_F(AdvertsTest, EachGoesItsWay) {
  using enum RewardedType;
  std::string told;
  const auto tell = [&told](const std::string& line) { told += "  " + line + "\n"; };
  const auto answer = [&tell](const char* who) {
    return [&tell, who](bool isSeen) { tell(std::string(who) + (isSeen ? " is answered: seen" : " is answered: no")); };
  };
  const auto hear = [&tell](engine::Event<bool>& event, const char* yes, const char* no) {
    event.Add({}, [&tell, yes, no](bool is) { tell(is ? yes : no); });
  };
  hear(*F::OnRewardedAvailabilityChanged, "there is a video", "there is no video");
  hear(*F::OnInterstitialAvailabilityChanged, "there is an interstitial", "there is no interstitial");
  hear(*F::OnApplicationPaused, "the game is covered", "the game is seen again");
  F::OnRewardedShown->Add({}, [&] { tell("a video is shown"); });
  F::OnInterstitialShown->Add({}, [&] { tell("an interstitial is shown"); });
  F::OnBannerLoaded->Add({}, [&](float height) { tell(fmt::format("a banner of {}", height)); });
  F::OnBannerFailed->Add({}, [&] { tell("no banner"); });
  F::OnImpressionTracked->Add({}, [&](const orvell::ImpressionData& each) {
    tell(fmt::format("earned {} with {} of {} at {} {}", each.Revenue, each.ADType, each.NetworkName, each.Placement,
                     Json(each.Extras).ToText()));
  });
  AdManager::RewardedStateChanged->Add({}, [&] { tell("other kind next"); });
  orvell::OrvellLog::OnLog() = [&](const std::string& tag, const std::string& message) {
    const bool isTold = message.find("State Changed") == std::string::npos && tag != "BrennetAnalytics";
    if (isTold) tell(std::regex_replace(message, std::regex(R"((\d+)\.\d+)"), "$1"));
  };
  const auto tap = [&](RewardedType type) {
    const bool isComing = Services::Find<AdPresenter>()->TryShowRewarded(
        type, {}, [&, type] { tell("reward " + EnumName(type)); }, [&, type] { tell("no " + EnumName(type)); });
    tell(isComing ? "one comes" : "none comes");
  };
  std::function<void()> tapBanner;
  Ads::ShowBy({}, [&tapBanner](const std::function<void()>& onTap) { tapBanner = onTap; });
  const std::string maker = Settings().portfolioAdUnits[0].Value().value();
  const auto portfolio = [&](const std::string& place) {
    F::ShowPortfolio(place, answer("portfolio"), [&] { tell("portfolio begins"); });
  };
  const auto interstitial = [&] {
    F::ShowInterstitial("Place", answer("interstitial"), [&] { tell("interstitial begins"); }, true, {{"level", 3}});
  };
  const std::pair<const char*, std::function<void()>> asked[] = {
      {"a video", [&] { tap(Energy); }},
      {"two at once", [&] { tap(Gold), tap(Reroll); }},
      {"a video in a place of its own", [&] { F::ShowRewardedVideo("RewardVideo.Gold", answer("video")); }},
      {"an interstitial", interstitial},
      {"an interstitial in any case", [&] { F::ForceToShowInterstitial(answer("interstitial")); }},
      {"a portfolio", [&] { portfolio(maker); }},
      {"a banner", [] { F::ShowBanner(); }}};
  const std::pair<std::string, std::function<void()>> ways[] = {
      {"", [] {}},
      {", refused", [] { Application::AnswerNext(Ads::kShow, {.error = 0}); }},
      {", never shown", [] { Application::AnswerNext(Ads::kShow, {.isLost = true}); }},
      {", shown late", [] { Application::AnswerNext(Ads::kShow, {.after = 1}); }},
      {", without its reward", [] { Application::AnswerNext(Ads::kReward, {.error = 0}); }},
      {", and another one can't be loaded", [] { Application::AnswerNext("Ads.Load", {.error = 0}); }}};
  for (const auto& [how, prepare] : ways) {
    for (const auto& [what, ask] : asked) {
      if (how.empty()) StepSeconds(25, 0.1);
      prepare();
      told += what + how + "\n";
      ask();
      StepSeconds(5);
      if (tapBanner) tapBanner();
      F::HideBanner();
      StepSeconds(1);
      for (const char* each : {Ads::kShow, Ads::kReward, "Ads.Load"}) Application::TakePlanned(each);  // drops the rest
      tell(fmt::format("{} s ago, {} asked for", F::GetSecondsSinceLastAd(), Saved<AdData>().adCount));
    }
  }
  const std::pair<const char*, std::function<void()>> settings[] = {
      {"tidy memory before", [] { Settings().unloadAndGCBeforeRewarded = true; }},
      {"sound anew after", [] { Settings().isAudioResetEnabled = true; }},
      {"half of them interstitials", [] { Settings().interstitialChance = 50; }},
      {"none by themselves", [] { Settings().isAdsEnabled = false; }},
      {"no network", [] { Device::SetReachability(Reachability::None); }},
      {"no adverts any more", [] { F::DestroyAds(); }},
      {"no service", [] { Services::Find<orvell::BrennetAdsSdkHandler>()->Dispose(); }}};
  for (const auto& [name, set] : settings) {
    told += std::string(name) + "\n";
    set();
    for (const auto& [what, ask] : asked) {
      if (what == std::string("two at once")) continue;
      StepSeconds(25, 0.1);
      tell(std::string("-- ") + what);
      const Log::Capture log;
      ask();
      StepSeconds(5);
      if (log.Contains("Unused assets unloaded")) tell("memory is tidied");
      F::HideBanner();
    }
  }
  orvell::OrvellLog::OnLog() = nullptr;
  Ads::ShowBy({}, {});
  ExpectGolden("adverts", told);
}

}  // namespace
