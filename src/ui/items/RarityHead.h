#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "player/items/Gear.h"
#include "ui/items/ItemTile.h"

// A kit/head: what a popup is about, in the colour of its rarity.
class RarityHead final : public engine::Component {
 public:
  engine::Ref<engine::Image> face, ribbon;
  engine::Ref<ItemTile> tile;
  engine::Ref<engine::Text> title, rarity, value;
  engine::Map<ItemRarity, engine::Color> colors = engine::Map<ItemRarity, engine::Color>::New();

  // `words` are shown largest: the effect, such as "<sprite name=emoji/red-heart> +640".
  void Show(const GearPtr& gear, const std::string& words);
  // For things other than gear, such as a hero; `tile` has the picture.
  void Show(ItemRarity color, const std::string& name, const std::string& rarityName, const std::string& words);
  RECORD(RarityHead, face, ribbon, tile, title, rarity, value, colors)
};
