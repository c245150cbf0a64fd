#pragma once
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/data/Enum.h"

ENUM(SceneEnum, UI, Game, Main);  // the menu, a run, the start

class SceneTransitionManager {
 public:
  static inline engine::Static<bool> Loading{false};         // until the new scene is ready
  static inline engine::Static<engine::Event<>> SceneReady;  // it is seen; Loading is still set

  // Behind the loading screen, which fades in first: what the caller does after this call still counts. Asked for while
  // another change is under way it takes that one's place. Buttons do nothing while Loading is set.
  static void LoadNewScene(SceneEnum targetScene);
  // On the loading screen's bar: how far something is, 0 to 1, that fills it between these two.
  static void UpdateProgress(float percentage, float begin, float end);
};
