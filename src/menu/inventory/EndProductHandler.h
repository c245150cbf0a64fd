#pragma once
#include "engine/core/Tween.h"
#include "engine/ui/Image.h"
#include "menu/inventory/EndProductDetailsHandler.h"
#include "ui/items/UIItem.h"

// The new piece: it comes out of the light, the hammer strikes it, and what got better follows line by line.
class EndProductHandler final : public engine::Component {
 public:
  engine::Ref<UIItem> uiItem;
  engine::Ref<engine::Text> rarityTitle, endProductNameTmp, endProductLevelTmp, rarityBonusText, rarityDescText;
  engine::Ref<engine::Image> statisticIcon;
  engine::AssetRef attack, health;         // pictures for `statisticIcon`
  engine::Ref<engine::Image> rarityImage;  // lies behind the bonus of the new rarity
  engine::Ref<engine::SceneObject> newMark, confetti;
  engine::List<engine::Ref<engine::Graphic>> colored;  // light in the colour of its rarity
  engine::Ref<engine::Graphic> wholeScreen;            // light in that colour over everything, from Epic on
  engine::List<engine::Ref<EndProductDetailsHandler>> endProductDetailsHandlers;
  engine::Map<ItemRarity, engine::Color> colors = engine::Map<ItemRarity, engine::Color>::New();
  engine::Map<ItemRarity, engine::AssetRef> raritySprites = engine::Map<ItemRarity, engine::AssetRef>::New();

  void Init(const EndProductData& data, const Gear& mainGear);
  engine::Sequence PlaySequence();
  void Strike();
  void ShowBonus();
  RECORD(EndProductHandler, uiItem, rarityTitle, endProductNameTmp, endProductLevelTmp, rarityBonusText, rarityDescText,
         statisticIcon, attack, health, rarityImage, newMark, confetti, colored, wholeScreen, endProductDetailsHandlers,
         colors, raritySprites)
  ACTIONS(EndProductHandler, Strike, ShowBonus)

 private:
  bool isNewRarity = false, isGreat = false;
};
