#include "menu/inventory/TokenInventory.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/texts/CalcUtils.h"
#include "engine/data/Numbers.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/heroes/HeroesData.h"
#include "player/items/ItemKinds.h"
#include "player/progress/FeatureUnlockData.h"
#include "ui/Rows.h"
#include "ui/items/RewardTile.h"

COMPONENT(TokenInventory);

// The tokens of features that are open, also those that the player has none of.
ItemList TokenInventory::GetItems() {
  const auto& features = Saved<FeatureUnlockData>();
  const bool hasNightGuard =
      orvell::OrvellFramework::Settings().idleEarningsEnabled && features.newFeaturePopupIdleEarningsComplete;
  ItemList all = ItemList::New();
  for (const TokenType type : {TokenType::REVIVE, TokenType::NIGHTGUARD, TokenType::REROLL}) {
    if (type == TokenType::NIGHTGUARD && !hasNightGuard) continue;
    const auto token = std::make_shared<Token>();
    token->subType = type;
    token->amount = Saved<SecondaryCurrencyData>().GetToken(type);
    all.Add(token);
  }
  if (!features.newFeaturePopupHeroComplete) return all;
  all.Add(std::make_shared<Currency>(ItemType::Rune, engine::ToInt(Saved<CurrencyData>().runes)));
  for (const HeroType type : Saved<HeroesData>().AvailableHeroTypes()) {
    if (const Hero* hero = Saved<HeroesData>().GetHero(type)) {
      all.Add(std::make_shared<HeroShard>(type, hero->GetRarity(), hero->GetShards()));
    }
  }
  return all;
}

void TokenInventory::Open() {
  const ItemList all = GetItems();
  Rows::Fill<RewardTile>(items, "screens/gear-bag-item", all.Count(), [&all](RewardTile& tile, int index) {
    tile.Show(all[index], false);
    tile.amountText->SetText(CalcUtils::FormatNumber(all[index]->GetAmount()));
  });
  DropDownMenu::Open();
}
