#pragma once
#include "engine/ui/Image.h"
#include "player/items/Item.h"

// Puts an item's own pictures on a tile as soon as they are loaded, but only those of the last one that was asked for.
class ItemPictures {
 public:
  // `frame` replaces the background of the item.
  void Show(const ItemPtr& item, engine::LivePicture* background, engine::LivePicture* icon,
            const engine::AssetRef& frame = {});

 private:
  SpriteAction PutOn(engine::LivePicture* where) const;
  std::shared_ptr<const ItemPtr> last;
};
