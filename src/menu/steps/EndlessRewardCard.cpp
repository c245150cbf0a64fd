#include "menu/steps/EndlessRewardCard.h"

#include "base/settings/OrvellFramework.h"
#include "engine/ui/Timelines.h"

COMPONENT(EndlessRewardCard);

void EndlessRewardCard::Initialize(const EndlessRewardItemData& itemData, bool isClaimable) {
  shown = itemData;
  rewards->Show(shown.GetItemsToShow());
  const bool isAdvert = shown.purchaseType == PurchaseType::RewardedAd;
  button->Object().SetActive(!isAdvert);
  rewardedButton->Object().SetActive(isAdvert);
  const std::string price = orvell::OrvellFramework::GetLocalizedProductPriceString(shown.productId);
  for (engine::Text* each : {button->text.Get(), priceLater.Get()}) {
    shown.purchaseType == PurchaseType::Paid ? each->SetText(price) : each->SetKey("ui_free");
  }
  if (isAdvert) priceLater->SetText("<sprite name=ui/video>");
  Need<engine::Timelines>()->Play(isClaimable ? "claimable" : "locked").Complete();
}

void EndlessRewardCard::Unlock() { Need<engine::Timelines>()->Play("unlock"); }
