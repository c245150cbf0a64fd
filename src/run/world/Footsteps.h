#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"

// Emits particles while its object moves.
class Footsteps final : public engine::Component {
 public:
  void Update() override;
  RECORD(Footsteps)

 private:
  engine::Vec3 place{0};
  bool isMoving = false;
};
