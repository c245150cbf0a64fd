#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Image.h"

// Shows on a card a skill with which the card's skill can fuse, and whether the hero has it.
class EvolveHint final : public engine::Component {
 public:
  engine::AssetRef defaultSprite, ownedSprite;
  engine::Ref<engine::Image> bg, icon;
  engine::Ref<engine::SceneObject> checkmark;

  void Initialize(bool owned, const engine::AssetRef& iconRef);
  RECORD(EvolveHint, defaultSprite, ownedSprite, bg, icon, checkmark)
};
