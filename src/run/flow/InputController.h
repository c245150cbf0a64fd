#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Component.h"
#include "engine/core/Static.h"
#include "engine/ui/Rect.h"

// The floating joystick: it stands where the finger comes down, and the hero goes where that is dragged to. Of several
// fingers beside the buttons the last one steers that is dragged; when it is lifted the one before goes on. A double
// tap of any of them fires his ultimate.
class InputController final : public engine::Component {
 public:
  static constexpr int UpdateOrder = -10;                               // before the run's systems
  static inline engine::Static<engine::Ref<InputController>> instance;  // of the run's scene

  static inline engine::Static<float> DoubleTapThreshold{0.2f};  // seconds between the taps

  engine::Ref<engine::Rect> circle, outerCircle;  // knob and ring
  engine::Ref<engine::Rect> rotator;              // shows the way on the knob
  engine::Ref<engine::Rect> arrowRotator, arrow;  // show the way outside the ring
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
  bool ChooseFinger();  // whether it has just come down, or takes over
  void NoticeTaps();
  void Show(engine::Vec2 drag);
  void Steer(GameEntity& hero, engine::Vec2 drag) const;
  static void StopHero(GameEntity& hero);

  int64_t finger = kNone;             // that steers
  engine::Vec2 pointA{0}, pointB{0};  // where its touch began, and where it is
  bool waitingForDoubleTap = false;
  double doubleTapStartTime = 0;
  int64_t tapper = kNone;  // that has come down last
};
