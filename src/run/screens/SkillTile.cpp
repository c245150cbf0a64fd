#include "run/screens/SkillTile.h"

#include "ecs/Contexts.h"
#include "engine/content/Template.h"
#include "player/skills/Elements.h"
#include "player/skills/EntityUtils.h"
#include "run/state/GameConfigData.h"

COMPONENT(SkillTile);

namespace {

// Passive skills have no type.
const engine::AssetRef& Choose(const SkillTile& tiles, SkillType skill) {
  if (skill == SkillType::count) return tiles.passive;
  if (EntityUtils::IsEvolved(skill)) return tiles.evolved;
  switch (ElementOf(skill)) {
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

}  // namespace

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
  return Choose(*this, GameConfigData::Of(skill).skillType);
}

engine::AssetRef TileOf(SkillType spell) {
  return Choose(*engine::Assets::Load<engine::Template>("screens/skill-tile")->Prototype().Get<SkillTile>(), spell);
}
