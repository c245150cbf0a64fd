#include "menu/tutorials/TutorialManager.h"

#include <algorithm>
#include <cmath>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Canvas.h"
#include "menu/shell/Arrivals.h"
#include "menu/shell/NavMenuController.h"
#include "player/progress/TrackingEventData.h"

using namespace engine;

COMPONENT(TutorialManager);

namespace {

constexpr float kDark = 188 / 255.0f, kReferenceWidth = 1440, kHandHeight = 200;
constexpr float kPatience = 1;  // seconds for a target that still moves in

std::vector<Lesson>& Rows() {
  static std::vector<Lesson> rows;
  return rows;
}

const Lesson* Next() {
  TutorialManager* teacher = *TutorialManager::instance;
  return teacher ? teacher->Next() : nullptr;
}

ARRIVAL(Tutorial, [] { return Next() != nullptr; }, [] { return (*TutorialManager::instance)->Give(Next()); });

}  // namespace

bool TutorialManager::Add(const Lesson& row) {
  Rows().insert(std::ranges::upper_bound(Rows(), row.place, {}, &Lesson::place), row);
  return true;
}

void TutorialManager::Awake() { instance = this; }

const Lesson* TutorialManager::Next() const {
  if (orvell::OrvellFramework::Settings().skipTutorial) return nullptr;
  const auto& record = Saved<TutorialData>();
  for (const Lesson& each : Rows()) {
    if (record.*each.isDue && !(*NavMenuController::instance)->IsPanelLocked(each.panel) &&
        std::ranges::find(broken, &each) == broken.end() && IsItsTime(each)) {
      return &each;
    }
  }
  return nullptr;
}

bool TutorialManager::IsItsTime(const Lesson& lesson) const {
  const NavMenuController& menu = **NavMenuController::instance;
  const int panel = menu.currentPanelIndex;
  if (menu.CallsFirst(lesson.panel)) return true;
  return panel != freePanel && (panel == lesson.panel || !knownPanels.contains(lesson.panel));
}

Task<> TutorialManager::Give(const Lesson* lesson) {
  OpenCanvas();
  Fade(blocker, kDark, invokeTime * 5).Unscaled();
  NavMenuController& menu = **NavMenuController::instance;
  if (menu.currentPanelIndex == lesson->panel) {  // otherwise its tab, which may just have opened, answers at once
    menu.ChangePanel(lesson->panel);              // the player may have left it
    co_await WaitSecondsUnscaled(invokeTime * 5);
  }
  bool isLearnt = false;
  try {
    isLearnt = co_await Lead(lesson);
  } catch (const std::exception& e) {
    Log::Error("the lesson '{}' ends: {}", lesson->event, e.what());
  }
  if (isLearnt) {
    Saved<TutorialData>().*lesson->isDone = true;
    knownPanels.insert(freePanel = lesson->panel);
    TrackingEventData::SendTutorialEvent(lesson->event, {});
  } else {
    broken.push_back(lesson);
  }
  CloseCanvas();
  if (isLearnt && lesson->tidyUp) lesson->tidyUp();
}

Task<bool> TutorialManager::Lead(const Lesson* lesson) {
  NavMenuController* const menu = *NavMenuController::instance;
  if (const int left = menu->currentPanelIndex; left != lesson->panel) {
    const bool isLedOn = left == freePanel;
    if (!co_await PointAt(&menu->tabs->tabs[lesson->panel]->Object(), lesson->tabHand)) co_return false;
    if (isLedOn) menu->CallAgain(left);  // from lesson to lesson the player had no time to look around
    co_await WaitUntil([menu] { return menu->IsReady(); });
  }
  for (const LessonStep& step : lesson->steps) {
    if (step.isNeeded && !step.isNeeded()) continue;
    SceneObject* target = step.target();
    if (!target) {  // a list that scrolls to the target shows it in the next frame
      co_await WaitFrames(2);
      target = step.target();
    }
    if (!target || !co_await PointAt(target, step.hand, step.button)) co_return false;
    if (&step == &lesson->steps.back()) break;
    if (step.isNextReady) {
      co_await WaitUntil(step.isNextReady);
    } else {
      co_await WaitSecondsUnscaled(invokeTime * step.pause);
    }
  }
  co_return true;
}

// The real button is locked like the whole menu: a press on its copy works in its place.
Task<bool> TutorialManager::PointAt(SceneObject* target, Vec2 offset, const char* name) {
  const SceneObject* const place = name ? target->FindDescendant(name) : target;
  const Ref<Button> button = place ? place->GetInChildren<Button>() : nullptr;
  if (!button || !target->IsActiveInTree()) co_return false;
  copy->of = target;
  aim = name ? &button->Object() : target;
  handOffset = offset * (Get<Rect>()->Size().x / kReferenceWidth);
  Follow();
  press->Object().SetActive(true);
  FadeGroup(tutorialHand, 1, handFadeTime).Unscaled();
  bool isPressed = false;
  press->clicked.Add(this, [&isPressed] { isPressed = true; });
  const Ref<SceneObject> source = target;
  double lastSeen = Time::UnscaledNow();
  co_await WaitUntil([&isPressed, &lastSeen, source, this] {
    if (isPressed || !source || !source->IsActiveInTree()) return true;
    if (IsInReach()) lastSeen = Time::UnscaledNow();
    return Time::UnscaledNow() > lastSeen + kPatience;
  });
  press->clicked.RemoveAll(this);
  press->Object().SetActive(false);
  copy->of = nullptr;
  FadeGroup(tutorialHand, 0, handFadeTime / 2).Unscaled();
  if (isPressed && button) button->Click();
  co_return isPressed;
}

bool TutorialManager::IsInReach() const {
  return tutorialCanvas->Need<Rect>()->SeenArea().Contains(Vec2(press->Object().Position()));
}

void TutorialManager::LateUpdate() {
  if (const NavMenuController* menu = *NavMenuController::instance; menu && menu->currentPanelIndex != freePanel) {
    freePanel = -1;
  }
  Follow();
}

// Keeps the hand at its target, which may still be moving.
void TutorialManager::Follow() {
  if (!copy->of || !aim) return;
  const Rect::Box box = aim->Need<Rect>()->BoxIn(*tutorialCanvas->Need<Rect>());
  Rect& place = *press->Get<Rect>();
  const Vec2 middle = (box.low + box.high) / 2.0f;
  place.SetSize(box.high - box.low);
  place.SetAnchoredPosition(middle);
  // At the lower edge it points down from above, at the right one from the left: it would be cut off.
  const Rect& screen = *tutorialCanvas->Need<Rect>();
  const Vec2 corner(screen.High().x - kHandHeight, screen.Low().y + kHandHeight);
  const bool isRight = middle.x > corner.x, isLow = middle.y < corner.y;
  const Vec2 tip = isLow ? Vec2(middle.x, std::lerp(middle.y, box.high.y, 0.7f)) : middle;
  tutorialHand->Get<Rect>()->SetAnchoredPosition(tip + handOffset);
  tutorialHand->Object().SetLocalScale({isRight ? -1 : 1, isLow ? -1 : 1, 1});
}

void TutorialManager::OpenCanvas() {
  tutorialCanvas->SetActive(true);
  press->Object().SetActive(false);
  tutorialHand->alpha = 0;
  blocker->SetAlpha(0);
}

void TutorialManager::CloseCanvas() {
  auto& record = Saved<TutorialData>();
  record.CheckAllTutorials();
  record.SetDirty();
  tutorialCanvas->SetActive(false);
}
