#include "ui/ItemPictures.h"

void ItemPictures::Show(const ItemPtr& item, engine::LivePicture* background, engine::LivePicture* icon) {
  last = std::make_shared<const ItemPtr>(item);
  Load(item, &Item::GetBackgroundSprite, background);
  Load(item, &Item::GetSprite, icon);
}

void ItemPictures::Load(const ItemPtr& item, void (Item::*get)(const SpriteAction&) const,
                        engine::LivePicture* where) const {
  where->sprite = nullptr;
  ((*item).*get)([asked = std::weak_ptr(last),
                  where = engine::Ref<engine::LivePicture>(where)](std::shared_ptr<const engine::Sprite> sprite) {
    if (!asked.expired() && where) where->sprite = std::move(sprite);
  });
}
