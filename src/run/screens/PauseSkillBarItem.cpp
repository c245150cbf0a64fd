#include "run/screens/PauseSkillBarItem.h"

#include "ecs/Contexts.h"
#include "run/state/GameConfigData.h"

COMPONENT(PauseSkillBarItem);

void PauseSkillBarItem::SetSkillInfo(const GameEntity& entity) {
  const SkillData& data = GameConfigData::Of(entity);
  const bool isEvolved = entity.isEvolveSkill();
  skill->SetActive(true);
  if (evolveHolder) evolveHolder->SetActive(isEvolved || (entity.isInitialSkill() && entity.isMaxed()));
  tile ? tile->Show(entity) : icon->SetPicture(data.iconRef);
  SetStars(isEvolved ? 0 : entity.level().value, isEvolved ? 1 : data.maxLevel);
}

void PauseSkillBarItem::SetStars(int targetLevel, int maxLevel) {
  for (int i = 0; i < stars.Count(); i++) {
    stars[i]->Object().SetActive(i < maxLevel);
    stars[i]->SetPicture(i <= targetLevel ? starFilled : starEmpty);
  }
}
