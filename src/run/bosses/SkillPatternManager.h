#pragma once
#include "engine/core/List.h"

// A step of a boss's pattern.
struct SkillPattern {
  int index = 0;    // which of his skills
  float delay = 0;  // seconds that he waits before it; less when he is angry
};

// In which order a boss uses his skills. All bosses of a stage have the same pattern.
namespace SkillPatternManager {

// The hard ones use two skills, the others his first one alone.
engine::List<SkillPattern> GetSkillPattern(bool isHard, int stage);

}  // namespace SkillPatternManager
