#include "engine/core/Random.h"
#include "player/PlayerTest.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/EconomyFormulas.h"
#include "player/items/MakeGear.h"

using Formulas = EconomyFormulas;

namespace {

class GearConservationTest : public PlayerTest {
 protected:
  static GearsData& Gears() { return Saved<GearsData>(); }

  // In common pieces: how many have gone into one of that grade.
  static int64_t WorthOf(ItemRarity rarity, int grade) {
    if (rarity == ItemRarity::Common) return 1;
    const auto below = static_cast<ItemRarity>(static_cast<int>(rarity) - 1);
    const int highest = Formulas::subRarities[static_cast<size_t>(below)];
    const auto step = static_cast<size_t>(Formulas::GetCumRarity(below, highest));
    const int64_t partner = WorthOf(below, Formulas::mergeRequiresSameGrade[step] ? highest : 0);
    return (WorthOf(below, highest) + Formulas::mergeItemCount[step] * partner) *
           (1 + Formulas::GetJokerAmount(rarity, grade));
  }
  // Gold, pieces, and blueprints of each slot, including what went into gear.
  static std::array<int64_t, 2 + GearsData::kSlots> Wealth() {
    std::array<int64_t, 2 + GearsData::kSlots> sums{static_cast<int64_t>(Saved<CurrencyData>().gold)};
    for (const GearPtr& gear : Gears().GetAllGear()) {
      sums[0] += gear->GetSalvageGoldYield();
      sums[1] += WorthOf(gear->rarity, gear->subRarity);
      sums[2 + static_cast<size_t>(gear->slot)] += gear->GetSalvageBlueprintYield();
    }
    for (const auto& stack : Gears().jokers) sums[1] += stack->amount * WorthOf(stack->rarity, 0);
    for (const auto& stack : Gears().blueprints) sums[2 + static_cast<size_t>(stack->slot)] += stack->amount;
    return sums;
  }

  int Any(int count) { return chance.Range(0, count); }
  void Fuse(const GearPtr& main) {
    if (main->GetCumRarity() >= Formulas::GetMaxCumRarity()) return;
    GearList partners = Gears().GetAllGear(2);
    partners.RemoveWhere([&](const GearPtr& each) { return each == main || !each->CanBeMergedTo(*main); });
    while (partners.Count() > Formulas::mergeItemCount[static_cast<size_t>(main->GetCumRarity())]) {
      partners.RemoveAt(Any(partners.Count()));
    }
    Gears().FuseGear(main, partners);
  }
  void DoAnything() {
    const GearList all = Gears().GetAllGear();
    const GearPtr gear = all[Any(all.Count())];
    switch (Any(20)) {
      case 0:
        return Gears().SalvageAllGear();
      case 1:
        return Gears().MergeAll(all);
      case 2:
      case 3:
        return gear->Salvage();
      case 4:
      case 5:
        return Gears().DowngradeGear(gear);
      case 6:
      case 7:
        return gear->equipped ? gear->Unequip() : gear->Equip();
      case 8:
      case 9:
      case 10:
        return Fuse(gear);
      default:
        return gear->LevelUp();
    }
  }

  engine::RandomGenerator chance{1};
};

// Whatever is done with gear, in any order.
TEST_F(GearConservationTest, NothingIsLostAndNothingComesOfNothing) {
  for (int life = 0; life < 10; life++) {
    SaveLoadManager::Initialize();
    for (int i = 0; i < 60; i++) {
      const int rarity = Any(3) + Any(4);
      OwnGear(static_cast<ItemSlot>(Any(3)), static_cast<ItemRarity>(rarity), 1, Any(2),
              Any(Formulas::subRarities[static_cast<size_t>(rarity)] + 1));
    }
    for (int slot = 0; slot < GearsData::kSlots; slot++) Gears().GainBluePrint(static_cast<ItemSlot>(slot), 300);
    Saved<CurrencyData>().GainGold(ContextCategory::Null, 100'000);
    const auto before = Wealth();
    for (int deed = 0; deed < 300; deed++) {
      DoAnything();
      ASSERT_EQ(Wealth(), before) << "life " << life << ", deed " << deed;
    }
  }
}

}  // namespace
