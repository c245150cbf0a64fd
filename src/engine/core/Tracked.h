#pragma once
#include <cstddef>
#include <cstdint>

namespace engine {

// Where a Ref sees whether its target still lives. Slots are reused, never freed.
struct Life {
  uint32_t generation = 0;
};

// Base of everything that a Ref may point at: scene objects and components.
class Tracked {
 public:
  Tracked(const Tracked&) = delete;
  Tracked& operator=(const Tracked&) = delete;

  // True from the call that destroys it on, though it can be read until the frame's end.
  bool IsDoomed() const { return doomed; }
  Life* GetLife() const { return life; }

  // Play makes and destroys thousands: their memory comes from free lists by size.
  static void* operator new(size_t size);
  static void operator delete(void* memory, size_t size);

 protected:
  Tracked();
  virtual ~Tracked();

 private:
  friend class SceneObject;
  Life* life;
  Tracked* twin = nullptr;  // its copy, while the tree it stands in is being copied
  bool doomed = false;
};

}  // namespace engine
