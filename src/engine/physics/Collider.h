#pragma once
#include <cstdint>

#include "engine/core/Component.h"
#include "engine/core/Math.h"
#include "engine/data/Record.h"

namespace engine {

class Body;

// What a collider covers on the ground: a circle, or a box turned by its x axis. Nothing when a size is 0.
struct Footprint {
  Vec2 center{0};
  Vec2 axis{1, 0};
  Vec2 half{0};  // half the box's size; a circle has its radius in both
  bool isCircle = true;
  bool IsEmpty() const { return half.x <= 0 || half.y <= 0; }
};

// Touches others on the ground, x and y; height does not matter. Sizes grow with the object's scale and may change at
// any time without ending a contact. Without a body on its object or above it, it is part of the fixed world, whose
// parts don't touch each other.
class Collider : public Component {
 public:
  bool isTrigger = false;  // reports, but neither pushes nor is pushed
  Vec2 offset{0};

  virtual Footprint Measure() const = 0;
  Body* GetBody() const;  // null: fixed

  void OnEnable() override;
  void OnDisable() override;
  RECORD(Collider, isTrigger, offset)

 protected:
  Vec2 Center() const;

 private:
  friend class Contacts;
  friend class Physics;
  uint32_t serial = 0;  // new each time it is switched on
};

class CircleCollider final : public Collider {
 public:
  float radius = 0.5f;
  Footprint Measure() const override;
  RECORD_OF(CircleCollider, Collider, radius)
};

class BoxCollider final : public Collider {
 public:
  Vec2 size{1, 1};
  Footprint Measure() const override;
  RECORD_OF(BoxCollider, Collider, size)
};

}  // namespace engine
