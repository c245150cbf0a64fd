/*
 * Fills the saved records of a player in one go, partly through the methods that gain, buy and
 * level up, partly by setting fields directly. Gold is set before gear and talents are paid for
 * from it. Gear is drawn at random, so two calls need not give the same pieces.
 */
#include "player/RichPlayer.h"

#include "base/save/SaveLoadManager.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TalentsData.h"

void GrowRich() {
  auto& wallet = Saved<CurrencyData>();
  auto& gears = Saved<GearsData>();
  Saved<StageProgressData>().UpdateStageProgress(0, 90);
  Saved<StageProgressData>().UpdateStageProgress(1, 65);
  Saved<ConvertedPlayerData>().GainXp(ContextCategory::EndStage, 3000);
  wallet.gold = 1e6f;
  wallet.gem = 500;
  wallet.runes = 300;
  for (int slot = 0; slot < GearsData::kSlots; slot++) {
    // Blueprints come before the two pieces of the slot, because levelling gear up costs
    // blueprints as well as gold.
    gears.GainBluePrint(static_cast<ItemSlot>(slot), 20);
    for (int i = 0; i < 2; i++) {
      const GearPtr gear = Gear::GetRandomGear();
      gear->slot = static_cast<ItemSlot>(slot);
      // The slot number serves as rarity too, so pieces of different slots differ in rarity.
      gear->rarity = static_cast<ItemRarity>(slot);
      gears.AddGear(gear, true);
      gear->LevelUp();
      // The second piece stays unequipped, as a spare.
      if (i == 0) gear->Equip();
    }
  }
  gears.GainJoker(ItemSlot::Ring, ItemRarity::Epic, 3);
  for (int kind = 0; kind < kKeyKinds; kind++) {
    const auto key = std::make_shared<ItemKey>();
    key->subType = kind;
    wallet.GainKey(ContextCategory::Mail, key);
  }
  Saved<HeroesData>().GetHero(HeroType::Zada)->GainShards(ContextCategory::Mail, 500);
  Saved<HeroesData>().GetHero(HeroType::Zada)->TryStarUp();
  for (int i = 0; i < 5; i++) Saved<TalentsData>().talentGroupData[0]->PurchaseTalent(i);
  Saved<SecondaryCurrencyData>().GainToken(TokenType::REVIVE, 3);
  Saved<SecondaryCurrencyData>().eventCollectables["pumpkin"] = 5;
  Saved<SecondaryCurrencyData>().towerOfFortuneTickets["tower"] = 2;
  Saved<StageProgressData>().endGameFlowItems = {std::make_shared<Currency>(ItemType::Gold, 50)};
}
