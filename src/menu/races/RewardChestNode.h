#pragma once
#include <functional>

#include "engine/ui/Timelines.h"
#include "menu/races/ChestTip.h"
#include "ui/CustomButton.h"

// A chest on the road of a shared goal, with the way that leads to it: races/chest-node.
class RewardChestNode final : public engine::Component {
 public:
  using Needs = engine::Timelines;  // "locked", "ready" and "open"; "burst" as it opens
  engine::Ref<engine::Image> chestImage, sliderImage;
  engine::AssetRef normalChestSprite, specialChestSprite;
  engine::Ref<engine::Text> requiredCollectableText;
  engine::Ref<ChestTip> tooltip;

  struct Chest {
    float fillAmount = 0;    // of the way to it
    bool isSpecial = false;  // the last one
    bool isCollected = false, isCollectable = false;
    int requiredCollectableAmount = 0;
    ItemList items;
  };
  // `collect`: a tap on it while it can be opened. It says whether that has happened.
  void Initialize(const Chest& shown, std::function<bool()> collect);
  void OnClick();
  RECORD(RewardChestNode, chestImage, sliderImage, normalChestSprite, specialChestSprite, requiredCollectableText,
         tooltip)
  ACTIONS(RewardChestNode, OnClick)

 private:
  Chest chest;
  std::function<bool()> onCollected;
};
