#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// The camera's entity holds how far away it is (the z of its Offset); the run controller moves its rig after the hero.
// What is on the screen and where enemies appear follow from that distance.
class CameraInitializeSystem final : public ecs::System {
 public:
  explicit CameraInitializeSystem(Contexts& contexts) : contexts(contexts) {}
  void Initialize() override;

 private:
  Contexts& contexts;
};

// Goes to the distance that somebody asked for by `GameContext::SetZoomCamera`.
class CameraZoomSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit CameraZoomSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasZoomCamera(); }
  void React(const std::vector<GameEntity*>& requests) override;

 private:
  Contexts& contexts;
};
