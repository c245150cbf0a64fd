#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Image.h"

class GameEntity;

// A skill's picture on the tile of its element: how it is told from others at a glance.
class SkillTile final : public engine::Component {
 public:
  using Needs = engine::Image;
  engine::Ref<engine::Image> icon;
  engine::Ref<engine::SceneObject> shimmer;         // on two that became one
  engine::AssetRef fire, frost, lightning, arcane;  // tiles of spells, by their kind
  engine::AssetRef passive, evolved;                // tiles of passive skills, and of two spells that became one

  void Show(const GameEntity& skill);
  void Show(const engine::AssetRef& tile, const engine::AssetRef& picture);  // something else than a skill
  RECORD(SkillTile, icon, shimmer, fire, frost, lightning, arcane, passive, evolved)

 private:
  const engine::AssetRef& TileOf(const GameEntity& skill) const;
};
