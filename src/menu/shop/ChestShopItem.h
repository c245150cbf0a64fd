#pragma once
#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/ui/Text.h"
#include "player/rewards/Chests.h"
#include "ui/CustomButton.h"
#include "ui/CustomTooltip.h"
#include "ui/PriceButton.h"

// A kind of chest as a card of the shop: what it may hold, and each way to open it. What a kind lacks is hidden.
class ChestShopItem final : public engine::Component {
 public:
  ChestKind kind = ChestKind::Silver;
  engine::Ref<engine::Text> description;
  engine::Ref<engine::Text> sure, surest;  // how many chests until such a piece is sure

  engine::Ref<CustomButton> advert, keys;
  engine::AssetRef keyPicture = "ui/key-silver";
  engine::Ref<PriceButton> buyOne, buySeveral;  // for gems

  engine::Ref<engine::SceneObject> info, inspect;
  engine::Ref<CustomTooltip> tip;  // the chance of each rarity, a line each

  void UpdateState();  // shows the present state

  void OnKeysPressed();
  void OnBuyPressed(bool isSeveral);
  void OnAdvertPressed();
  void OnInspectPressed();  // the best piece of the enchanted chest

  void OnEnable() override;
  void Update() override;
  void OnDisable() override;
  RECORD(ChestShopItem, kind, description, sure, surest, advert, keys, keyPicture, buyOne, buySeveral, info, inspect,
         tip)
  ACTIONS(ChestShopItem, OnKeysPressed, OnBuyPressed, OnAdvertPressed, OnInspectPressed)

 private:
  void ShowWords();
  void ShowWays();
  void ShowAdvert();
  int shownSecond = 0;  // of the wait for the next advert
};
