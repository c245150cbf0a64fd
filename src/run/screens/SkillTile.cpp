#include "run/screens/SkillTile.h"

#include "ecs/Contexts.h"
#include "run/state/GameConfigData.h"

COMPONENT(SkillTile);

void SkillTile::Show(const GameEntity& skill) {
  Show(TileOf(skill), GameConfigData::Of(skill).signRef);
  shimmer->SetActive(skill.isEvolveSkill());
}

void SkillTile::Show(const engine::AssetRef& tile, const engine::AssetRef& picture) {
  Get<engine::Image>()->SetPicture(tile);
  icon->SetPicture(picture);
  shimmer->SetActive(false);
}

const engine::AssetRef& SkillTile::TileOf(const GameEntity& skill) const {
  if (skill.isEvolveSkill()) return evolved;
  if (!skill.isActive()) return passive;
  return skill.isFire() ? fire : skill.isFrost() ? frost : skill.isLightning() ? lightning : arcane;
}
