#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "player/items/Item.h"
#include "ui/items/ItemPictures.h"

struct ItemMarks {
  bool isWorn = false;      // shows the slot in the upper left corner
  bool canImprove = false;  // shows an arrow
  bool isNews = false;      // shows a badge
};

// A kit/item: a piece of gear, a stack, whatever the player has, as a button. It shows its rarity, its picture and its
// level or amount.
class ItemTile final : public engine::Component {
 public:
  engine::Ref<engine::LivePicture> background, icon;
  engine::Ref<engine::Text> text;
  engine::Ref<engine::Image> slotIcon;
  engine::Ref<engine::SceneObject> worn, arrow, notifGo;

  engine::List<engine::AssetRef> raritySprites;  // frames of gear, by its grade

  // tile->Show(gear, {.isWorn = gear->equipped, .canImprove = gear->CanLevelUp()});
  void Show(const ItemPtr& shown, const ItemMarks& marks = {});
  void UpdateText();  // writes the level or the amount
  const ItemPtr& GetItem() const { return item; }
  RECORD(ItemTile, background, icon, text, slotIcon, worn, arrow, notifGo, raritySprites)

 private:
  ItemPtr item;
  ItemPictures pictures;
};
