#pragma once
#include "engine/ui/Text.h"
#include "player/offers/OfferData.h"
#include "ui/CustomPopup.h"
#include "ui/UITimer.h"
#include "ui/items/RewardRow.h"

class IBaseIAPProduct;

// Sells an offer: a picture with a small story, what it is worth, what is in it, what it costs. Each offer has a popup
// of its own, assets/popups/offer-….json.
class OfferPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Text> titleText, offerObj;              // the second is a sentence below the goods
  engine::Ref<engine::SceneObject> valueObject, discountObj;  // badges
  engine::Ref<engine::Text> valueText, discountText;
  engine::Ref<UITimer> countdownPanelObj;
  engine::Ref<RewardRow> rewardContainer;
  engine::Ref<engine::SceneObject> former;
  engine::Ref<engine::Text> discountedText, priceText;

  std::string group;  // of the offer that it shows

  void Start() override;
  void Open() override;
  void OnBuyButtonPressed();
  RECORD_OF(OfferPopup, CustomPopup, titleText, offerObj, valueObject, discountObj, valueText, discountText,
            countdownPanelObj, rewardContainer, former, discountedText, priceText, group)
  ACTIONS_OF(OfferPopup, CustomPopup, OnBuyButtonPressed)

 private:
  void Show(const OfferData& offer, const IBaseIAPProduct& product);
};
