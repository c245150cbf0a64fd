#pragma once
#include <vector>

#include "base/sounds/SfxManager.h"
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Plays a sound for as long as an ultimate lasts.
class UltiLoopSystem final : public ecs::System {
 public:
  explicit UltiLoopSystem(Contexts& contexts);
  void Execute() override;
  void TearDown() override;

 private:
  struct Loop {
    SoundEvent begin, end;
    ecs::GroupOf<GameEntity> sources;
    bool isHeard = false;
    void Turn(bool isOn);
  };
  std::vector<Loop> loops;
};
