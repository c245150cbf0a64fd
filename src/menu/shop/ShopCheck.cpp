#include "menu/shop/ShopCheck.h"

#include <fmt/format.h>

#include <cmath>
#include <cstdlib>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/content/Template.h"
#include "menu/shop/DailyOffersData.h"
#include "menu/shop/RouletteData.h"
#include "menu/shop/StageOffers.h"
#include "player/config/GameSettings.h"
#include "player/economy/MetaConverter.h"
#include "player/rewards/IBaseIAPProduct.h"
#include "player/rewards/RewardData.h"
#include "ui/buying/CurrencyShopItem.h"
#include "ui/buying/ShippedGoods.h"

namespace {

struct Check {
  std::vector<std::string> faults;
  const ShippedGoods goods;

  // "+35%": so many more gems for a dollar than in the smallest pack, rounded down to 5.
  void CheckGems() {
    constexpr double kStep = 5;
    for (const auto& each : goods.GemPacks()) {
      CheckPicture(*each);
      const double least = ShippedGoods::GemsForADollar(*goods.GemPacks()[0]);
      const std::string* told = each->GetProperties().Find("dealAmount");
      const double more = (ShippedGoods::GemsForADollar(*each) / least - 1) * 100;
      const double honest = std::floor(more / kStep) * kStep;
      if (!told || std::stod(*told) <= honest) continue;
      faults.push_back(fmt::format("services/store: {}: it promises {}%, but has {}%", each->GetId(), *told, honest));
    }
  }

  // A pack beyond the last picture would look like the largest one.
  void CheckPicture(const IBaseIAPProduct& gemPack) {
    const auto kit = engine::Assets::Load<engine::Template>("kit/pack");
    const int pictures = kit->Prototype().Get<CurrencyShopItem>()->gemSprites.Count();
    const std::string index = gemPack.GetProperties().Get("iconIndex");
    if (std::atoi(index.c_str()) < pictures) return;
    faults.push_back(fmt::format("services/store: {}: there is no picture {}: iconIndex counts from 0 to {}",
                                 gemPack.GetId(), index, pictures - 1));
  }

  void CheckValue(const std::string& place, const std::string& id, int told, int stage) {
    const auto product = goods.Find(id);
    if (!product) return faults.push_back(fmt::format("{}: services/store has no '{}'", place, id));
    Compare(place, told, goods.WorthOf(*product, stage));
  }

  // Each offer has a whole price and a whole amount, whatever stage the player has reached.
  void CheckDailyOffers(const RemoteDailyOfferData& config) {
    for (const auto& [group, offers] : config.CopyOfferGroups()) {
      for (const DailyOfferPtr& offer : offers) CheckDailyOffer(*offer);
    }
  }
  void CheckDailyOffer(DailyOfferItemData& offer) {
    const auto tell = [&](const std::string& what) {
      faults.push_back(fmt::format("settings/framework: dailyOfferConfig: group {}: {} {}: {}", offer.group,
                                   engine::EnumName(offer.key), offer.value, what));
    };
    if (offer.weight <= 0) tell("without a weight it is never offered");
    for (offer.stageId = 0; offer.stageId < SaveLoadManager::Refs().GetStageCount(); offer.stageId++) {
      if (!offer.IsSound()) return tell(fmt::format("less than one, or free, at stage {}", offer.stageId + 1));
    }
  }

  // An offer whose key was forgotten looks like one of energy: only the text tells.
  void CheckKeys(const std::string& dailyOffers) {
    const engine::Json config = engine::Json::Parse(dailyOffers);
    for (const auto& [group, offers] : config.Find("offerGroups")->AsObject()) {
      for (const engine::Json& each : offers.AsList()) {
        if (each.Find("key")) continue;
        faults.push_back(
            fmt::format("settings/framework: dailyOfferConfig: group {}: {} has no 'key'", group, each.ToText()));
      }
    }
  }

  void CheckPrizes(const RouletteSettings& config) {
    const std::pair<const char*, engine::List<RouletteItemData>> tables[] = {
        {"freeProducts", config.freeProducts},
        {"rewardedProducts", config.rewardedProducts},
        {"iapProducts", config.iapProducts}};
    for (const auto& [name, prizes] : tables) {
      for (int i = 0; i < prizes.Count(); i++) {
        if (prizes[i].weight > 0) continue;
        faults.push_back(fmt::format(
            "settings/framework: rouletteConfig: {}: without a weight nobody wins the prize {}", name, i + 1));
      }
    }
  }

  // "x3": what a golden spin brings on average, against its price in gems.
  void CheckRoulette(const RouletteSettings& config) {
    if (config.valueTagPreset == 0 || !config.goldenWithGem) return;
    double gems = 0, total = 0;
    for (const RouletteItemData& each : config.iapProducts) {
      const ItemList items = each.reward.GetRewardData(0, false).GetItemsToGain();
      gems += each.weight * static_cast<double>(MetaConverter::ConvertItemsToGem(items, 1));
      total += each.weight;
    }
    Compare("settings/framework: rouletteConfig: valueTag", 100 * config.valueTag,
            100 * gems / total / config.gemValue);
  }

  void Compare(const std::string& place, double told, double real) {
    const std::string fault = ShippedGoods::FaultOf(told, real);
    if (!fault.empty()) faults.push_back(fmt::format("{}: {}", place, fault));
  }
};

template <class T>
T Read(Check& check, const std::optional<std::string>& text, const char* name) {
  try {
    T config = engine::FromJsonText<T>(text.value_or("{}"));
    config.CheckConfig();
    return config;
  } catch (const std::exception& e) {
    check.faults.push_back(fmt::format("settings/framework: {}: {}", name, e.what()));
    return {};
  }
}

}  // namespace

std::vector<std::string> CheckShop() {
  Check check;
  check.CheckGems();
  const auto& settings = orvell::OrvellFramework::Settings();
  const auto packs = Read<RemoteStageOffersData>(check, settings.stageOfferConfig, "stageOfferConfig").StageOffers;
  for (int stage = 0; stage < packs.Count(); stage++) {
    const StageOfferData& pack = packs[stage];
    if (pack.IapID.empty()) continue;
    check.CheckValue(fmt::format("settings/framework: stageOfferConfig: stage {}", stage + 1), pack.IapID,
                     pack.ValuePercentage, stage);
  }
  const auto offers = Read<RemoteDailyOfferData>(check, settings.dailyOfferConfig, "dailyOfferConfig");
  check.CheckDailyOffers(offers);
  if (!offers.offerGroups.IsEmpty()) check.CheckKeys(*settings.dailyOfferConfig);
  const auto roulette = Read<RouletteSettings>(check, settings.rouletteConfig, "rouletteConfig");
  check.CheckPrizes(roulette);
  check.CheckRoulette(roulette);
  return check.faults;
}
