#pragma once
#include "engine/core/Component.h"
#include "engine/core/List.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"

// The part of the screen in which markers stand: they point from its edge to what is out of sight.
class ScreenEdge final : public engine::Component {
 public:
  using Needs = engine::Rect;
  engine::List<engine::Ref<engine::Rect>> beside;  // of the display: markers go around them

  struct Way {
    bool isInSight;
    engine::Vec2 direction;  // from the middle of the screen
    engine::Vec2 place;      // at the edge, from the middle of this rectangle
  };
  Way To(engine::Vec3 target) const;

  // Where the screen ends on the way from its middle to a point outside.
  static engine::Vec2 AtEdge(engine::Vec2 point, engine::Vec2 halfScreen);
  RECORD(ScreenEdge, beside)

 private:
  engine::Vec2 MoveAside(engine::Vec2 place, const engine::Rect& other) const;
};

// Hangs below a ScreenEdge and points to a place in the world; unseen while that is in sight.
class EdgeMarker : public engine::Component {
 public:
  engine::Ref<engine::Group> cg;
  engine::Ref<engine::Rect> rectTransform;
  engine::Ref<engine::Image> image;        // of what is there
  engine::Ref<engine::SceneObject> arrow;  // turned outwards; points to the right by itself
  RECORD(EdgeMarker, cg, rectTransform, image, arrow)

 protected:
  ScreenEdge::Way Point(engine::Vec3 target);
  void FadeTo(float alpha);  // a step on the way
};
