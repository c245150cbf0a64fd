#include "menu/steps/EndlessRewardIcon.h"

#include "menu/shell/HomeIcons.h"
#include "player/offers/EndlessRewardData.h"
#include "player/offers/OfferTriggers.h"
#include "ui/Popups.h"

COMPONENT(EndlessRewardIcon);

namespace {

constexpr const char *kFirst = "popups/steps-trail", *kSecond = "popups/steps-mine";

template <bool isV2>
bool IsThere() {
  return EndlessRewardData::Of(isV2).IsThere();
}
template <bool isV2>
bool IsFree() {
  return EndlessRewardData::Of(isV2).GetItemData(0).purchaseType == PurchaseType::Free;
}
template <bool isV2>
engine::DateTime End() {
  return EndlessRewardData::Of(isV2).GetCloseTime();
}
template <bool isV2>
bool CanForce(OfferTriggerType type) {
  return EndlessRewardData::Of(isV2).CanForce(type);
}

HOME_ICON(
    StepOffer, .picture = "ui/icon-trail", .name = "ui_steps_trail", .isThere = &IsThere<false>,
    .isWaiting = &IsFree<false>, .open = [] { Popups::Open(kFirst); }, .end = &End<false>,
    .look = "screens/offer-icon");
HOME_ICON(
    SecondStepOffer, .picture = "ui/icon-mine", .name = "ui_steps_mine", .isThere = &IsThere<true>,
    .isWaiting = &IsFree<true>, .open = [] { Popups::Open(kSecond); }, .end = &End<true>, .look = "screens/offer-icon");

UNASKED(StepOffer, .popup = kFirst, .feature = FeatureType::STEPOFFER, .canForce = &CanForce<false>, .gives = true);
UNASKED(SecondStepOffer, .popup = kSecond, .feature = FeatureType::STEPOFFER, .canForce = &CanForce<true>,
        .gives = true);

}  // namespace

void EndlessRewardIcon::Update() {
  if (!second.HasPassed()) return;
  for (const bool isV2 : {false, true}) EndlessRewardData::Of(isV2).Follow();
}
