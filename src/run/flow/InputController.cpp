#include "run/flow/InputController.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "engine/ui/Touch.h"
#include "engine/world/Pointer.h"
#include "run/flow/GameController.h"

using engine::Pointer;
using engine::Time;
using engine::Vec2;
using engine::Vec3;

COMPONENT(InputController);

namespace {

constexpr float kReach = 90;  // pixels that the knob can move
constexpr float kDeadZone = 10;
constexpr float kArrowWay = 60;  // from the ring to the arrow; twice as far when the knob is at its end
constexpr float kRushTurn = 5;   // how fast an ultimate's rush can turn: length a second

// False for touches on a button or the loading screen.
bool IsForRun(const Pointer::Touch& touch) { return touch.isPressed && !engine::IsTouchTaken(touch.finger); }

bool Steers(Vec2 drag) { return glm::length(drag) > kDeadZone; }

bool FiresByDoubleTap() { return orvell::OrvellFramework::Settings().ultiOnDoubleTap; }

}  // namespace

void InputController::Update() {
  GameController* run = *GameController::instance;
  const auto hero = Contexts::sharedInstance().game.playerEntity();
  if (!run || !run->IsBuilt() || !hero) return;
  if (hero->isDead()) {
    if (run->pausedUntilTouch) run->Unpause();
    MouseUp();
  } else if (!run->GetPaused()) {
    UpdateRunning(*hero);
  } else if (run->pausedUntilTouch && std::ranges::any_of(Pointer::Touches(), &IsForRun)) {
    run->Unpause();
    if (ChooseFinger()) MouseDown();
  }
}

void InputController::UpdateRunning(GameEntity& hero) {
  NoticeTaps();
  const bool wasSteering = IsSteering();
  if (ChooseFinger()) {
    MouseDown();
    if (!Steers(pointB - pointA)) StopHero(hero);
  } else if (IsSteering() && !hero.isInfernoRushing()) {
    MouseHolding();
  } else if (wasSteering && !IsSteering()) {
    MouseUp();
  } else {
    StopHero(hero);
  }
  if (hero.isInfernoRushing()) MouseHolding();  // in this rush the hero can't stop, only turn
}

// The last finger that is dragged steers. A palm or a resting thumb takes the joystick from no other finger.
bool InputController::ChooseFinger() {
  const Pointer::Touch* chosen = nullptr;
  for (const Pointer::Touch& each : Pointer::Touches()) {
    if (each.isReleased || engine::IsTouchTaken(each.finger)) continue;
    if (!chosen || each.finger == finger || Steers(each.position - each.start)) chosen = &each;
  }
  const int64_t before = std::exchange(finger, chosen ? chosen->finger : kNone);
  if (!chosen) return false;
  pointA = chosen->start, pointB = chosen->position;
  return chosen->isPressed || finger != before;
}

// Fires the ultimate at a double tap, even while another finger steers. The first tap must end before the second.
void InputController::NoticeTaps() {
  const double now = Time::UnscaledNow();
  if (now - doubleTapStartTime > *DoubleTapThreshold) waitingForDoubleTap = false;
  bool isDown = false;
  for (const Pointer::Touch& touch : Pointer::Touches()) {
    if (touch.finger != tapper || touch.isPressed) continue;
    isDown = !touch.isReleased;
    if (glm::distance(touch.start, touch.position) > 1) waitingForDoubleTap = false;  // a drag is no tap
  }
  const auto ulti = Contexts::sharedInstance().game.ultiEntity();
  if (!FiresByDoubleTap() || !ulti || !ulti->isReady()) return;
  for (const Pointer::Touch& touch : Pointer::Touches()) {
    if (!IsForRun(touch)) continue;
    const bool isSecond = waitingForDoubleTap && !isDown;
    if (isSecond) OnUltiPressed();
    waitingForDoubleTap = !isSecond;
    doubleTapStartTime = now;
    tapper = touch.finger;
    isDown = true;
  }
}

void InputController::MouseDown() {
  outerCircle->Object().SetPosition(Vec3(pointA, 0));
  arrow->Object().SetLocalPosition({0, kArrowWay, 0});
  rotator->Object().SetActive(true);
  arrowRotator->Object().SetActive(directionArrowEnabled);
  rotator->Object().SetRotation({1, 0, 0, 0});
}

void InputController::MouseHolding() {
  const Vec2 drag = pointB - pointA;
  if (IsSteering()) Show(drag);  // a rush goes on without a finger
  if (const auto hero = Contexts::sharedInstance().game.playerEntity()) Steer(*hero, drag);
}

void InputController::Show(Vec2 drag) {
  const float length = glm::length(drag);
  const Vec2 knob = length <= kReach ? drag : drag / length * kReach;
  circle->SetAnchoredPosition(knob);
  const float angle = glm::degrees(std::atan2(knob.y, knob.x)) - 90;
  rotator->Object().SetEuler({0, 0, angle});
  arrowRotator->Object().SetEuler({0, 0, angle});
  arrow->SetAnchoredPosition({0, glm::length(knob) / kReach * kArrowWay + kArrowWay});
}

void InputController::Steer(GameEntity& hero, Vec2 drag) const {
  if (!Steers(drag) && !hero.isInfernoRushing()) return;
  if (!hero.hasAnimation() || hero.animation().isIdle) hero.ReplaceAnimation(false);
  if (!hero.isInfernoRushing()) return hero.ReplaceDirection(Vec3(engine::Normalized(drag), 0));
  const Vec3 now = hero.hasDirection() ? hero.direction().value : hero.rotation().value;
  hero.ReplaceDirection(engine::Normalized(engine::MoveToward(now, Vec3(drag, 0), kRushTurn * Time::Delta())));
}

void InputController::MouseUp() {
  finger = kNone;
  circle->SetAnchoredPosition(Vec2(0));
  outerCircle->SetAnchoredPosition(Vec2(0));
  rotator->Object().SetActive(false);
  arrowRotator->Object().SetActive(false);
  const auto hero = Contexts::sharedInstance().game.playerEntity();
  if (hero) StopHero(*hero);
}

void InputController::StopHero(GameEntity& hero) {
  if (!hero.hasDirection() || hero.isInfernoRushing()) return;
  hero.RemoveDirection();
  if (hero.hasRigidbody()) hero.rigidbody().value->velocity = Vec2(0);
  hero.ReplaceAnimation(true);
}
