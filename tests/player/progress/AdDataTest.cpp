#include "base/texts/LanguageManager.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/Services.h"
#include "player/PlayerTest.h"
#include "player/progress/AdData.h"

namespace {

struct Presenter : AdPresenter {
  std::string shown;
  bool ShowRewarded(RewardedType type, std::function<void()> onSuccess, std::function<void()>) override {
    shown += engine::EnumName(type) + " ";
    onSuccess();
    return true;
  }
  void ShowInterstitial(const std::string& placement) override { shown += placement + " "; }
  void ShowAttemptToast(int secondsToNext) override { shown += std::to_string(secondsToNext) + " "; }
};

class AdDataTest : public PlayerTest {
 protected:
  AdDataTest() {
    engine::Services::Set<AdPresenter>(ads);
    ServerTimeController::SetServerTime(kNoon);
    orvell::OrvellFramework::Settings().goldRewardedMaxAttempt = 2;
    orvell::OrvellFramework::Settings().goldRewardedCooldown = 3600;
    SaveLoadManager::Initialize();
  }
  static RewardedAdData& Of(RewardedType type) { return Saved<AdData>().GetRewardedAdData(type); }
  static void After(double seconds) { ServerTimeController::SetServerTime(kNoon.AddSeconds(seconds)); }

  static inline const engine::DateTime kNoon = engine::DateTime::Of(2026, 12, 22, 12);
  std::shared_ptr<Presenter> ads = std::make_shared<Presenter>();
};

TEST_F(AdDataTest, SaysHowManyAreLeftOrHowLongItTakes) {
  RewardedAdData& gold = Of(RewardedType::Gold);
  const auto waits = [](int seconds) { return LanguageManager::GetShortRemainingTimeString(seconds); };
  EXPECT_NE(gold.GetString().find('2'), std::string::npos);
  gold.SpendAttempt();
  EXPECT_NE(gold.GetString().find('1'), std::string::npos);
  EXPECT_EQ(gold.GetWaitString(), "");
  gold.SpendAttempt();
  EXPECT_EQ(gold.GetWaitString(), waits(3600));
  After(600);
  EXPECT_EQ(gold.GetWaitString(), waits(3000));
  After(3600);
  EXPECT_EQ(gold.GetWaitString(), waits(0));
  ServerTimeController::ForgetServerTime();
  EXPECT_EQ(gold.GetWaitString(), "");
}

TEST_F(AdDataTest, AttemptsComeBackByTheServersTime) {
  RewardedAdData& gold = Of(RewardedType::Gold);  // two attempts, one comes back each hour
  EXPECT_TRUE(gold.GetFullNotification());
  SaveLoadManager::SaveAllDirty();
  gold.ResetFullNotification();
  EXPECT_TRUE(Saved<AdData>().IsDirty());
  EXPECT_FALSE(gold.GetFullNotification()) << "he has looked";
  EXPECT_TRUE(gold.TryFree(true));
  EXPECT_TRUE(gold.TryFree(true));
  EXPECT_FALSE(gold.GetFullNotification());
  After(600);
  EXPECT_FALSE(gold.TryFree(true));
  EXPECT_EQ(ads->shown, "3000 ");
  ServerTimeController::ForgetServerTime();
  EXPECT_FALSE(gold.TryFree(true));  // the device's clock is no proof
  EXPECT_EQ(ads->shown, "3000 -1 ");
  After(5400);
  EXPECT_TRUE(gold.IsAvailable());
  EXPECT_EQ(gold.currentAttempts, 1);
  After(7199);
  EXPECT_FALSE(gold.GetFullNotification());
  After(7200);  // the half hour left over from before counts, too
  EXPECT_TRUE(gold.GetFullNotification());
}

TEST_F(AdDataTest, NothingIsStoredWhileAllAreThere) {
  Saved<AdData>().Save(false);
  for (int seconds = 0; seconds < 8000; seconds += 100) {
    After(seconds);
    EXPECT_TRUE(Of(RewardedType::Gold).IsAvailable());
  }
  EXPECT_FALSE(Saved<AdData>().IsDirty());
}

TEST_F(AdDataTest, TheWaitBeginsWithTheClaim) {
  RewardedAdData& gold = Of(RewardedType::Gold);
  After(3000);  // by now all attempts are back
  EXPECT_TRUE(gold.TryFree(true));
  EXPECT_TRUE(gold.TryFree(true));
  After(3000 + 3599);
  EXPECT_FALSE(gold.IsAvailable());
  After(3000 + 3600);
  EXPECT_TRUE(gold.IsAvailable());
}

// Each kind of claim has two settings of its own.
TEST_F(AdDataTest, EachFreeClaimComesBackInItsOwnTime) {
  using S = orvell::OrvellFrameworkSettings;
  const struct {
    RewardedType type;
    int S::* most;
    int S::* cooldown;
  } claims[] = {
      {RewardedType::GoldFree, &S::goldFreeMaxAttempt, &S::goldFreeCooldown},
      {RewardedType::EnergyGem, &S::energyGemMaxAttempt, &S::energyGemCooldown},
      {RewardedType::Energy, &S::energyRewardedMaxAttempt, &S::energyRewardedCooldown},
      {RewardedType::SmallChest, &S::smallChestRewardedMaxAttempt, &S::smallChestRewardedCooldown},
      {RewardedType::MegaChest, &S::megaChestRewardedMaxAttempt, &S::megaChestRewardedCooldown},
      {RewardedType::SmallHeroChest, &S::smallHeroChestRewardedMaxAttempt, &S::smallHeroChestRewardedCooldown},
      {RewardedType::Snitch, &S::snitchRewardedMaxAttempt, &S::snitchRewardedCooldown},
      {RewardedType::AdQuest, &S::adQuestRewardedMaxAttempt, &S::adQuestRewardedCooldown}};
  S& settings = orvell::OrvellFramework::Settings();
  int number = 0;
  for (const auto& each : claims) {
    settings.*each.most = 2 + number % 3;
    settings.*each.cooldown = 1000 + 100 * number++;
  }
  Saved<AdData>().rewardedAdData = nullptr;  // as for a player who has had none yet
  Saved<AdData>().OnEveryLoad();
  for (const auto& each : claims) {
    SCOPED_TRACE(engine::EnumName(each.type));
    After(0);
    int had = 0;
    while (had < 100 && Of(each.type).TryFree(false)) had++;
    EXPECT_EQ(had, settings.*each.most);
    After(settings.*each.cooldown - 1);
    EXPECT_FALSE(Of(each.type).IsAvailable());
    After(settings.*each.cooldown);
    EXPECT_TRUE(Of(each.type).TryFree(false));
    EXPECT_FALSE(Of(each.type).IsAvailable());
  }
}

TEST_F(AdDataTest, AClockThatWasAheadCostsNoAttempts) {
  RewardedAdData& gold = Of(RewardedType::Gold);
  gold.lastAttemptGainTime = kNoon.AddSeconds(3 * 365 * 86400.0);  // the device's clock was ahead by three years
  gold.currentAttempts = 0;
  EXPECT_FALSE(gold.IsAvailable());
  After(3600);
  EXPECT_TRUE(gold.IsAvailable());
}

TEST_F(AdDataTest, AnAdvertIsOfferedWhileAttemptsAreLeft) {
  int rewards = 0;
  RewardedAdData& chest = Of(RewardedType::SmallChest);
  EXPECT_TRUE(chest.TryShowAd({}, [&] { rewards++; }));
  EXPECT_EQ(rewards, 1);
  chest.SpendAttempt();
  EXPECT_FALSE(chest.TryShowAd({}, [&] { rewards++; }));
  EXPECT_EQ(rewards, 1);
  EXPECT_EQ(ads->shown, "SmallChest " + std::to_string(chest.cooldown) + " ");
  EXPECT_FALSE(Of(RewardedType::Mail).IsAvailable());
  Of(RewardedType::EndlessReward).SpendAttempt();
  EXPECT_TRUE(Of(RewardedType::EndlessReward).IsAvailable());  // this kind has no cooldown
}

TEST_F(AdDataTest, LimitsFollowTheConfiguration) {
  Of(RewardedType::Energy).SpendAttempt();
  Of(RewardedType::Revive).SpendAttempt();
  SaveLoadManager::SaveAllDirty();
  orvell::OrvellFramework::Settings().reviveRewardedMaxAttempt = 2;
  SaveLoadManager::Initialize();
  EXPECT_EQ(Of(RewardedType::Energy).currentAttempts, Of(RewardedType::Energy).maxAttempts - 1);
  EXPECT_EQ(Of(RewardedType::Revive).currentAttempts, 2);
}

TEST_F(AdDataTest, InterstitialsKeepTheirDistance) {
  orvell::OrvellFramework::Settings().intLuckyChestEnabled = true;  // lucky chests come every two minutes
  SaveLoadManager::Initialize();
  const auto tryBoth = [] {
    Saved<AdData>().GetInterstitialData(InterstitialType::LuckyChest).TryShowInterstitial();
    Saved<AdData>().GetInterstitialData(InterstitialType::EndgameContinue).TryShowInterstitial();
  };
  tryBoth();
  After(119);
  tryBoth();
  EXPECT_EQ(ads->shown, "LuckyChest ");
  After(120);
  tryBoth();
  EXPECT_EQ(ads->shown, "LuckyChest LuckyChest ");
  After(1000);
  ServerTimeController::ForgetServerTime();  // without the server's time no advert comes
  tryBoth();
  EXPECT_EQ(ads->shown, "LuckyChest LuckyChest ");
}

}  // namespace
