#pragma once
#include "engine/core/Component.h"
#include "engine/core/List.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"

// The part of the screen in which markers stand: from its edge they point to what is out of sight.
class ScreenEdge final : public engine::Component {
 public:
  using Needs = engine::Rect;
  engine::List<engine::Ref<engine::Rect>> beside;  // parts of the display that markers avoid

  struct Way {
    bool isInSight;
    engine::Vec2 direction;  // from the middle of the screen to the target
    engine::Vec2 place;      // where the marker stands, from the middle of this rectangle
  };
  Way To(engine::Vec3 target) const;

  // Where the line from the screen's middle to a point outside crosses the screen's edge.
  static engine::Vec2 AtEdge(engine::Vec2 point, engine::Vec2 halfScreen);
  RECORD(ScreenEdge, beside)

 private:
  engine::Vec2 MoveAside(engine::Vec2 place, const engine::Rect& other) const;
};

// Points to a place in the world, and hides while it is in sight. Its parent is a ScreenEdge.
class EdgeMarker : public engine::Component {
 public:
  engine::Ref<engine::Group> cg;
  engine::Ref<engine::Rect> rectTransform;
  engine::Ref<engine::Image> image;        // a picture of the target
  engine::Ref<engine::SceneObject> arrow;  // points to the target; its picture points to the right
  RECORD(EdgeMarker, cg, rectTransform, image, arrow)

 protected:
  ScreenEdge::Way Point(engine::Vec3 target);
  void FadeTo(float alpha);  // moves the opacity a step closer in each frame
};
