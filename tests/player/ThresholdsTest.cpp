/*
 * Tries purchases and unlocks right at their borders and writes down what happened, for one
 * comparison at the end. Buy does the work for purchases: it sets what the player owns through the
 * Cost entries, asks the menu, buys, and notes what is left. Later parts walk through wave counts,
 * stages, runs and blueprint amounts without it. The steps build on each other, since a purchase
 * that succeeds raises the level, star or talent from which the next one starts.
 */
#include <functional>

#include "Golden.h"
#include "engine/core/Random.h"
#include "engine/data/Numbers.h"
#include "player/PlayerTest.h"
#include "player/config/RemoteConfigData.h"
#include "player/economy/BlueprintData.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/heroes/HeroesData.h"
#include "player/items/MakeGear.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TalentsData.h"
#include "player/progress/TrackingEventData.h"
#include "player/progress/TutorialData.h"
#include "player/rewards/Chests.h"
#include "player/rewards/EnchantedChestData.h"

using engine::EnumName;

namespace {

// Stands in wherever a call wants to know the reason for a gain or an expense, which does not
// matter here.
constexpr auto kReason = ContextCategory::Null;

// These four are functions rather than references kept by the test, so that lambdas without
// captures can reach the records.
CurrencyData& Wallet() { return Saved<CurrencyData>(); }
SecondaryCurrencyData& More() { return Saved<SecondaryCurrencyData>(); }
GearsData& Gears() { return Saved<GearsData>(); }
Hero& Zada() { return *Saved<HeroesData>().GetHero(HeroType::Zada); }

// The price of a purchase in one currency.
struct Cost {
  const char* name;
  int amount;
  // Sets the amount owned to exactly this number, whatever was there before.
  std::function<void(int)> have;
  // Reads the amount owned now. A double takes the float currencies as well as whole counts.
  std::function<double()> left;
};
Cost Gold(int amount) {
  return {"gold", amount, [](int value) { Wallet().gold = static_cast<float>(value); }, [] { return Wallet().gold; }};
}
Cost Gems(int amount) {
  return {"gems", amount, [](int value) { Wallet().gem = static_cast<float>(value); }, [] { return Wallet().gem; }};
}
Cost Runes(int amount) {
  return {"runes", amount, [](int value) { Wallet().runes = static_cast<float>(value); },
          [] { return Wallet().runes; }};
}

// Who has exactly enough can pay, who has come exactly far enough gets what waits there; one less is too little:
// golden/thresholds.txt has all such borders.
class ThresholdsTest : public PlayerTest {
 protected:
  ThresholdsTest() {
    UseSteadyNumbers();
    SaveLoadManager::Initialize();
    Step(20);  // loads all heroes
  }
  template <class... Args>
  void Row(fmt::format_string<Args...> format, Args&&... values) {
    told += fmt::format(format, std::forward<Args>(values)...) + "\n";
  }
  // `may`: whether the menu offers the purchase.
  void Buy(const std::string& name, const std::vector<Cost>& costs, const std::function<bool()>& may,
           const std::function<bool()>& buy) {
    std::string words = name + ":";
    for (const Cost& each : costs) words += fmt::format(" {} {}", each.amount, each.name);
    Row("{}", words);
    // Gives the full price in each currency, but one less in the one that shortOf points to: a
    // price of 500 becomes 499. With nullptr nothing is short. Pointers are compared, so shortOf
    // has to point into costs itself, not to a copy.
    const auto have = [&costs](const Cost* shortOf) {
      for (const Cost& each : costs) each.have(each.amount - (&each == shortOf));
    };
    const auto attempt = [&](const std::string& with) {
      // The menu has to be asked before buying, which changes the balance. Without `may` the row
      // says nothing about an offer.
      const char* const offer = !may ? "" : may() ? "offered, " : "not offered, ";
      const bool isBought = buy();
      std::string left;
      for (const Cost& each : costs) left += fmt::format(" {} {}", each.left(), each.name);
      Row("  with {}: {}{}, left{}", with, offer, isBought ? "bought" : "not bought", left);
    };
    // All balances are set again before each attempt, so a failed purchase that took something
    // shows in its own row and does not spoil the next. Two currencies make three attempts: each
    // short once, then both exact.
    for (const Cost& each : costs) have(&each), attempt(fmt::format("one of {} too few", each.name));
    // The exact price comes last because this purchase is meant to succeed, and it would raise the
    // price for any attempt after it.
    have(nullptr), attempt("exactly that");
  }
  std::string told;
};

TEST_F(ThresholdsTest, AreWhereTheyWere) {
  Zada().UnlockHero();
  // The price is asked for in each pass, so the second pass uses what the hero costs after the
  // first level-up.
  for (int i = 0; i < 2; i++) {
    Buy(
        fmt::format("level {} of a hero", i + 2),
        {Gold(Zada().GetRequiredGoldToLevelUp()), Runes(Zada().GetRequiredRuneToLevelUp())},
        [] { return Zada().IsReadyToLevelUp(); }, [] { return Zada().TryLevelUp(); });
  }
  // Shards are not set like the currencies: all of them are spent first, then the wanted amount is
  // gained.
  const auto haveShards = [](int amount) {
    Zada().SpendShards(kReason, Zada().GetShards());
    Zada().GainShards(kReason, amount);
  };
  for (int i = 0; i < Hero::maxStars; i++) {
    Buy(
        fmt::format("star {}", i + 1),
        {{"shards", Zada().GetRequiredShardsToStarUp(), haveShards, [] { return Zada().GetShards(); }}},
        [] { return Zada().IsReadyToStarUp(); }, [] { return Zada().TryStarUp(); });
  }
  // All stars have been gone through by now. With this many shards, a refusal is not for want of
  // shards.
  haveShards(10'000);
  Row("one star more: {}, {}", Zada().IsReadyToStarUp(), Zada().TryStarUp());
  const GearPtr sword = OwnGear(ItemSlot::Weapon);
  sword->Equip();
  // Returns a reference, so that the same lambda both sets the count and reads it.
  const auto blueprints = []() -> int& { return Gears().blueprints[0]->amount; };
  for (int i = 0; i < 3; i++) {
    Buy(
        fmt::format("level {} of a weapon", sword->level + 1),
        {Gold(sword->GetGoldAmountToLevelUp()),
         {"blueprints", sword->GetBlueprintCountToLevelUp(), [&](int value) { blueprints() = value; },
          [&] { return blueprints(); }}},
        [] { return Gears().CanUpgradeAnyEquippedItem() && Gears().CanUpgradeAnyItem(); },
        [&sword] {
          // Whether the weapon was levelled up is seen from its level, before and after.
          const int before = sword->level;
          sword->LevelUp();
          return sword->level > before;
        });
  }
  Saved<ConvertedPlayerData>().level = 3;
  const TalentsData& talents = Saved<TalentsData>();
  Saved<FeatureUnlockData>().newFeaturePopupUpgradesComplete = true;
  for (const int missing : {1, 0}) {
    // One gold short first, then the exact price of the first talent. The flag is read after
    // CheckAllTutorials has looked at the new balance.
    Wallet().gold = static_cast<float>(talents.talentGroupData[0]->talents[0].price - missing);
    Saved<TutorialData>().CheckAllTutorials();
    Row("the lesson about talents with {} gold: {}", Wallet().gold, Saved<TutorialData>().showPermanentUpgradeTutorial);
  }
  // The menu is asked about any upgrade at all, while the purchase is for this one talent.
  for (const int talent : {0, 1, 2}) {
    Buy(
        fmt::format("talent {}", talent + 1), {Gold(talents.talentGroupData[0]->talents[talent].price)},
        [&] { return talents.CanBuyAnyPermanentUpgrade(); },
        [&] { return talents.talentGroupData[0]->PurchaseTalent(talent); });
  }
  for (const ChestKind kind :
       {ChestKind::Silver, ChestKind::Mega, ChestKind::Enchanted, ChestKind::SmallHero, ChestKind::MegaHero}) {
    for (const bool isSeveral : {false, true}) {
      if (Chests::PriceOf(kind, isSeveral) == 0) continue;  // this chest opens with keys alone

      // The empty braces in place of `may` leave the word about an offer out of these rows.
      Buy(fmt::format("{}{} chest", isSeveral ? "several of " : "", EnumName(kind)),
          {Gems(Chests::PriceOf(kind, isSeveral))}, {}, [&] { return Chests::TryBuy(kind, isSeveral, kReason); });
    }
  }
  // Only the price is asked for here. The changed amount stays in the record, so this has to come
  // after the chests were bought above.
  for (const int several : {1, 0}) {
    Saved<EnchantedChestData>().remoteData.multipleChestAmount = several;
    Row("{} enchanted chests at once: {} gems", several, Chests::PriceOf(ChestKind::Enchanted, true));
  }
  // Price and expense both come from the remote configuration, so the attempts stay at the border
  // if the energy for a run changes.
  Buy(
      "a run",
      {{"energy", SaveLoadManager::remoteConfigData().energyPerPlay,
        [](int value) { More().energy = static_cast<float>(value); }, [] { return More().energy; }}},
      [] { return More().CanPlay(); },
      [] { return More().TrySpendEnergy(kReason, SaveLoadManager::remoteConfigData().energyPerPlay); });
  for (const TokenType type : {TokenType::REVIVE, TokenType::NIGHTGUARD, TokenType::REROLL}) {
    Buy(EnumName(type),
        {{"tokens", 2, [type](int value) { More().tokens[type] = value; }, [type] { return More().GetToken(type); }}},
        {}, [type] { return More().TrySpendToken(kReason, type, 2); });
  }

  auto& stages = Saved<StageProgressData>();
  Row("bosses' rewards");
  for (const int wave : {0, 29, 30, 31, 59, 60, 89, 90}) {
    // Both are put back for each wave count, so that rewards gained in the row before do not count
    // as taken already.
    stages.lastUnlockedStage = stages.currentReward = 0;
    stages.stageProgress[0] = wave;
    // Each call that returns true is one reward gained; the first false ends the count.
    int count = 0;
    while (stages.GainBossRewards()) count++;
    Row("  after {} waves: {}", wave, count);
  }
  Row("how far he must have come");
  // Makes the given stage the last one unlocked and builds the list of attempts anew, with one
  // entry per stage and 0 for all stages but this one.
  const auto open = [&stages](int stage, int attempts) {
    stages.lastUnlockedStage = stage;
    auto& counts = Saved<TrackingEventData>().stageAttempts;
    counts = engine::List<int>::New();
    for (int i = 0; i < SaveLoadManager::Refs().GetStageCount(); i++) counts.Add(i == stage ? attempts : 0);
  };
  for (const auto& [type, feature] : SaveLoadManager::remoteFeatureData().features) {
    // Goes through the stages from the lowest and, within a stage, from no attempts upwards, and
    // stops at the first pair that opens the feature. The text doubles as the sign to stop both
    // loops. "never" means not within 12 stages and 99 attempts on each.
    std::string first;
    for (int stage = 0; stage < 12 && first.empty(); stage++) {
      for (int attempts = 0; attempts < 100 && first.empty(); attempts++) {
        open(stage, attempts);
        if (FeatureUnlockData::FeatureUnlockCondition(type))
          first = fmt::format("stage {}, run {}", stage + 1, attempts);
      }
    }
    Row("  {}: {}", EnumName(type), first.empty() ? "never" : first);
  }
  Row("what a blueprint of the lowest slot counts");
  for (const int amount : {49, 50, 99, 100, 999, 1000, 9999, 10000}) {
    for (const auto& each : Gears().blueprints) each->amount = amount;
    // One slot gets 40 more than the others, so that the weights have something to work on: 49 of
    // each makes 89 here.
    Gears().blueprints[3]->amount = amount + 40;
    const engine::Random::Scope luck(1);
    BlueprintData::Drop sum{};
    // Twenty drops are added up, since a single one would show more of its luck than of the
    // weights. The seed is the same for each amount, so the rows differ by the amounts owned.
    for (int i = 0; i < 20; i++) {
      const BlueprintData::Drop drop = BlueprintData::GetRandomBlueprintDrop(50);
      for (size_t slot = 0; slot < sum.size(); slot++) sum[slot] += drop[slot];
    }
    std::string drops;
    for (const int each : sum) drops += " " + std::to_string(each);
    Row("  {} of each, 40 more boots:{}", amount, drops);
  }
  ExpectGolden("thresholds", told);
}

}  // namespace
