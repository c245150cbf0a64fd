#include "run/world/Footsteps.h"

#include "engine/world/Particles.h"

COMPONENT(Footsteps);

void Footsteps::Update() {
  auto* particles = Get<engine::ParticleSystem>();
  const engine::Vec3 now = Object().Position();
  const bool moves = !engine::AreEqual(now, place);
  if (moves != isMoving) moves ? particles->Play() : particles->Stop();
  isMoving = moves;
  place = now;
}
