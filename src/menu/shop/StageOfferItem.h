#pragma once
#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "menu/shop/StageOffers.h"
#include "ui/CustomButton.h"
#include "ui/items/RewardRow.h"

// The pack of a stage as a card, screens/stage-pack: its place, what is in it, what it is worth and its price.
class StageOfferItem final : public engine::Component {
 public:
  engine::Ref<engine::Image> bg;
  engine::List<engine::AssetRef> bgs;           // cards, by ColorPreset
  engine::Ref<engine::SceneObject> imageStand;  // the island stands there
  engine::Ref<engine::Text> titleText, dealText;
  engine::Ref<engine::SceneObject> dealGo;
  engine::Ref<engine::Image> bannerGo;
  engine::List<engine::AssetRef> banners;  // ribbons, by BannerType
  engine::Ref<engine::Text> bannerText;
  engine::Ref<RewardRow> rewards;
  engine::Ref<CustomButton> buyButton;

  void Initialize(const StageOffers::Offer& shown);
  void OnBuyButtonPressed();
  RECORD(StageOfferItem, bg, bgs, imageStand, titleText, dealText, dealGo, bannerGo, banners, bannerText, rewards,
         buyButton)
  ACTIONS(StageOfferItem, OnBuyButtonPressed)

 private:
  void ShowBanner(const StageOfferData& data);
  engine::Task<> ShowPlace();
  StageOffers::Offer offer;
  engine::Task<> loading;
};
