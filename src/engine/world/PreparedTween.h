#pragma once
#include "engine/content/Action.h"
#include "engine/core/Easing.h"
#include "engine/core/Tween.h"
#include "engine/data/Enum.h"

namespace engine {

// What changes. Places are those of the rectangle where there is one, else local ones.
ENUM(TweenChange, Move, Scale, Rotate, Turn, Resize, Fade, Tint, ShakePlace, ShakeRotation, PunchScale);

// A tween that a template describes and code plays, or a TweenPlayer. It stands on the object that it changes, or names
// that one, so that an object can have several. Without a `to` that fits, say Fade to 0, the zeros count.
class PreparedTween final : public Component {
 public:
  std::string id;
  Ref<SceneObject> target;  // absent: its own object
  TweenChange change = TweenChange::Move;
  Vec3 to{0};           // also the strength and direction of a punch
  float alpha = 0;      // for Fade
  Color color;          // for Tint
  float strength = 10;  // for shakes
  float duration = 0.3f, delay = 0;
  Ease ease = Ease::OutQuad;
  int loops = 1;            // -1: for ever
  bool goesBack = false;    // every other round runs backwards
  bool isRelative = false;  // adds to what it finds
  bool isFrom = false;      // starts at the value and ends at what it finds
  bool isUnscaled = true;
  float callAt = 0;  // seconds from its start
  BoundActions call;

  Tween Make();        // the present one, or a paused new one; it may be put into a sequence
  Tween Regenerate();  // a new one, from the present values
  Tween Play();
  Tween Restart();
  Tween PlayById(std::string_view wanted);  // the one on this object that has the id; none: a dead handle
  void Pause() { tween.Pause(); }

  void OnDestroy() override { tween.Kill(); }
  RECORD(PreparedTween, id, (target, Optional()), change, to, alpha, color, strength, duration, delay, ease, loops,
         goesBack, isRelative, isFrom, isUnscaled, callAt, call)
  ACTIONS(PreparedTween, Play, Restart, Pause)

 private:
  Tween MakeChange(SceneObject* object) const;
  Tween tween;
};

// Plays the prepared tweens on its object while it is enabled.
class TweenPlayer final : public Component {
 public:
  bool restarts = false;  // instead of going on where they were

  void OnEnable() override;
  void OnDisable() override;
  RECORD(TweenPlayer, restarts)
};

}  // namespace engine
