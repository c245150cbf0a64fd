#pragma once
#include <vector>

#include "ecs/Contexts.h"
#include "ecs/System.h"

// What lasts for a while, and what the hero gains meanwhile: situations in which his perks help him, such as being low
// on health, and timed buffs (`TimedBuffs`). The table in the .cpp has a row for each.

// Checks ten times a second which situations the hero is in, and which buffs have run out.
class TimedChecksSystem final : public ecs::System {
 public:
  explicit TimedChecksSystem(Contexts& contexts);
  void Execute() override;

 private:
  void CheckSituations();
  void EndBuffs(float now);

  Contexts& contexts;
  ecs::GroupOf<GameEntity> enemies, buffs;
};

// Gives the hero the bonuses of a row when it begins, and takes them back when it ends. Floating texts tell the player.
class StateBonusSystem final : public ecs::System {
 public:
  explicit StateBonusSystem(Contexts& contexts);
  void Execute() override;

 private:
  struct Row {
    bool wasOn = false;
    float nextNews = 0;  // until then a change isn't told
  };
  Contexts& contexts;
  std::vector<Row> rows;
};
