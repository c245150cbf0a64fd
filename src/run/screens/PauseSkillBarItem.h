#pragma once
#include "engine/core/Component.h"
#include "engine/core/List.h"
#include "engine/ui/Image.h"
#include "run/screens/SkillTile.h"

class GameEntity;

// A skill of the hero, with a star for each of its levels; or a free place.
class PauseSkillBarItem final : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> skill;  // everything that shows only when there is a skill
  engine::Ref<SkillTile> tile;             // either `tile` or `icon` shows the skill
  engine::Ref<engine::Image> icon;
  engine::List<engine::Ref<engine::Image>> stars;
  engine::AssetRef starEmpty, starFilled;
  engine::Ref<engine::SceneObject> evolveHolder;  // shows behind fused spells, and behind a weapon at its last level

  void SetSkillInfo(const GameEntity& entity);
  void SetFree() { skill->SetActive(false); }
  RECORD(PauseSkillBarItem, skill, (tile, Optional()), (icon, Optional()), stars, starEmpty, starFilled,
         (evolveHolder, Optional()))

 private:
  void SetStars(int targetLevel, int maxLevel);
};
