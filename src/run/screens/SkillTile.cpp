#include "run/screens/SkillTile.h"

#include "ecs/Contexts.h"
#include "run/flow/GameConfigData.h"

COMPONENT(SkillTile);

void SkillTile::Show(const GameEntity& skill) {
  Get<engine::Image>()->SetPicture(TileOf(skill));
  icon->SetPicture(GameConfigData::Of(skill).signRef);
  shimmer->SetActive(skill.isEvolveSkill());
}

const engine::AssetRef& SkillTile::TileOf(const GameEntity& skill) const {
  if (skill.isEvolveSkill()) return evolved;
  if (!skill.isActive()) return passive;
  return skill.isFire() ? fire : skill.isFrost() ? frost : skill.isLightning() ? lightning : arcane;
}
