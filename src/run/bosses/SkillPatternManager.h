#pragma once
#include "engine/core/List.h"

// A step of a boss's pattern.
struct SkillPattern {
  int index = 0;    // which of the boss's skills comes
  float delay = 0;  // seconds that the boss waits before this step; fewer when it is angry
};

// In which order a boss uses its skills. All bosses of a stage have the same pattern.
namespace SkillPatternManager {

// A hard pattern uses two of the boss's skills, any other one the first alone.
engine::List<SkillPattern> GetSkillPattern(bool isHard, int stage);

}  // namespace SkillPatternManager
