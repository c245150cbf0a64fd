#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// The z of the camera entity's `Offset` is its distance; GameController moves the camera after the hero. What is on the
// screen and where enemies appear follow from that distance.
class CameraInitializeSystem final : public ecs::System {
 public:
  explicit CameraInitializeSystem(Contexts& contexts) : contexts(contexts) {}
  void Initialize() override;

 private:
  Contexts& contexts;
};

// Moves the camera to the distance that `GameContext::SetZoomCamera` has asked for.
class CameraZoomSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit CameraZoomSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasZoomCamera(); }
  void React(const std::vector<GameEntity*>& requests) override;

 private:
  Contexts& contexts;
};
