#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Component.h"
#include "engine/core/Static.h"
#include "engine/ui/Rect.h"

// The floating joystick: it appears where a finger comes down, and the hero walks where the finger is dragged. If
// several fingers touch the screen, the last one that is dragged steers; when it is lifted, another goes on. A double
// tap with any finger fires the ultimate.
class InputController final : public engine::Component {
 public:
  static constexpr int UpdateOrder = -10;                               // before the run's systems
  static inline engine::Static<engine::Ref<InputController>> instance;  // that of the run's scene

  static inline engine::Static<float> DoubleTapThreshold{0.2f};  // seconds between the taps

  engine::Ref<engine::Rect> circle, outerCircle;  // the knob and the ring
  engine::Ref<engine::Rect> rotator;              // shows the direction on the knob
  engine::Ref<engine::Rect> arrowRotator, arrow;  // show the direction outside the ring
  bool directionArrowEnabled = true;

  void MouseDown();
  void MouseHolding();
  void MouseUp();
  bool IsSteering() const { return finger != kNone; }
  void OnUltiPressed() { Contexts::sharedInstance().input.isUltiButtonPressed(true); }
  void OnUltiReleased() { Contexts::sharedInstance().input.isUltiButtonReleased(true); }
  void DoubleTap() { OnUltiPressed(); }
  void ToggleDirectionArrow(bool toggle, bool open) { directionArrowEnabled = toggle ? open : !directionArrowEnabled; }

  void Awake() override { instance = this; }
  void Update() override;

  RECORD(InputController, circle, outerCircle, rotator, arrowRotator, arrow, directionArrowEnabled)

 private:
  static constexpr int64_t kNone = -1;

  void UpdateRunning(GameEntity& hero);
  bool ChooseFinger();  // returns whether a finger begins to steer
  void NoticeTaps();
  void Show(engine::Vec2 drag);
  void Steer(GameEntity& hero, engine::Vec2 drag) const;
  static void StopHero(GameEntity& hero);

  int64_t finger = kNone;             // the finger that steers
  engine::Vec2 pointA{0}, pointB{0};  // where the steering finger came down, and where it is now
  bool waitingForDoubleTap = false;
  double doubleTapStartTime = 0;
  int64_t tapper = kNone;  // the finger that tapped last
};
