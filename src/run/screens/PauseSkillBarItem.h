#pragma once
#include "engine/core/Component.h"
#include "engine/core/List.h"
#include "engine/ui/Image.h"
#include "run/screens/SkillTile.h"

class GameEntity;

// A skill that the hero has, with a star for each of its levels; or a free place for one.
class PauseSkillBarItem final : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> skill;  // all that is seen when there is one
  engine::Ref<SkillTile> tile;             // one of both shows it
  engine::Ref<engine::Image> icon;
  engine::List<engine::Ref<engine::Image>> stars;
  engine::AssetRef starEmpty, starFilled;
  engine::Ref<engine::SceneObject> evolveHolder;  // seen behind two spells that became one, and a weapon at its top

  void SetSkillInfo(const GameEntity& entity);
  void SetFree() { skill->SetActive(false); }
  RECORD(PauseSkillBarItem, skill, (tile, Optional()), (icon, Optional()), stars, starEmpty, starFilled,
         (evolveHolder, Optional()))

 private:
  void SetStars(int targetLevel, int maxLevel);
};
