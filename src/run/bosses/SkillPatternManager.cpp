/*
 * Picks one of three fixed step lists for the difficulty, with the draw tied to the stage number.
 */
#include "run/bosses/SkillPatternManager.h"

#include "engine/core/Random.h"

using engine::Random;
using Pattern = std::vector<SkillPattern>;

namespace {

const Pattern kNormal[] = {{{0, 3}, {0, 3}, {0, 6}, {0, 2}}, {{0, 2}, {0, 4}}, {{0, 3}, {0, 3}, {0, 1}, {0, 6}}};
const Pattern kHard[] = {{{0, 3}, {0, 2}, {1, 1}, {0, 4}, {1, 2}, {1, 1}, {0, 2}, {1, 1}},
                         {{1, 1}, {0, 2}, {1, 3}, {1, 4}, {0, 3}, {0, 2}},
                         {{0, 2}, {1, 2}, {0, 6}, {1, 2}}};

}  // namespace

engine::List<SkillPattern> SkillPatternManager::GetSkillPattern(bool isHard, int stage) {
  const Random::Scope ofStage(stage);
  // Both tables need three rows, because the draw gives row 0, 1 or 2 whichever table is used.
  return engine::List<SkillPattern>((isHard ? kHard : kNormal)[Random::Range(0, 3)]);
}
