#include "menu/offers/OfferCheck.h"

#include <fmt/format.h>

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/content/Template.h"
#include "engine/data/ToJson.h"
#include "menu/offers/OfferPopup.h"
#include "partners/brennet/EventRhythm.h"
#include "player/offers/OffersData.h"
#include "player/rewards/IBaseIAPProduct.h"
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
    if (!IsSold(offer)) return;
    if (isAtHome) CheckAsset("IconId", offer.IconId);
    CheckWorth(offer);
  }

 private:
  void Tell(const std::string& fault) { faults.push_back(place + ": " + fault); }
  void CheckAsset(const char* field, const engine::AssetRef& asset) {
    if (!engine::Assets::Exists(asset.Path())) Tell(fmt::format("{}: '{}' names no asset", field, asset.Path()));
  }

  static bool IsSold(const OfferSettings& offer) {
    if (!offer.IapID.empty() || offer.OfferGroup == OfferData::kRevive) return true;
    const std::string& popup = offer.PrefabId.Path();
    return engine::Assets::Exists(popup) &&
           engine::Assets::Load<engine::Template>(popup)->Prototype().Get<OfferPopup>();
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
