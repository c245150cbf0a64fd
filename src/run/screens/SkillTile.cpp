#include "run/screens/SkillTile.h"

#include "ecs/Contexts.h"
#include "engine/content/Template.h"
#include "player/skills/Elements.h"
#include "player/skills/EntityUtils.h"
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

engine::AssetRef TileOf(SkillType spell) {
  const auto card = engine::Assets::Load<engine::Template>("screens/skill-tile");
  const auto& tiles = *card->Prototype().Get<SkillTile>();
  if (EntityUtils::IsEvolved(spell)) return tiles.evolved;
  switch (ElementOf(spell)) {
    case SkillCategory::FIRE:
      return tiles.fire;
    case SkillCategory::FROST:
      return tiles.frost;
    case SkillCategory::LIGHTNING:
      return tiles.lightning;
    default:
      return tiles.arcane;
  }
}
