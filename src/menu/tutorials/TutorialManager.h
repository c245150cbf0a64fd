#pragma once
#include <set>
#include <string>
#include <vector>

#include "engine/core/Static.h"
#include "engine/core/Task.h"
#include "engine/ui/Duplicate.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "player/progress/TutorialData.h"
#include "ui/CustomButton.h"

// The lessons, in the order in which they are given.
enum class LessonPlace { PermanentUpgrade, Key, GearEquip, GearUpgrade, GearFuse, Hero, StartStage };

// A control that the player has to press.
struct LessonStep {
  engine::SceneObject* (
      *target)();        // a button or what holds one; null: it isn't there, and the lesson waits for the next visit
  engine::Vec2 hand{0};  // from the middle of what is to be pressed, where the screen is 1440 units wide
  float pause = 1;       // until the next step, in `invokeTime`s
  bool (*isNextReady)() = nullptr;  // asked before the next step begins; null: nothing to wait for
  const char* button = nullptr;     // the one of the target's buttons that is meant; none: the first
  bool (*isNeeded)() = nullptr;     // false: the hand skips this step
};

// A lesson that explains one part of the menu, once.
struct Lesson {
  LessonPlace place;
  const char* event;  // the name that analytics use
  bool TutorialData::* isDue;
  bool TutorialData::* isDone;
  int panel;             // the panel of the lesson: the hand leads there first
  engine::Vec2 tabHand;  // from the middle of that panel's tab
  std::vector<LessonStep> steps;
  void (*tidyUp)() = nullptr;  // once it is learnt: closes what the last step has left open, say
};

// Leads a hand from step to step: the menu is dim and deaf but for what has to be pressed. After a lesson it lets go:
// the player does there what he wants, and the next one begins when he leaves that panel. To one that he knows he isn't
// led again: what else there is to learn waits until he comes by himself. To one that has just opened he is led at
// once, wherever he is.
class TutorialManager final : public engine::Component {
 public:
  static inline engine::Static<engine::Ref<TutorialManager>> instance;  // of the present menu

  engine::Ref<engine::SceneObject> tutorialCanvas;
  engine::Ref<engine::Image> blocker;
  engine::Ref<engine::Duplicate> copy;  // of the present target, above the blocker
  engine::Ref<CustomButton> press;      // lies on the copy and does what the target does
  engine::Ref<engine::Group> tutorialHand;
  float invokeTime = 0.2f, handFadeTime = 0.4f;  // seconds

  static bool Add(const Lesson& row);  // see LESSON
  const Lesson* Next() const;          // that is due and can be given now; null: none
  engine::Task<> Give(const Lesson* lesson);

  void Awake() override;
  void LateUpdate() override;
  RECORD(TutorialManager, tutorialCanvas, blocker, copy, press, tutorialHand, invokeTime, handFadeTime)

 private:
  engine::Task<bool> Lead(const Lesson* lesson);  // points from step to step; false when a target is missing
  engine::Task<bool> PointAt(engine::SceneObject* target, engine::Vec2 offset, const char* button = nullptr);
  bool IsItsTime(const Lesson& lesson) const;
  bool IsInReach() const;  // whether the player can reach what the hand points at
  void Follow();
  void OpenCanvas();  // still without its shade
  void CloseCanvas();

  engine::Ref<engine::SceneObject> aim;  // what takes the press: the present target, or the button in it that is meant
  engine::Vec2 handOffset{0};
  std::vector<const Lesson*> broken;  // lessons that failed: none is tried again in this visit
  int freePanel = -1;                 // the panel on which a lesson has ended, until the player leaves it
  std::set<int> knownPanels;          // those with a lesson in this visit
};

// In a .cpp of this folder: LESSON(Key, .event = "open_chest", …);
#define LESSON(Place, ...) \
  [[maybe_unused]] static const bool lesson##Place = TutorialManager::Add({.place = LessonPlace::Place, __VA_ARGS__})
