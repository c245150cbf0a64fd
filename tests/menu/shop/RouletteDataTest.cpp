#include <map>

#include "base/time/ServerTimeController.h"
#include "menu/shop/RouletteData.h"
#include "player/PlayerTest.h"
#include "player/economy/CurrencyData.h"
#include "player/progress/AdData.h"
#include "ui/buying/Sale.h"

using engine::DateTime;

namespace {

class RouletteDataTest : public PlayerTest {
 protected:
  RouletteDataTest() {
    GoTo(0, 12);
    Record().TryInitialize();
  }

  static RouletteData& Record() { return Saved<RouletteData>(); }
  static void GoTo(int day, int hour) {
    const DateTime date = DateTime::Of(2027, 3, 1, hour, 0, 0, engine::DateKind::Local).AddDays(day);
    ServerTimeController::SetServerTime(date.ToUtc());
  }
  static RewardedAdData& Attempts(RouletteType type) {
    constexpr RewardedType kTypes[] = {RewardedType::RouletteFree, RewardedType::RouletteRewarded,
                                       RewardedType::RouletteGem};
    return Saved<AdData>().GetRewardedAdData(kTypes[static_cast<int>(type)]);
  }
  static RouletteSpin Spin() {
    const RouletteType type = Record().NextType();
    EXPECT_TRUE(Attempts(type).TryFree(false));
    Record().OnClaim(type);
    return Record().LastSpin();
  }
  static void Use(const std::string& config) {
    orvell::OrvellFramework::Settings().rouletteConfig = config;
    Saved<AdData>().OnEveryLoad();
    Record().OnEveryLoad();
    Record().TryInitialize(true);
  }
  static std::string NameOf(const ItemPtr& item) {
    return item->GetName(true) + " " + std::to_string(item->GetAmount());
  }
};

TEST_F(RouletteDataTest, ADayHasAFreeSpinTwoForAdvertsAndThreeGoldenOnes) {
  using enum RouletteType;
  for (const RouletteType expected : {Free, Rewarded, Rewarded, Golden, Golden, Golden}) {
    EXPECT_EQ(Record().NextType(), expected);
    EXPECT_TRUE(Record().HasAttempt());
    Spin();
  }
  EXPECT_EQ(Record().NextType(), Golden);
  EXPECT_FALSE(Record().HasAttempt());
  GoTo(1, 5);
  EXPECT_FALSE(Record().TryInitialize());
  StartAgain();
  GoTo(1, 7);
  EXPECT_FALSE(Record().HasAttempt());
  {
    const auto payment = Sale::Hold();
    EXPECT_FALSE(Record().TryInitialize()) << "he would get a free prize for his gems";
  }
  EXPECT_TRUE(Record().TryInitialize());
  EXPECT_FALSE(Record().TryInitialize());
  EXPECT_EQ(Record().NextType(), Free);
  EXPECT_NEAR(Record().GetTimePassed().TotalHours(), 23, 0.1);
}

TEST_F(RouletteDataTest, ADayThatRunsAgainHasNoMoreSpins) {
  Spin(), Spin();
  for (int i = 0; i < 3; i++) {
    GoTo(1, 12);
    EXPECT_TRUE(Record().TryInitialize());
    EXPECT_EQ(Record().NextType(), i == 0 ? RouletteType::Free : RouletteType::Rewarded);
    if (i == 0) Spin();
    GoTo(0, 12);
    EXPECT_TRUE(Record().TryInitialize());
    EXPECT_EQ(Record().NextType(), RouletteType::Rewarded);
    EXPECT_EQ(Record().GetAttempts(), 1);
  }
}

// He owns what the strip will stop at, and the strip begins as he saw it.
TEST_F(RouletteDataTest, TheStripLeadsToWhatWasWon) {
  for (int i = 0; i < 200; i++) {
    const ItemList atRest = Record().GetStrip();
    ASSERT_EQ(atRest.Count(), RouletteSpin::kAtRest);
    const RouletteType type = static_cast<RouletteType>(i % 3);
    Record().OnClaim(type);
    const RouletteSpin& spin = Record().LastSpin();
    ASSERT_EQ(spin.tiles.Count(), RouletteSpin::kTiles);
    EXPECT_EQ(spin.tiles[RouletteSpin::kStop], spin.won[0]);
    EXPECT_TRUE(spin.won[0]->isCollected);
    for (int tile = 0; tile < atRest.Count(); tile++) EXPECT_EQ(spin.tiles[tile], atRest[tile]);
  }
}

// Of each table 100,000 spins agree with the list that the player can read.
TEST_F(RouletteDataTest, ItIsHonest) {
  constexpr int kSpins = 100'000;
  constexpr double kHalfAPoint = 0.005;
  for (const RouletteType type : {RouletteType::Free, RouletteType::Rewarded, RouletteType::Golden}) {
    while (Record().NextType() != type) Spin();
    const RoulettePrizes list =
        type == RouletteType::Golden ? Record().GetGoldItemDataSorted() : Record().GetFreeItemDataSorted();
    double total = 0;
    for (const RoulettePrize& each : list) total += each.weight;
    std::map<std::string, int> won;
    for (int i = 0; i < kSpins; i++) won[NameOf(Record().OnClaim(type)[0])]++;
    EXPECT_EQ(won.size(), list.size());
    for (const RoulettePrize& each : list) {
      const std::string name = NameOf(each.reward.GetItemsToShow()[0]);
      EXPECT_NEAR(won[name] / static_cast<double>(kSpins), each.weight / total, kHalfAPoint) << name;
    }
  }
}

// What is random in prizes stays as it was shown, also when somebody reads the list of chances.
TEST_F(RouletteDataTest, PrizesStayUntilTheyAreWon) {
  const std::string gear = R"({ "weight": 1, "reward": { "gearCommon": 1 } })";
  const std::string table = "[" + gear + "," + gear + "," + gear + "]";
  Use(fmt::format(R"({{ "enabled": true, "slotFreeMaxAttempt": 1, "slotRewardedMaxAttempt": 1, "slotIAPMaxAttempt": 1,
                       "goldenWithGem": true, "gemValue": 5, "freeProducts": {0}, "rewardedProducts": {0},
                       "iapProducts": {0} }})",
                  table));
  const auto told = [](const RoulettePrizes& prizes) {
    std::vector<std::string> names;
    for (const RoulettePrize& each : prizes) names.push_back(NameOf(each.reward.GetItemsToShow()[0]));
    return names;
  };
  const auto free = told(Record().GetFreeItemDataSorted()), golden = told(Record().GetGoldItemDataSorted());
  const ItemList strip = Record().GetStrip();
  EXPECT_EQ(told(Record().GetFreeItemDataSorted()), free);
  for (int i = 0; i < strip.Count(); i++) EXPECT_EQ(Record().GetStrip()[i], strip[i]);
  const RouletteSpin spin = Spin();
  EXPECT_NE(std::ranges::find(free, NameOf(spin.won[0])), free.end());
  Spin();
  EXPECT_EQ(told(Record().GetGoldItemDataSorted()), golden) << "it is the list of the spins that come now";
}

// A button without a price would stand there.
TEST_F(RouletteDataTest, GoldenSpinsForMoneyNeedTheirProduct) {
  const char* const config = R"({{ "enabled": true, "slotFreeMaxAttempt": 1, "slotIAPMaxAttempt": 1, "gemValue": 5,
                                  "goldenWithGem": {}, "iapReferenceProduct": "unknown", "freeProducts": {},
                                  "iapProducts": {} }})";
  const char* const prizes = R"([{ "weight": 1, "reward": { "gem": 2 } }])";
  for (const bool isForGems : {true, false}) {
    Use(fmt::format(fmt::runtime(config), isForGems, prizes, prizes));
    Spin();
    EXPECT_EQ(Record().NextType(), isForGems ? RouletteType::Golden : RouletteType::Free);
    EXPECT_EQ(Record().HasAttempt(), isForGems);
    Use(fmt::format(fmt::runtime(config), isForGems, "[]", prizes));
    EXPECT_EQ(Record().IsThere(), isForGems);
  }
}

TEST_F(RouletteDataTest, KindsWithoutPrizesAreLeftOut) {
  const char* const all = R"({{ "enabled": {}, "slotFreeMaxAttempt": 1, "slotRewardedMaxAttempt": 1, "freeProducts": {},
                               "rewardedProducts": {} }})";
  const char* const some = R"([{ "weight": 1, "reward": { "gem": 2 } }])";
  const char* const weightless = R"([{ "weight": 0, "reward": { "gem": 2 } }])";
  const struct {
    const char *enabled, *free, *rewarded;
    bool isThere;
    int type;
  } cases[]{{"true", some, some, true, 0},
            {"true", "[]", some, true, 1},
            {"true", weightless, some, true, 1},
            {"true", "[]", weightless, false, 0},
            {"false", some, some, false, 0}};
  for (const auto& [enabled, free, rewarded, isThere, type] : cases) {
    Use(fmt::format(fmt::runtime(all), enabled, free, rewarded));
    EXPECT_EQ(Record().IsThere(), isThere) << enabled << free << rewarded;
    if (!isThere) continue;
    EXPECT_EQ(static_cast<int>(Record().NextType()), type) << free << rewarded;
    EXPECT_TRUE(Record().HasAttempt());
    EXPECT_EQ(Spin().won[0]->GetAmount(), 2);
  }
}

TEST_F(RouletteDataTest, ABrokenTextLeavesNoSpinsAndNoHarm) {
  for (const char* text : {"", "{", "[]", R"({ "enabled": true, "freeProducts": [{ "weight": 1 }] })"}) {
    orvell::OrvellFramework::Settings().rouletteConfig = text;
    StartAgain();
    orvell::OrvellFramework::Settings().rouletteConfig = text;
    SaveLoadManager::Initialize();
    EXPECT_FALSE(Record().IsThere()) << text;
    EXPECT_TRUE(Record().GetStrip().IsEmpty());
  }
}

}  // namespace
