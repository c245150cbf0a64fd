#pragma once
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/data/Enum.h"

ENUM(SceneEnum, UI, Game, Main);  // the menu, a run, the start

class SceneTransitionManager {
 public:
  static inline engine::Static<bool> Loading{false};         // until the new scene is seen
  static inline engine::Static<engine::Event<>> SceneReady;  // it is seen now

  static void LoadNewScene(SceneEnum target);  // does nothing while it is at it
};
