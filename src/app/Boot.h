#pragma once
#include <string>

#include "app/RetryPopup.h"
#include "engine/core/Component.h"
#include "engine/core/Task.h"

// The start of the game, from the first picture to the first scene. What goes wrong is told, and all of it is tried
// again.
class Boot final : public engine::Component {
 public:
  void Awake() override;
  void Start() override { Begin(); }

 private:
  engine::Task<> Begin();
  engine::Task<> Tell(std::string fault, RetryPopup::Answer other);
  engine::Task<bool> LoadFirstScene();  // false: the game must be updated
  void ShowProgress(float percentage);
};
