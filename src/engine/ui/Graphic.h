#pragma once
#include <optional>

#include "engine/core/Component.h"
#include "engine/core/Tween.h"
#include "engine/draw/Batch.h"
#include "engine/ui/Rect.h"

namespace engine {

// What can be seen on a canvas and touched there. It blocks what lies below it even when nothing handles its touches.
class Graphic : public Component {
 public:
  using Needs = Rect;
  Color color;
  float light = 0;  // 0 to 1: adds to what is behind instead of covering it
  bool catchesTouches = true;

  // A rectangle's corner and axes, ready to place many points.
  struct Frame {
    Vec3 origin, x, y;
    Vec2 low, high;
    float alpha = 1;       // alpha of all groups above, multiplied
    float brightness = 1;  // less under a finger, inside a control that is off, and where a group says so
    float grey = 0;        // 1 inside a control that is off
    float flash = 0;       // flash of all groups above
    Color Tint(const Color& color) const {
      return Greyed(color, grey) * Color{brightness, brightness, brightness, alpha};
    }
    Vec3 At(Vec2 point) const { return origin + x * point.x + y * point.y; }
    bool operator==(const Frame&) const = default;
  };
  virtual void Draw(const Frame& frame) = 0;

  Rect& GetRect() const;
  float Alpha() const { return color.a; }
  void SetAlpha(float value) { color.a = value; }

  RECORD(Graphic, color, light, catchesTouches)
};

// What was drawn last, to be drawn again as it is while nothing changes. `Look` holds all that decides what is drawn.
template <class Look>
class KeptDrawing {
 public:
  template <class How>
  void Draw(const Look& now, How&& draw) {
    if (last != now) {
      last = now;
      quads.Clear();
      draw(now);  // what changes each frame isn't worth keeping
    } else if (quads.IsEmpty()) {
      const Batch::Keeping keeping(quads);
      draw(now);
    } else {
      Batch::Add(quads);
    }
  }

 private:
  std::optional<Look> last;
  Batch::Kept quads;
};

// These begin with the color that the graphic has then.
Tween Fade(Graphic* graphic, float alpha, float seconds);
Tween Tint(Graphic* graphic, const Color& color, float seconds);
Tween FadeGroup(class Group* group, float alpha, float seconds);
Tween MoveAnchored(Rect* rect, Vec2 to, float seconds);  // children of rows, columns and grids by their shift
Tween Resize(Rect* rect, Vec2 to, float seconds);

}  // namespace engine
