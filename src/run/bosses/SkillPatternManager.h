#pragma once
#include "engine/core/List.h"

// A step of a boss's pattern.
struct SkillPattern {
  int index = 0;    // which of the boss's skills
  float delay = 0;  // seconds that the boss waits before it; less when it is angry
};

// In which order a boss uses its skills. All bosses of a stage have the same pattern.
namespace SkillPatternManager {

// The hard ones use two skills, the others the first one alone.
engine::List<SkillPattern> GetSkillPattern(bool isHard, int stage);

}  // namespace SkillPatternManager
