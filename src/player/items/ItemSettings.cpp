#include "player/items/ItemSettings.h"

#include "base/content/CustomResourceManager.h"
#include "engine/content/Assets.h"
#include "engine/draw/Sprite.h"

ASSET(ItemSettings);

void ItemArchetype::GetSprite(const SpriteAction& action, int quality) const {
  CustomResourceManager::LoadAsset<engine::Sprite>(mainSpriteRefs[quality], action);
}
