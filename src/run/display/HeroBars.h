#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"

// The hero's health, below his feet. When little is left the bar changes its colour, and the edges of the screen
// pulse.
class HealthBar final : public engine::Component, public IGameHealthListener, public IInvulnerableListener {
 public:
  engine::Ref<engine::Image> fillImage, invulImage;  // `invulImage` flashes while nothing can hurt the hero
  engine::Ref<engine::SceneObject> danger;
  float little = 0;  // part of the hero's health below which the bar warns
  engine::Color usual, low;

  void Start() override;
  void LateUpdate() override;
  void OnHealth(GameEntity& hero, double value) override;
  void OnInvulnerable(GameEntity& hero, float startTime, float duration) override;

  RECORD(HealthBar, fillImage, invulImage, danger, little, usual, low)
};

// The hero's level, and how far he is on the way to the next one.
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
  int shown = -1;  // the hero's level that the bar shows; -1: none yet
};
