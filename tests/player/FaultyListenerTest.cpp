#include "engine/core/Log.h"
#include "player/PlayerTest.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/CustomEventTracker.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TalentsData.h"

namespace {

struct FaultyQuest : std::enable_shared_from_this<FaultyQuest> {
  void Count(CustomEventType, int, bool) { throw engine::Error("a quest is broken"); }
};

// Screens listen to the player's records. One that throws must not cost him his purchase.
class FaultyListenerTest : public PlayerTest {
 protected:
  FaultyListenerTest() {
    Spoil(CurrencyData::OnNotEnough, CurrencyData::OnGoldGained, CurrencyData::OnGoldSpent, CurrencyData::OnRuneSpent,
          CurrencyData::OnGemGained, CurrencyData::OnGemSpent, CurrencyData::OnKeyGained,
          SecondaryCurrencyData::OnEnergyGained, SecondaryCurrencyData::OnEnergySpent,
          SecondaryCurrencyData::OnBossRushEnergyGained, SecondaryCurrencyData::OnBossRushEnergySpent,
          StageProgressData::OnStageUnlocked, ConvertedPlayerData::OnLevelUp, ConvertedPlayerData::OnXPGained,
          Hero::OnHeroSelected, Hero::OnHeroDeSelected, Hero::OnShardGained, Hero::OnShardSpent, Hero::OnLevelUp,
          Hero::OnStarUp, Hero::OnUnlock, Hero::OnSalvage);
    for (int i = 0; i <= static_cast<int>(CustomEventType::BeatDailyExtremeXTimes); i++) {
      CustomEventTracker::Subscribe(static_cast<CustomEventType>(i), quest.get(), &FaultyQuest::Count);
    }
    SaveLoadManager::SaveAllDirty();
  }

  template <class... Events>
  static void Spoil(Events&... events) {
    (events->Add({}, [](const auto&...) { throw engine::Error("a screen is broken"); }), ...);
  }

  static CurrencyData& Wallet() { return Saved<CurrencyData>(); }
  static Hero& Zada() { return *Saved<HeroesData>().GetHero(HeroType::Zada); }

  std::shared_ptr<FaultyQuest> quest = std::make_shared<FaultyQuest>();
  engine::Log::Capture log;
};

TEST_F(FaultyListenerTest, RewardsArriveWhole) {
  const auto key = std::make_shared<ItemKey>();
  ConvertedPlayerData::CollectRewards(
      ContextCategory::Mail,
      {std::make_shared<Currency>(ItemType::Gold, 70), std::make_shared<Currency>(ItemType::Gem, 8),
       std::make_shared<Currency>(ItemType::Energy, 9), key,
       std::make_shared<HeroShard>(HeroType::Zada, HeroRarity::Apprentice, 4),
       std::make_shared<Currency>(ItemType::Xp, 1)},
      true);
  StartAgain();
  EXPECT_EQ(Wallet().gold, 70);
  EXPECT_EQ(Wallet().gem, 8);
  EXPECT_EQ(Saved<SecondaryCurrencyData>().energy, 39);
  EXPECT_EQ(Wallet().silverKeys.Count(), 1);
  EXPECT_EQ(Zada().GetShards(), 4);
  EXPECT_EQ(Saved<ConvertedPlayerData>().xp, 1);
}

TEST_F(FaultyListenerTest, WhatIsPaidIsGiven) {
  Wallet().gold = Wallet().runes = 1'000'000;
  Saved<ConvertedPlayerData>().level = 3;
  EXPECT_TRUE(Saved<TalentsData>().talentGroupData[0]->PurchaseTalent(0));
  Zada().GainShards(ContextCategory::Mail, 500);
  EXPECT_TRUE(Zada().TryStarUp());
  EXPECT_TRUE(Zada().TryLevelUp());
  const GearPtr gear = Gear::GetRandomGear();
  gear->Gain(ContextCategory::Mail);
  gear->level = 5;
  Saved<GearsData>().SalvageGear(gear, false);
  const float gold = Wallet().gold;
  StartAgain();
  EXPECT_TRUE(Saved<TalentsData>().talentGroupData[0]->IsTalentPurchased(0));
  EXPECT_EQ(Zada().GetStars(), 1);
  EXPECT_EQ(Zada().GetLevel(), 2);
  EXPECT_EQ(Saved<HeroesData>().GetCurrentHeroType(), HeroType::Zada);
  EXPECT_EQ(Wallet().gold, gold);
  EXPECT_EQ(Saved<GearsData>().unequippedGears[0]->level, 1);
}

TEST_F(FaultyListenerTest, AStageStaysOpen) {
  Saved<StageProgressData>().UpdateStageProgress(0, 90);
  StartAgain();
  EXPECT_EQ(Saved<StageProgressData>().GetLastUnlockedStageIndex(), 1);
  EXPECT_EQ(Saved<StageProgressData>().GetCurrentStageIndex(), 1);
  EXPECT_EQ(Saved<StageProgressData>().GetStageProgress(0), 90);
}

}  // namespace
