#pragma once
#include <functional>

#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/data/Record.h"
#include "engine/ui/Rect.h"

namespace engine {

// For everything below its object. Alpha 0 draws nothing, but does not stop touches.
class Group final : public Component {
 public:
  float alpha = 1;
  bool isInteractable = true;   // else plain buttons, sliders and fields ignore touches and look disabled
  bool catchesTouches = true;   // false: touches go to what lies below
  bool ignoresParents = false;  // the alpha of the groups above doesn't count
  float brightness = 1;         // 0 to 1: less of it is dark
  float grey = 0;               // 0 to 1: without its colours
  float flash = 0;              // 0 to 1: its pictures are white, but for their dark rims

  // Nothing below can be touched until `isOver` is true, which is asked once a frame. A later call takes the place of
  // an earlier one. Without a condition it rests until somebody ends that.
  void RestUntil(std::function<bool()> isOver);
  void Rest();

  // Under all groups above:
  static bool IsInteractable(const SceneObject& object) { return Allows(object, &Group::isInteractable); }
  static bool CanBeTouched(const SceneObject& object) { return Allows(object, &Group::catchesTouches); }
  RECORD(Group, alpha, isInteractable, catchesTouches, ignoresParents, brightness, grey, flash)

 private:
  static bool Allows(const SceneObject& object, bool Group::* what);
  Task<> Wait(std::function<bool()> isOver);
  Task<> resting;
};

// Cuts everything below it to its rectangle, touches too.
class Mask final : public Component {
 public:
  using Needs = Rect;
  Vec2 margin{0};  // how much farther it reaches
  float soft = 0;  // width in units over which scrolled content fades out towards an end where it goes on
  RECORD(Mask, margin, soft)

  // Told by what scrolls here: how far its content goes on beyond the left and lower, the right and upper edge.
  void SetMore(Vec2 low, Vec2 high);
  Vec2 SoftLow() const { return softLow; }  // how much of each edge is soft now, in units
  Vec2 SoftHigh() const { return softHigh; }

 private:
  Vec2 softLow{0}, softHigh{0};
};

}  // namespace engine
