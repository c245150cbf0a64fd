/*
 * Opens a meter entity with the skill's name, level and start time, and on closing stamps its end
 * and adds its damage to the skill's total.
 */
#include "run/spells/DamageMeters.h"

#include "ecs/Contexts.h"

namespace DamageMeters {

void Open(Contexts& contexts, GameEntity& skill, int level) {
  GameStateEntity& meter = *contexts.gameState.CreateEntity();
  meter.isDpsMeter(true);
  meter.AddId(meter.creationIndex());
  meter.AddLevel(level);
  meter.AddStartTime(contexts.gameState.time().value);
  meter.AddName(skill.name().value);
  meter.AddDamage(0);
  // The skill now points to the new meter, so close the old one first, or its damage is missing
  // from the total.
  skill.ReplaceDpsMeterId(meter.id().value);
}

void Close(Contexts& contexts, GameEntity& skill) {
  if (!skill.hasDpsMeterId()) return;
  const auto meter = GetEntityWithId(contexts.gameState, skill.dpsMeterId().value);
  meter->AddEndTime(contexts.gameState.time().value);
  const double before = skill.hasTotalDamageDone() ? skill.totalDamageDone().value : 0;
  skill.ReplaceTotalDamageDone(before + meter->damage().value);
}

}  // namespace DamageMeters
