#pragma once

class GameEntity;
struct ActiveSkillData;

// What a spell or weapon that the hero owns is worth at its level, with his statistics of the moment. Whoever writes
// these values takes them from here: at a new level, and whenever the hero changes.
namespace SkillStatistics {

const ActiveSkillData& DataOf(const GameEntity& skill);
double Damage(const GameEntity& skill);
float Cooldown(const GameEntity& skill);
float CritChance(const GameEntity& skill);

}  // namespace SkillStatistics
