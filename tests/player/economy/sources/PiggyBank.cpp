#include "player/economy/Sources.h"

namespace sources {

// It only gives for money.
Source PiggyBank() {
  return {.name = "piggy bank",
          .opening = {.runs = 90},
          .reason = ContextCategory::PiggyBank,
          .take = Source::Every(1, {}),
          .isBuilt = true};
}

}  // namespace sources
