#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Image.h"

class GameEntity;

// A skill's picture on a tile in the colour of its element, by which players recognise it.
class SkillTile final : public engine::Component {
 public:
  using Needs = engine::Image;
  engine::Ref<engine::Image> icon;
  engine::Ref<engine::SceneObject> shimmer;         // shows on fused spells
  engine::AssetRef fire, frost, lightning, arcane;  // tiles for spells, by their element
  engine::AssetRef passive, evolved;                // tiles for passive skills and for fused spells

  void Show(const GameEntity& skill);
  void Show(const engine::AssetRef& tile, const engine::AssetRef& picture);  // for anything but a skill, such as gold
  RECORD(SkillTile, icon, shimmer, fire, frost, lightning, arcane, passive, evolved)

 private:
  const engine::AssetRef& TileOf(const GameEntity& skill) const;
};
