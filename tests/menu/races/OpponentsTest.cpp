#include <set>

#include "base/save/SaveLoadManager.h"
#include "base/settings/ReadFeature.h"
#include "base/time/ServerTimeController.h"
#include "engine/content/Assets.h"
#include "engine/core/Random.h"
#include "engine/data/Text.h"
#include "menu/races/IaiHandler.h"
#include "menu/races/RandomNameGenerator.h"
#include "player/PlayerTest.h"
#include "player/progress/TrackingEventData.h"
#include "run/state/GameStateSaveData.h"

using engine::DateTime;

class OpponentsTest : public PlayerTest {
 protected:
  OpponentsTest() { Go(0); }

  static void Go(double hours) { ServerTimeController::SetServerTime(kJoin.AddHours(hours)); }
  // As the program does at its start: all that they are lies in the preferences.
  static std::vector<int> Look(int start = 11, int grow = 11, float bias = 0, float multiplier = 1) {
    return Handler(start, grow, bias).GetCollectableCounts(multiplier);
  }
  static IaiHandler Handler(int start = 11, int grow = 11, float bias = 0) {
    IaiHandler handler;
    handler.Initialize("race", start, grow, 12, {bias, bias}, {1, 1}, kJoin.AddHours(24));
    return handler;
  }
  static std::vector<int> All(int count) { return std::vector<int>(11, count); }
  static void Collect(int amount) {
    GameStateSaveData run;
    run.eventCollectablesCollected = {{"race", amount}};
    Saved<TrackingEventData>().SetAttemptInfo(run);
  }

  static inline const DateTime kJoin = DateTime::Of(2027, 3, 2, 8, 0, 0, engine::DateKind::Utc);
};

TEST_F(OpponentsTest, TheyCollectWithTimeUntilTheEnd) {
  EXPECT_EQ(Look(), All(0));
  Go(4.9 / 60);
  EXPECT_EQ(Look(), All(0));
  Go(5.1 / 60);
  EXPECT_EQ(Look(), All(1));
  Go(2 + 5.1 / 60);
  EXPECT_EQ(Look(), All(25));
  Go(12);
  EXPECT_EQ(Look(), All(61)) << "they make up for more than three hours";
  Go(23);
  Look();
  Go(50);
  EXPECT_EQ(Look(), All(109)) << "they go on after the end";
  Go(60);
  EXPECT_EQ(Look(), All(109));
}

TEST_F(OpponentsTest, AClockThatWasAheadStopsNobody) {
  Go(20);
  Look();
  Go(1);
  Look();
  Go(2);
  EXPECT_EQ(Look(), All(12));
}

// A run makes them faster once, and only one since he joined.
TEST_F(OpponentsTest, TheyLearnFromWhatThePlayerBringsHome) {
  Collect(1000);  // before he joined
  const auto gain = [](double hour) {
    const int before = Look(11, 11, 0.1f)[0];
    Go(hour);
    return Look(11, 11, 0.1f)[0] - before;
  };
  Look(11, 11, 0.1f);
  Go(0.5);
  Collect(120);
  EXPECT_EQ(gain(1), 11);  // half an hour at 12 + 0.5 * (240 - 12) * 0.1
  EXPECT_EQ(gain(2), 23);
  EXPECT_EQ(gain(3), 23);
}

TEST_F(OpponentsTest, MoreJoinAndAllKeepTheirNames) {
  Look(4, 9);
  const std::vector<std::string> first = Handler(4, 9).GetNicknames();
  ASSERT_EQ(first.size(), 4);
  for (int hour = 1; hour <= 5; hour++) Go(hour), Look(4, 9);
  const std::vector<std::string> later = Handler(4, 9).GetNicknames();
  ASSERT_EQ(later.size(), 9);
  EXPECT_TRUE(std::equal(first.begin(), first.end(), later.begin()));
  Handler().EraseEventData();
  EXPECT_EQ(Look(4, 9), std::vector<int>(4));
  EXPECT_NE(Handler(4, 9).GetNicknames(), first);
}

TEST_F(OpponentsTest, EachRaceOfAYearHasOtherNames) {
  std::set<std::vector<std::string>> all;
  for (int race = 0; race < 36; race++) {
    IaiHandler handler;
    handler.Initialize("race" + std::to_string(race), 19, 19, 12, {}, {1, 1}, kJoin.AddHours(24));
    handler.GetCollectableCounts(1);
    all.insert(handler.GetNicknames());
  }
  EXPECT_EQ(all.size(), 36u);
}

TEST_F(OpponentsTest, OddNumbersBreakNothing) {
  EXPECT_TRUE(Look(-1, -1).empty());
  Handler().EraseEventData();
  const AIConfigWithFrenzy config;
  const float infinite = std::numeric_limits<float>::infinity();
  for (const float power : {infinite, -infinite, std::nanf(""), 1000.0f}) {
    EXPECT_EQ(config.GetMultiplier(power), 1.5f);
  }
  EXPECT_FLOAT_EQ(config.GetMultiplier(0), 1);
  EXPECT_FLOAT_EQ(config.GetMultiplier(2), 2.25f);
  Look();
  for (int hour = 1; hour < 4; hour++) {
    Go(hour);
    for (const int each : Look(11, 11, 0, 1e30f)) EXPECT_GE(each, 0);
  }
}

TEST_F(OpponentsTest, NamesAreManyShortAndDifferent) {
  const auto names = engine::Assets::Load<Nicknames>("races/nicknames")->names;
  EXPECT_GE(names.Count(), 400);
  EXPECT_EQ(std::set<std::string>(names.begin(), names.end()).size(), static_cast<size_t>(names.Count()));
  const auto before = engine::Random::State();
  EXPECT_EQ(RandomNameGenerator::GenerateRandomNicknames(19, 5), RandomNameGenerator::GenerateRandomNicknames(19, 5));
  EXPECT_TRUE(RandomNameGenerator::GenerateRandomNicknames(names.Count() + 1, 5).empty());
  EXPECT_EQ(engine::Random::State(), before);
}

TEST_F(OpponentsTest, ADamagedConfigurationIsRefused) {
  const std::string drops = R"("collectableData": { "bossDropAmount": 5 }, )",
                    count = R"("playerCount": { "start": 12, "grow": 20 }, )",
                    ai = R"("aiConfig": { "defaultCollectablePerHour": 9, "AISpread": { "X": 0.5, "y": 2 } }, )",
                    chest = R"({ "requiredCollectableAmount": 5 })";
  const auto reads = []<class T>(const std::string& text) { return orvell::ReadFeature<T>("{" + text + "}", "it"); };
  const auto race = [&](const std::string& text) {
    return reads.operator()<TournamentConfigData>(text + R"("forceEnter": false)").has_value();
  };
  const auto goal = [&](const std::string& milestones) {
    return reads.operator()<CollaborateConfigData>(drops + count + ai + R"("milestones": [)" + milestones + "]")
        .has_value();
  };
  EXPECT_TRUE(race(drops + count + ai));
  EXPECT_FALSE(race(count + ai));
  EXPECT_FALSE(race(drops + ai));
  EXPECT_FALSE(race(drops + count));
  EXPECT_TRUE(goal(chest));
  EXPECT_FALSE(goal(""));
  EXPECT_FALSE(goal(chest + "," + chest));
}
