#pragma once
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/data/Enum.h"

ENUM(SceneEnum, UI, Game, Main);  // UI is the menu, Game a run, Main the program's start

class SceneTransitionManager {
 public:
  static inline engine::Static<bool> Loading{false};         // until the new scene is ready
  static inline engine::Static<bool> IsStart{false};         // the program has just started: no run lies behind it
  static inline engine::Static<engine::Event<>> SceneReady;  // the new scene can be seen; Loading is still true

  // Behind the loading screen, which fades in first: what the caller does after this call still counts. Asked for while
  // another change is under way it takes that one's place. Buttons do nothing while Loading is set.
  static void LoadNewScene(SceneEnum targetScene);
  // Moves the loading screen's bar: a step that is `percentage` (0 to 1) done fills it from `begin` to `end`.
  static void UpdateProgress(float percentage, float begin, float end);
};
