#include <cmath>
#include <functional>

#include "Golden.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/Random.h"
#include "engine/data/Text.h"
#include "player/Diary.h"
#include "player/PlayerTest.h"
#include "player/Records.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/EconomyFormulas.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/heroes/HeroesData.h"
#include "player/items/MakeGear.h"
#include "player/progress/AdData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TalentsData.h"
#include "player/rewards/Chests.h"
#include "run/state/GameStateSaveData.h"

using engine::Json;

namespace {

constexpr auto kReason = ContextCategory::Mail;

// What a player may do with what he owns, in any order, also when he can't. DealsTest tells all of each deed once; here
// golden/life.txt has what it changes after others, without what publisher and screens are told.
class LongLifeTest : public PlayerTest {
 protected:
  LongLifeTest() {
    UseSteadyNumbers();
    Step(20);  // loads all heroes
    diary.Begin(now);
    Wallet().GainGold(kReason, 20'000), Wallet().GainGem(kReason, 1000), Wallet().GainRune(kReason, 100);
    Find(6);
  }
  // The values with which he begins a run.
  static Json Strength() {
    const BaseStats& stats = Gears().RecalculateAndGetBaseStats();
    return Json::Object{{"attack", std::round(stats.attackPower * 10) / 10},
                        {"health", std::round(stats.maxHealth * 10) / 10},
                        {"speed", stats.movementSpeed},
                        {"dodge", stats.dodge},
                        {"shorterCooldowns", stats.cooldownReduction},
                        {"armor", stats.damageReduction},
                        {"healing", stats.healthRegen},
                        {"reach", stats.lootRadius},
                        {"experience", stats.xpMultiplier},
                        {"luck", stats.critChance},
                        {"overcharge", Gears().overchargeDuration},
                        {"enchantedPieces", Gears().hexSetBonusCount},
                        {"isNaked", Gears().isNaked}};
  }
  void Do(const char* name, const std::function<void()>& deed) {
    const Json before = Strength();
    const size_t known = diary.Text().size();
    diary.Do(name, deed);
    for (const std::string_view line : engine::Split(std::string_view(diary.Text()).substr(known), '\n')) {
      const bool isForOthers = line.starts_with("  tells") || line.starts_with("  says") ||
                               line.starts_with("  hears") || line.starts_with("  TrackingEventData");
      if (!isForOthers && !line.empty()) life += std::string(line) + "\n";
    }
    life += TellChanges(before, Strength(), "is");
  }
  int Any(int count) { return chance.Range(0, count); }
  GearPtr AnyGear() {
    const GearList all = Gears().GetAllGear();
    return all.IsEmpty() ? MakeGear(ItemSlot::Ring) : all[Any(all.Count())];
  }
  static GearsData& Gears() { return Saved<GearsData>(); }
  static CurrencyData& Wallet() { return Saved<CurrencyData>(); }
  static StageProgressData& Stages() { return Saved<StageProgressData>(); }
  Hero& AnyHero() {
    const auto& types = Saved<HeroesData>().AvailableHeroTypes();
    return *Saved<HeroesData>().GetHero(types[Any(types.Count())]);
  }
  void Find(int pieces) {
    for (int i = 0; i < pieces; i++) {
      const auto rarity = static_cast<ItemRarity>(Any(3) + Any(4));
      const auto slot = static_cast<ItemSlot>(Any(GearsData::kSlots));
      const int level = 1 + Any(4), kind = Any(Gear::kEnchantedArchetype + 1);
      const int grade = Any(EconomyFormulas::subRarities[static_cast<size_t>(rarity)] + 1);
      MakeGear(slot, rarity, level, kind, grade)->Gain(kReason);
    }
  }
  // Fuses pieces that fit, and now and then some that don't.
  void Fuse() {
    const bool isCareful = Any(5) > 0;
    for (const GearPtr& main : Gears().GetAllGear()) {
      if (main->GetCumRarity() >= EconomyFormulas::GetMaxCumRarity()) continue;
      const int needed = EconomyFormulas::mergeItemCount[static_cast<size_t>(main->GetCumRarity())];
      GearList partners = GearList::New();
      for (const GearPtr& each : Gears().GetAllGear(2)) {
        if (partners.Count() == needed) break;
        if (each != main && (each->CanBeMergedTo(*main) || !isCareful)) partners.Add(each);
      }
      if (partners.Count() == needed && Any(2) == 0) return Gears().FuseGear(main, partners);
    }
  }
  static void BuyTalent(int later) {
    const auto& groups = Saved<TalentsData>().talentGroupData;
    int group = 0;
    while (groups[group]->totalPurchased > TalentGroupData::kMajor) group++;
    groups[group]->PurchaseTalent(groups[group]->totalPurchased + later);
  }
  void Play() {
    const int stage = std::min(Any(4), Stages().GetLastUnlockedStageIndex()), waves = 10 * Any(10);
    const bool isWon = waves >= 60 && Any(2) == 0;
    if (!Saved<SecondaryCurrencyData>().TrySpendEnergy(ContextCategory::StartStage, 5)) return;
    auto& run = Saved<GameStateSaveData>();
    run.stageId = stage;
    run.waveCount = isWon ? 90 : waves;
    run.goldCollected = 10 * Any(100);
    run.silverKeysCollected = Any(2), run.goldKeysCollected = Any(2);
    Stages().GainEndGameRewards(run, isWon);
    Stages().UpdateStageProgress(stage, run.waveCount);
    SaveLoadManager::ReInitializeGameStateSaveData();
  }

  engine::DateTime now = engine::DateTime::Of(2026, 12, 24, 12);
  engine::RandomGenerator chance{1};
  Diary diary;
  std::string life;
};

TEST_F(LongLifeTest, EachDeedChangesWhatItShould) {
  constexpr ChestKind kChests[] = {ChestKind::Silver, ChestKind::Mega, ChestKind::Enchanted, ChestKind::SmallHero,
                                   ChestKind::MegaHero};
  constexpr RewardedType kAdverts[] = {RewardedType::Energy, RewardedType::GoldFree, RewardedType::SmallChest,
                                       RewardedType::Gold};
  const auto advert = [&]() -> RewardedAdData& { return Saved<AdData>().GetRewardedAdData(kAdverts[Any(4)]); };
  const std::pair<const char*, std::function<void()>> deeds[] = {
      {"plays", [&] { Play(); }},
      {"plays again", [&] { Play(); }},
      {"takes rewards for bosses", [] { Stages().GainBossRewards(); }},
      {"finds gear", [&] { Find(1 + Any(3)); }},
      {"finds more of it", [&] { Find(1 + Any(3)); }},
      {"wears some", [&] { AnyGear()->Equip(); }},
      {"takes some off", [&] { AnyGear()->Unequip(); }},
      {"fills a slot", [&] { Gears().AutoEquipGear(Any(GearsData::kSlots)); }},
      {"improves a piece", [&] { AnyGear()->LevelUp(); }},
      {"improves one as far as it goes", [&] { AnyGear()->LevelUpAll(); }},
      {"salvages one", [&] { AnyGear()->Salvage(); }},
      {"salvages all", [] { Gears().SalvageAllGear(); }},
      {"downgrades one", [&] { AnyGear()->Downgrade(); }},
      {"fuses", [&] { Fuse(); }},
      {"fuses again", [&] { Fuse(); }},
      {"merges all", [] { Gears().MergeAll(Gears().unequippedGears); }},
      {"finds blueprints", [&] { Gears().GainBluePrint(static_cast<ItemSlot>(Any(GearsData::kSlots)), 1 + Any(9)); }},
      {"earns gold", [&] { Wallet().GainGold(kReason, 500 * Any(9)); }},
      {"earns gems and runes", [&] { Wallet().GainGem(kReason, 50 * Any(9)), Wallet().GainRune(kReason, 5 * Any(9)); }},
      {"gets keys",
       [&] {
         const auto key = std::make_shared<ItemKey>();
         key->subType = Any(kKeyKinds), key->amount = 1 + Any(2);
         key->Gain(kReason);
       }},
      {"opens chests", [&] { Chests::TryOpenWithKeys(kChests[Any(5)]); }},
      {"buys chests", [&] { Chests::TryBuy(kChests[Any(5)], Any(3) == 0, ContextCategory::SmallChest); }},
      {"opens the chest at home", [] { Chests::TryOpenMetaChest(); }},
      {"finds shards", [&] { AnyHero().GainShards(kReason, 30 * Any(9)); }},
      {"stars a hero", [&] { AnyHero().TryStarUp(); }},
      {"trains one", [&] { AnyHero().TryLevelUp(); }},
      {"trains one as far as it goes", [&] { AnyHero().TryLevelUpAll(); }},
      {"salvages a hero", [&] { AnyHero().Salvage(); }},
      {"chooses one", [&] { AnyHero().Select(); }},
      {"buys the next talent", [&] { BuyTalent(0); }},
      {"wants a later one", [&] { BuyTalent(1 + Any(2)); }},
      {"learns", [&] { Saved<ConvertedPlayerData>().GainXp(kReason, 100 * Any(9)); }},
      {"sees what he has learned", [] { Saved<ConvertedPlayerData>().ShowAllXp(); }},
      {"watches an advert", [&] { advert().TryShowAd({}, [] { Wallet().GainGold(kReason, 1); }); }},
      {"takes what is free", [&] { advert().TryFree(true); }},
      {"waits",
       [&] {
         now = now.AddSeconds(600 * Any(60));
         ServerTimeController::SetServerTime(now);
         Saved<SecondaryCurrencyData>().CheckEnergyTimer();
       }},
      {"comes back", [] { SaveLoadManager::SaveAllDirty(), SaveLoadManager::Initialize(); }}};
  for (int i = 0; i < 250; i++) {
    const auto& [name, deed] = deeds[Any(std::size(deeds))];
    Do(name, [&] {
      engine::Random::Seed(i);
      deed();
    });
  }
  ExpectGolden("life", life);
}

}  // namespace
