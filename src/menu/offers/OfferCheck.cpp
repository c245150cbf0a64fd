#include "menu/offers/OfferCheck.h"

#include <fmt/format.h>

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/texts/LanguageManager.h"
#include "engine/content/Template.h"
#include "engine/data/ToJson.h"
#include "menu/offers/OfferPopup.h"
#include "partners/brennet/EventRhythm.h"
#include "player/offers/OffersData.h"
#include "player/rewards/IBaseIAPProduct.h"
#include "player/rewards/RewardData.h"
#include "ui/buying/ShippedGoods.h"

using brennet::EventRhythm;

namespace {

class OfferCheck {
 public:
  std::vector<std::string> faults;

  void Check(const std::string& where, const OfferSettings& offer) {
    place = where;
    if (offer.ConditionType == OfferConditionType::None || offer.ConditionValue < 1)
      Tell("without a condition it comes on the first evening");
    const bool isAtHome = offer.OfferGroup != OfferData::kRevive;
    if (isAtHome) CheckAsset("PrefabId", offer.PrefabId);
    if (offer.TitleIsKey) CheckText(offer.Title);
    if (offer.SubTitleIsKey) CheckText(offer.SubTitle);
    if ((offer.OfferGroup == OfferData::kRewardMeter) == offer.RewardedMeterRewards.IsEmpty())
      Tell("RewardedMeterRewards: the group RewardMeter needs some, and no other has any");
    CheckStops(offer.RewardedMeterRewards);
    const OfferPopup* popup = PopupOf(offer);
    if (popup && popup->group != offer.OfferGroup)
      Tell(fmt::format("PrefabId: OfferPopup.group is '{}': its popup would sell that instead", popup->group));
    if (!popup && offer.IapID.empty() && isAtHome) return;  // it sells nothing
    if (isAtHome) CheckAsset("IconId", offer.IconId);
    CheckWorth(offer);
  }

 private:
  void Tell(const std::string& fault) { faults.push_back(place + ": " + fault); }
  void CheckAsset(const char* field, const engine::AssetRef& asset) {
    if (!engine::Assets::Exists(asset.Path())) Tell(fmt::format("{}: '{}' names no asset", field, asset.Path()));
  }

  void CheckText(const std::string& key) {
    if (LanguageManager::GetEnglishString(key).empty()) Tell("there is no text '" + key + "'");
  }

  // The meter of adverts couldn't open, or a stop's reward would never come.
  void CheckStops(const engine::List<RewardedMeterReward>& stops) {
    int before = 0;
    for (const RewardedMeterReward& each : stops) {
      if (each.adCount <= before)
        Tell(fmt::format("RewardedMeterRewards: adCount {} isn't more than {}", each.adCount, before));
      before = each.adCount;
      if (each.reward.GetRewardData(0, false).GetItemsToShow().IsEmpty())
        Tell(fmt::format("RewardedMeterRewards: after {} adverts there is no reward", each.adCount));
    }
  }

  // Null when it shows no offers.
  static const OfferPopup* PopupOf(const OfferSettings& offer) {
    const std::string& path = offer.PrefabId.Path();
    return engine::Assets::Exists(path) ? engine::Assets::Load<engine::Template>(path)->Prototype().Get<OfferPopup>()
                                        : nullptr;
  }

  void CheckWorth(const OfferSettings& offer) {
    const auto product = goods.Find(offer.IapID), former = goods.Find(offer.ReferenceIapID);
    if (!product) return Tell("IapID: services/store has no '" + offer.IapID + "'");
    const double worth = goods.WorthOf(*product, 0);
    Compare("ExtraValuePercentage", offer.ExtraValuePercentage, worth);
    Compare("DiscountPercentage", offer.DiscountPercentage, 100 - 100 * 100 / worth);
    if (former) Compare("ReferenceIapID", former->GetReferencePrice(), goods.PriceSingly(*product, 0));
    if (!former && !offer.ReferenceIapID.empty())
      Tell("ReferenceIapID: services/store has no '" + offer.ReferenceIapID + "'");
  }
  void Compare(const char* field, double told, double real) {
    const std::string fault = ShippedGoods::FaultOf(told, real);
    if (!fault.empty()) Tell(fmt::format("{}: {}", field, fault));
  }

  const ShippedGoods goods;
  std::string place;
};

}  // namespace

std::vector<std::string> CheckOffers() {
  OfferCheck check;
  try {
    const auto& text = orvell::OrvellFramework::Settings().remoteOfferConfig;
    const auto config = engine::FromJsonText<RemoteOfferConfig>(text.value_or("{}"));
    config.CheckConfig();
    for (const auto& [name, offer] : config.OffersPool)
      check.Check("settings/framework: remoteOfferConfig: " + name, offer);
    for (const auto& [path, rhythm] : EventRhythm::AllOf(CalendarEvent::seasonalOffer)) {
      for (int i = 0; i < rhythm->CountTurns(); i++)
        check.Check(fmt::format("{}: turn {}", path, i + 1), engine::FromJson<OfferSettings>(rhythm->ConfigOf(i)));
    }
  } catch (const std::exception& e) {
    check.faults.push_back(std::string("offers: ") + e.what());
  }
  return std::move(check.faults);
}
