#pragma once
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "engine/core/Memory.h"
#include "engine/physics/Contact.h"

namespace engine {

class Body;
class Component;

// Remembers who touches whom from step to step and tells their handlers.
class Contacts {
 public:
  struct Toucher {
    Collider* collider;
    Body* body;  // null: fixed
  };

  void BeginStep();
  bool TouchedBefore(const Collider& a, const Collider& b) const;
  // Whether they didn't touch before: then `SetMoment` may follow.
  bool Touch(const Toucher& a, const Toucher& b, bool isTrigger);
  // When the last new two met. Within a step the earlier ones are told first.
  void SetMoment(float value) { byAge.back()->moment = value; }
  void Report();

 private:
  struct Side {
    Ref<Collider> collider;
    Ref<SceneObject> object;
    Ref<Body> body;
    int layer;
  };
  struct Pair {
    Side a, b;
    bool isTrigger = false, entered = false;
    bool wasTrigger = false;  // when "enter" was told
    float moment = 0;
    uint32_t lastStep = 0;
    uint32_t number = 0;  // among those known when they met
    uint64_t key = 0;
  };
  using Hook = void (ContactHandler::*)(const Contact&);

  static uint64_t KeyOf(const Collider& a, const Collider& b);
  static void Note(Side& side, const Toucher& toucher);
  static bool IsUsable(const Pair& pair);
  static void Tell(const Pair& pair, Hook ifTrigger, Hook ifSolid);
  static void TellEnd(Pair& pair);
  static void TellSide(const Pair& pair, const Side& own, const Side& other, Hook report, bool isOver);
  static void TellObject(SceneObject& object, const Contact& contact, Hook report);

  uint32_t step = 0;
  std::unordered_map<uint64_t, Pair, std::hash<uint64_t>, std::equal_to<>,
                     FreeListAllocator<std::pair<const uint64_t, Pair>>>
      pairs;
  FreeListVector<Pair*> byAge;
  size_t known = 0;  // of them, at the beginning of the step
};

}  // namespace engine
