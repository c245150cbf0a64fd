#include "base/save/SaveLoadManager.h"
#include "menu/shell/GoNow.h"
#include "menu/shop/StorePanel.h"
#include "player/progress/AdData.h"
#include "player/rewards/IBaseIAPProduct.h"
#include "ui/Rows.h"
#include "ui/buying/CurrencyShopItem.h"

namespace {

constexpr const char* kPack = "kit/pack";

bool IsAvailable(RewardedType type) { return Saved<AdData>().GetRewardedAdData(type).IsAvailable(); }

QUEST_PLACE(
    Gems, .kinds = {MakeXIAP}, .panel = 0, .open = [] { (*StorePanel::instance)->GoToCategory(StoreSection::Gems); });
QUEST_PLACE(
    Gold, .kinds = {ClaimGoldXTimes}, .panel = 0,
    .open = [] { (*StorePanel::instance)->GoToCategory(StoreSection::Gold); });

}  // namespace

// Packs of gems, for money.
class GemCategory final : public StoreCategory {
 public:
  bool HasItems() const override { return !CurrencyShopItem::SortProducts("store").empty(); }
  void Fill() override {
    const auto packs = CurrencyShopItem::SortProducts("store");
    Rows::Fill<CurrencyShopItem>(block, kPack, static_cast<int>(packs.size()), [&](CurrencyShopItem& card, int index) {
      card.InitializeGemItem(packs[static_cast<size_t>(index)], IapMenu::SHOP);
    });
  }
  RECORD_OF(GemCategory, StoreCategory)
};
COMPONENT(GemCategory);

// Packs of gold, for gems.
class GoldCategory final : public StoreCategory {
 public:
  void Fill() override {
    Rows::Fill<CurrencyShopItem>(block, kPack, CurrencyShopItem::kGoldPacks,
                                 [](CurrencyShopItem& card, int index) { card.Initialize(index, IapMenu::SHOP); });
  }
  StoreNews GetNews() const override {
    return IsAvailable(RewardedType::GoldFree) ? StoreNews::Free
           : IsAvailable(RewardedType::Gold)   ? StoreNews::Advert
                                               : StoreNews::None;
  }
  RECORD_OF(GoldCategory, StoreCategory)
};
COMPONENT(GoldCategory);
