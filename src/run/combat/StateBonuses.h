#pragma once
#include <vector>

#include "ecs/Contexts.h"
#include "ecs/System.h"

// What the hero gains as long as something lasts: a situation, such as being low on health, or a buff. The table in the
// .cpp has a row for each. The player is told when it begins and when it ends.
//
// Whoever lets it run in a run (flow/RootSystems.cpp) must end the buffs, too: nothing does so yet.
class StateBonusSystem final : public ecs::System {
 public:
  explicit StateBonusSystem(Contexts& contexts);
  void Execute() override;

 private:
  Contexts& contexts;
  std::vector<bool> wasOn;  // by row
};
