#pragma once
#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "player/items/Item.h"
#include "ui/CustomTooltip.h"
#include "ui/items/ItemPictures.h"

class Gear;

// Shows a reward: what it is and how much of it. A tap tells more.
class RewardTile final : public engine::Component {
 public:
  engine::Ref<engine::LivePicture> background, icon;
  engine::Ref<engine::Image> heap;  // in place of the icon where there is much of it
  engine::Map<ItemType, engine::AssetRef> heaps = engine::Map<ItemType, engine::AssetRef>::New();
  engine::Ref<engine::SceneObject> enchanted;  // marks gear of the enchanted set
  engine::Ref<engine::Graphic> sGradeImage;    // its frame, in a colour of its rarity
  engine::Ref<engine::Text> amountText;
  engine::Ref<engine::SceneObject> checkGo;  // the player has it
  engine::Ref<engine::Text> nameText;        // beside the picture
  engine::Ref<engine::Text> details;         // its name, and what it is good for
  engine::Ref<CustomTooltip> tip;            // shows both texts

  void Show(const ItemPtr& shown, bool isTaken);
  void OnClick();  // tells more: in the popup of such items, if there is one, or in the tooltip
  void Flow();     // lets it fly to where it is kept
  const ItemPtr& Shown() const { return item; }
  RECORD(RewardTile, background, icon, heap, heaps, (enchanted, Optional()), sGradeImage, amountText, checkGo,
         (nameText, Optional()), (details, Optional()), (tip, Optional()))
  ACTIONS(RewardTile, OnClick)

 private:
  engine::Task<> Guess(std::shared_ptr<Gear> riddle);

  ItemPtr item;
  ItemPictures pictures;
  engine::Task<> guessing;
};
