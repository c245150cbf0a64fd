#pragma once

class GameEntity;
struct ActiveSkillData;

// What a spell or weapon of the hero is worth at its level, with his present statistics. These values are written again
// at each new level, and whenever his statistics change.
namespace SkillStatistics {

const ActiveSkillData& DataOf(const GameEntity& skill);
double Damage(const GameEntity& skill);
float Cooldown(const GameEntity& skill);
float CritChance(const GameEntity& skill);

}  // namespace SkillStatistics
