#pragma once
#include "engine/world/Ground.h"

namespace engine {

// The light and the air over the ground that is shown, drawn once however many squares it has: warm around this object,
// dark in the corners of the view, rays from the upper left. One is enough: it goes with the hero.
class Daylight final : public Renderer {
 public:
  Ref<ParticleSystem> air;  // drifting leaves or snow, with the ground's own look
  float reach = 15;         // of the warm light

  void Update() override;
  void Draw() override;
  RECORD_OF(Daylight, Renderer, air, reach)

 private:
  Ref<const Ground> ground;
};

}  // namespace engine
