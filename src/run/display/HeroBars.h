#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"

// How much health the hero has left, below his feet. It is shown once he is there. When little is left it changes its
// colour, and the edges of the screen beat.
class HealthBar final : public engine::Component, public IGameHealthListener, public IInvulnerableListener {
 public:
  engine::Ref<engine::Image> fillImage, invulImage;  // the second flashes while nothing hurts him
  engine::Ref<engine::SceneObject> danger;
  float little = 0;  // the part of his health below which it is shown
  engine::Color usual, low;

  void Start() override;
  void LateUpdate() override;
  void OnHealth(GameEntity& hero, double value) override;
  void OnInvulnerable(GameEntity& hero, float startTime, float duration) override;

  RECORD(HealthBar, fillImage, invulImage, danger, little, usual, low)
};

// His level, and how far he is on the way to the next one.
class XPBar final : public engine::Component, public IGameXpAmountListener, public IGameLevelListener {
 public:
  engine::Ref<engine::Image> fillImage;
  engine::Ref<engine::Text> text;
  engine::Ref<engine::SceneObject> visual;

  void Start() override { Watch(); }
  void OnXpAmount(GameEntity& hero, float value) override;
  void OnLevel(GameEntity& hero, int value) override;

  RECORD(XPBar, fillImage, text, visual)

 private:
  engine::Task<> Watch();
  int shown = -1;  // the hero's level, as the bar shows it
};
