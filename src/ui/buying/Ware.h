#pragma once
#include <string>
#include <vector>

#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/PriceButton.h"
#include "ui/buying/Sale.h"
#include "ui/items/ItemPictures.h"

// Something for sale as a card, kit/ware: its picture stands in light, and its price is its foot. Called again it shows
// what has changed.
//   ware.Show("ui/rarity-legendary", "ui/gold-1");
//   ware.amountText->SetText("2,500");
//   ware.Sell({.with = PayWith::Gems, .price = 50, .category = ContextCategory::GoldPack, .give = &GiveGold});
//
// A tap pays. What is bought flies from the card, which rests until that has landed, and as long as somebody hammers
// on it. When the price changes, a quick thumb still means the one before: nothing is paid until it has paused.
class Ware final : public engine::Component {
 public:
  engine::Ref<engine::Image> bgImage, iconImage;
  engine::Ref<engine::LivePicture> itemFrame, itemIcon;   // in their place, for an item with its own pictures
  engine::Ref<engine::LivePicture> itemSheet, sheetIcon;  // a blueprint's paper: no frame, it lies on the card
  engine::AssetRef sheetCard;
  engine::Ref<engine::Text> amountText;  // how much of it, or what it is
  engine::Ref<engine::Image> dealTag;
  engine::Ref<engine::Text> dealText;
  engine::Ref<PriceButton> buyButton;
  engine::Ref<CustomButton> adButton, freeGo;
  engine::AssetRef freeButton, adFreeButton;              // pictures: costs nothing, costs an advert alone
  engine::Ref<engine::SceneObject> film;                  // on that button
  engine::Ref<engine::Text> word;                         // likewise
  engine::Ref<engine::SceneObject> nonFreeGo;             // the buttons with a price
  engine::Ref<engine::SceneObject> freeGlowImage, beams;  // shine around what costs nothing
  engine::Ref<engine::SceneObject> dealGo, notifGo;
  engine::Ref<engine::SceneObject> claimed, claimedText;
  engine::Color praise{1, 0.66f, 0.16f, 1}, discount{1, 0.27f, 0.34f, 1};  // of the tag

  void Show(const engine::AssetRef& card, const engine::AssetRef& picture);
  void Show(const ItemPtr& item);  // with its amount, or its name if there is one
  // A word at its corner, such as "-20%": a text's key and its value.
  void Tag(const std::string& key, int value = 0, bool isPraise = false);
  void HideTag();

  // How it is paid: in one way, or also by an advert, whose button then stands beside the price. `ask` is called in
  // place of paying at once: a popup that asks, and calls Pay.
  using Ask = std::function<void(const Sale&)>;
  void Sell(const Sale& sale, Ask ask = nullptr) { SellFor({sale}, std::move(ask)); }
  void Sell(const Sale& sale, const Sale& advert) { SellFor({sale, advert}, nullptr); }
  void SellOut();  // it was taken: the card is stamped
  void Pay(const Sale& sale);

  void OnBuyButtonPressed() { Choose(0); }
  void OnAdButtonPressed() { Choose(1); }
  void OnFreeButtonPressed() { Choose(0); }
  void OnClaimedPressed();
  void Awake() override;
  void Update() override;
  RECORD(Ware, bgImage, iconImage, itemFrame, itemIcon, itemSheet, sheetIcon, sheetCard, amountText, dealTag, dealText,
         buyButton, adButton, freeGo, freeButton, adFreeButton, film, word, nonFreeGo, freeGlowImage, beams, dealGo,
         notifGo, claimed, claimedText, praise, discount)
  ACTIONS(Ware, OnBuyButtonPressed, OnAdButtonPressed, OnFreeButtonPressed, OnClaimedPressed)

 private:
  void SellFor(std::vector<Sale> ways, Ask ask);
  void ShowPrice();
  void ShowFree(bool isAdvert);
  void Shine(bool isFree);
  void Choose(size_t way);
  void LetFly(const ItemList& bought);
  void Rest();

  std::vector<Sale> sales;  // empty: nothing yet, or sold out
  Ask ask;
  ItemPictures pictures;
  bool hasChanged = false;  // its price, under the player's thumb
  int shownSecond = 0;      // of the wait for the next advert
};
