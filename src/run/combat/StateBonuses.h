#pragma once
#include <vector>

#include "ecs/Contexts.h"
#include "ecs/System.h"

// What lasts for a while, and what the hero gains meanwhile: situations, such as being low on health, in which his
// perks help him, and timed buffs (`TimedBuffs`). The table in the .cpp has a row for each.

// Ten times a second: which situations he is in, and whose time has come to an end.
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

// Gives him what a row is worth when it begins, and takes it back when it ends. The player is told of both.
class StateBonusSystem final : public ecs::System {
 public:
  explicit StateBonusSystem(Contexts& contexts);
  void Execute() override;

 private:
  struct Row {
    bool wasOn = false;
    float nextWord = 0;
  };
  Contexts& contexts;
  std::vector<Row> rows;
};
