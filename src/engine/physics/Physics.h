#pragma once
#include <cstdint>

#include "engine/core/Math.h"

namespace engine {

class Body;
class Collider;
class Rope;

// How bodies of two layers react to each other.
enum class Meeting {
  None,
  Push,    // solid bodies push each other, nobody is told: crowds
  Report,  // as Push, and contact handlers hear of it
};

// The flat world of bodies and colliders. It steps once a frame with the scaled delta.
class Physics {
 public:
  static void Step(float delta);  // nothing moves and nothing is reported at 0 or while held
  static bool IsHeld();
  static void SetHeld(bool value);

  static Meeting GetMeeting(int layerA, int layerB);  // Report until set otherwise
  static void SetMeeting(int layerA, int layerB, Meeting value);

  // How many colliders of the layers (a bit each) a circle meets on its way, those at the start included.
  static int CircleCast(Vec2 origin, float radius, Vec2 direction, float length, uint32_t layers);

 private:
  friend class Body;
  friend class Collider;
  friend class Rope;
  struct World;

  static World& Get();
  static void Add(Body& body);
  static void Add(Collider& collider);
  static void Add(Rope& rope);
  static void Remove(Body& body);
  static void Remove(Collider& collider);
  static void Remove(Rope& rope);
};

}  // namespace engine
