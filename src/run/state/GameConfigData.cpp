#include "run/state/GameConfigData.h"

#include "ecs/Contexts.h"

const SkillData& GameConfigData::Of(const GameEntity& skill) {
  return Contexts::sharedInstance().config.gameConfig().value->GetLearned(skill.name().value);
}
