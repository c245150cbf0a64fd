#pragma once
#include "engine/core/Tween.h"
#include "engine/ui/Rect.h"

// What a level more looks like, on a hero as on a piece of gear: he jumps, then his numbers do while light sweeps over
// him. A kit/level-up, which lies over all that it sweeps over.
class LevelUpMovement final : public engine::Component {
 public:
  engine::Ref<engine::Rect> shine1, shine2;  // bands of light

  // `numbers` change at `change`, after 0.3 s: whoever calls writes the new ones then. Played again it first ends what
  // runs, `change` included.
  void Play(engine::SceneObject& whom, const std::vector<engine::SceneObject*>& numbers, engine::TweenCall change);
  void OnDisable() override { running.Kill(true); }
  RECORD(LevelUpMovement, shine1, shine2)

 private:
  engine::Sequence running;
};
