#include "ui/items/ItemPictures.h"

#include "base/content/CustomResourceManager.h"
#include "player/items/Gear.h"

void ItemPictures::Show(const ItemPtr& item, engine::LivePicture* background, engine::LivePicture* icon,
                        const engine::AssetRef& frame) {
  last = std::make_shared<const ItemPtr>(item);
  item->GetSprite(PutOn(icon));
  if (frame.IsValid()) return CustomResourceManager::LoadAsset<engine::Sprite>(frame, PutOn(background));
  // A joker uses the background of its rarity, like all gear: its own one would repeat its picture.
  if (const auto* gear = dynamic_cast<const Gear*>(item.get())) {
    gear->Gear::GetBackgroundSprite(PutOn(background));
  } else {
    item->GetBackgroundSprite(PutOn(background));
  }
}

SpriteAction ItemPictures::PutOn(engine::LivePicture* where) const {
  where->sprite = nullptr;
  return [asked = std::weak_ptr(last),
          where = engine::Ref<engine::LivePicture>(where)](std::shared_ptr<const engine::Sprite> sprite) {
    if (!asked.expired() && where) where->sprite = std::move(sprite);
  };
}
