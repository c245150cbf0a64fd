#include "run/spells/SkillStatistics.h"

#include "ecs/Contexts.h"
#include "run/state/GameConfigData.h"

namespace {

const GameEntity& Hero() { return *Contexts::sharedInstance().game.playerEntity(); }

}  // namespace

namespace SkillStatistics {

const ActiveSkillData& DataOf(const GameEntity& skill) {
  return GameConfigData::Get(Contexts::sharedInstance().config.gameConfig().value->activeSkillDatas,
                             skill.name().value);
}

double Damage(const GameEntity& skill) {
  const double part = skill.hasDamageMultiplier() ? skill.damageMultiplier().value : 1;  // 1 unless it has evolved
  return DataOf(skill).GetDamage(skill.level().value) * Hero().damageMultiplier().value * part;
}

float Cooldown(const GameEntity& skill) {
  return DataOf(skill).cooldown[skill.level().value] * (1 - Hero().cooldownReduction().value);
}

float CritChance(const GameEntity& skill) {
  return Hero().critChance().value + static_cast<float>(DataOf(skill).critChance[skill.level().value]);
}

}  // namespace SkillStatistics
