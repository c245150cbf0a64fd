#pragma once
#include <cstddef>
#include <cstdint>

#include "engine/core/Memory.h"

namespace engine {

// Tells a Ref whether its target still lives. These are reused, never freed.
struct Life {
  uint32_t generation = 0;
};

// Base of everything that a Ref may point at: scene objects and components.
class Tracked : public Pooled {
 public:
  Tracked(const Tracked&) = delete;
  Tracked& operator=(const Tracked&) = delete;

  // True from the call that destroys it on, though it can be read until the frame's end.
  bool IsDoomed() const { return doomed; }
  // References from outside last for the present use, those that its template, Awake and Start set for its whole life.
  Life* GetLife() const { return instance == waking ? life : use; }

 protected:
  Tracked();
  virtual ~Tracked();

 private:
  friend class Lifecycle;
  friend class SceneObject;
  void BeginUse(int ofInstance);  // the last one is over: to outsiders it is as if this were destroyed

  Life* life;
  Life* use;                     // the same as `life`, unless it is used again and again
  static inline int waking = 0;  // the instance whose Awake or Start runs
  Tracked* twin = nullptr;       // its copy, while the tree it stands in is being copied
  int instance = 0;              // the tree that is used again as a whole; 0: none
  bool doomed = false;
};

}  // namespace engine
