#include <set>

#include "base/time/ServerTimeController.h"
#include "engine/core/Random.h"
#include "player/PlayerTest.h"
#include "player/RichPlayer.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/items/MakeGear.h"
#include "player/progress/DailyQuestsData.h"
#include "player/progress/FeatureUnlockData.h"

using engine::DateTime;
using enum QuestType;

namespace {

class DailyQuestsDataTest : public PlayerTest {
 protected:
  DailyQuestsDataTest() { GoTo(5); }

  static DailyQuestsData& Data() { return Saved<DailyQuestsData>(); }
  static void GoTo(int day, int hour = 12, int month = 3) {
    ServerTimeController::SetServerTime(DateTime::Of(2027, month, day, hour, 0, 0, engine::DateKind::Local).ToUtc());
  }
  static std::vector<QuestType> Kinds() {
    std::vector<QuestType> kinds;
    for (const auto& [type, quest] : Data().GetQuests()) kinds.push_back(type);
    return kinds;
  }
  static void Complete(QuestType type) { Data().GainQuestProgress(type, Data().quests.At(type).targetValue); }
  static void SetConfig(const char* text) {
    orvell::OrvellFramework::Settings().dailyQuestJson = text;
    Data().OnEveryLoad();
  }
  struct Counter : std::enable_shared_from_this<Counter> {
    int amount = 0;
    void Count(CustomEventType, int more, bool) { amount += more; }
  };
};

TEST_F(DailyQuestsDataTest, ADayBringsTheSameEightHoweverOftenItIsDrawn) {
  const std::vector<QuestType> first = Kinds();
  ASSERT_EQ(first.size(), 8);
  EXPECT_EQ(first[0], PlayAStage);
  EXPECT_EQ(first[1], SmallChestRewarded);
  const auto random = engine::Random::State();
  Data().quests.Clear();
  EXPECT_EQ(Kinds(), first);
  EXPECT_EQ(engine::Random::State(), random);
}

TEST_F(DailyQuestsDataTest, WhoHasATokenIsNeverAskedToReviveTwice) {
  Saved<SecondaryCurrencyData>().GainToken(ContextCategory::Null, TokenType::REVIVE, 1);
  bool wasAsked = false;
  for (int day = 1; day <= 31; day++) {
    GoTo(day);
    const std::vector<QuestType> kinds = Kinds();
    const std::set<QuestType> all(kinds.begin(), kinds.end());
    EXPECT_EQ(all.size(), 8) << day;
    EXPECT_FALSE(all.contains(ReviveWithToken) && all.contains(Revive)) << day;
    wasAsked = wasAsked || all.contains(ReviveWithToken);
  }
  EXPECT_TRUE(wasAsked);
}

TEST_F(DailyQuestsDataTest, NoDayIsLikeTheOneBefore) {
  std::set<QuestType> before, all;
  for (int day = 1; day <= 31; day++) {
    GoTo(day);
    const std::vector<QuestType> kinds = Kinds();
    const std::set<QuestType> today(kinds.begin(), kinds.end());
    EXPECT_NE(today, before) << day;
    all.insert(kinds.begin(), kinds.end());
    before = today;
  }
  // He has no gear, no token and no watchtower yet, and has met no boss.
  EXPECT_EQ(all, (std::set{PlayAStage, SmallChestRewarded, KillEnemies, Revive, CheckStatistics, BreakBoxes,
                           CollectBuff, CollectMagnet, CollectHealth, CompleteWaves, CompleteEvent, OpenSlot}));
}

TEST_F(DailyQuestsDataTest, TwentyDaysBringAllThatHeCanDo) {
  GrowRich();
  OwnGear(ItemSlot::Ring, ItemRarity::Common, 3);
  for (int i = 0; i < 3; i++) OwnGear(ItemSlot::Boot);
  auto& features = Saved<FeatureUnlockData>();
  features.newFeaturePopupIdleEarningsComplete = features.newFeaturePopupUpgradesComplete = true;
  const DateTime first = DateTime::Of(2027, 3, 1, 12, 0, 0, engine::DateKind::Local);
  std::vector<std::vector<QuestType>> days;
  for (int day = 0; day < 120; day++) {
    ServerTimeController::SetServerTime(first.AddDays(day).ToUtc());
    days.push_back(Kinds());
  }
  for (size_t begin = 0; begin + 20 <= days.size(); begin++) {
    std::set<QuestType> all;
    for (size_t day = begin; day < begin + 20; day++) all.insert(days[day].begin(), days[day].end());
    EXPECT_EQ(all.size(), 19) << "from day " << begin;
  }
}

TEST_F(DailyQuestsDataTest, SixOpenTheChestAndEightAreAWholeDay) {
  const auto whole = std::make_shared<Counter>(), claims = std::make_shared<Counter>();
  CustomEventTracker::Subscribe(CustomEventType::CompleteAllDailyQuestsXTimes, whole.get(), &Counter::Count);
  CustomEventTracker::Subscribe(CustomEventType::CompleteXDailyQuests, claims.get(), &Counter::Count);
  const float gems = Saved<CurrencyData>().gem;
  const int keys = Saved<CurrencyData>().GetKeyCount(kSilverKey);
  int done = 0;
  for (const QuestType each : Kinds()) {
    EXPECT_EQ(Data().OpenChest(nullptr), done == 6) << done;
    EXPECT_FALSE(Data().Claim(each));
    Complete(each);
    EXPECT_TRUE(Data().ShowNotification());
    EXPECT_TRUE(Data().Claim(each));
    EXPECT_FALSE(Data().Claim(each));
    EXPECT_EQ(whole->amount, ++done == 8);
  }
  EXPECT_EQ(claims->amount, 8);
  EXPECT_EQ(Saved<CurrencyData>().gem, gems + 8);
  EXPECT_EQ(Saved<CurrencyData>().GetKeyCount(kSilverKey), keys + 1);
  EXPECT_FALSE(Data().ShowNotification());
}

TEST_F(DailyQuestsDataTest, ADayEndsAtSixOnceTheTimeIsKnown) {
  Kinds();
  Complete(PlayAStage);
  GoTo(6, 5);
  EXPECT_TRUE(Data().ShowNotification());
  EXPECT_FALSE(Data().TryInitialize());
  GoTo(6, 7);
  EXPECT_FALSE(Data().ShowNotification()) << "it would be gone once he looks";
  EXPECT_EQ(Data().activeQuestsDay, 5) << "a badge draws nothing";
  ServerTimeController::ForgetServerTime();
  EXPECT_FALSE(Data().TryInitialize());
  EXPECT_TRUE(Data().Claim(PlayAStage)) << "offline all can be claimed";
  GoTo(6, 7);
  Data().GainQuestProgress(PlayAStage, 1);  // the first report of a day draws it, and counts
  EXPECT_EQ(Data().activeQuestsDay, 6);
  EXPECT_EQ(Data().completedQuestCount, 1);
  EXPECT_EQ(Data().claimedQuestCount, 0);
  GoTo(6, 7, 4);
  EXPECT_TRUE(Data().TryInitialize()) << "he comes back after a month";
  Data().activeQuestsDate = 0;
  EXPECT_FALSE(Data().TryInitialize()) << "an earlier version has drawn this day's";
}

// It was a day ahead for a moment, and he has used that.
TEST_F(DailyQuestsDataTest, AClockThatWasAheadTakesAndGivesNothing) {
  const auto expectDone = [](const std::vector<QuestType>& kinds) {
    EXPECT_EQ(Kinds(), kinds);
    EXPECT_EQ(Data().claimedQuestCount, 1);
    EXPECT_FALSE(Data().Claim(PlayAStage));
  };
  const auto play = [] {
    const std::vector<QuestType> kinds = Kinds();
    Complete(PlayAStage);
    EXPECT_TRUE(Data().Claim(PlayAStage));
    return kinds;
  };
  const std::vector<QuestType> today = play();
  GoTo(6);
  const std::vector<QuestType> tomorrow = play();
  GoTo(5);
  expectDone(today);
  Complete(SmallChestRewarded);
  EXPECT_TRUE(Data().Claim(SmallChestRewarded)) << "it goes on";
  GoTo(6);
  expectDone(tomorrow);
  GoTo(5, 12, 4);
  Kinds();
  EXPECT_EQ(Data().claimedQuestCount, 0) << "the same day of another month";
}

TEST_F(DailyQuestsDataTest, KindsWithoutAnEntryDontCome) {
  const struct {
    const char* config;
    std::vector<QuestType> kinds;
  } cases[] = {{"", {}},
               {"{}", {}},
               {R"({"KillEnemies":{"targetValue":0}})", {}},
               {R"({"KillEnemies":{"targetValue":9},"PlayAStage":{"targetValue":1}})", {PlayAStage, KillEnemies}}};
  for (const auto& [config, kinds] : cases) {
    const engine::Log::Capture log;
    SetConfig(config);
    Data().quests.Clear();
    Data().GainQuestProgress(KillEnemies, 3);
    EXPECT_EQ(Kinds(), kinds) << config;
    EXPECT_EQ(Data().IsEnabled(), !kinds.empty()) << config;
  }
}

// Each kind that a day may bring has its entry, and its words in each language.
TEST_F(DailyQuestsDataTest, EachKindCanCome) {
  const auto entries = orvell::ReadConfig<engine::Map<QuestType, OldRemoteQuestData>>(
      orvell::OrvellFramework::Settings().dailyQuestJson);
  for (const QuestType each :
       {PlayAStage, SmallChestRewarded, ReviveWithToken, ClaimBossReward, IdleEarnings, KillEnemies, Revive,
        CheckStatistics, BreakBoxes, CollectBuff, CollectMagnet, CollectHealth, CompleteWaves, CompleteEvent, OpenSlot,
        UpgradeGear, FuseGear, SalvageItem, PermanentUpgrade}) {
    EXPECT_TRUE(entries.Find(each)) << engine::EnumName(each);
    EXPECT_NE(DailyQuest{.type = each}.GetDescription(), "") << engine::EnumName(each);
  }
}

}  // namespace
