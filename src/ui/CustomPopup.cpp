#include "ui/CustomPopup.h"

#include <algorithm>

#include "base/sounds/SfxManager.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Timelines.h"
#include "engine/world/Pointer.h"
#include "ui/CustomButton.h"
#include "ui/CustomTooltip.h"
#include "ui/UIScenePopupManager.h"

using enum TutorialTriggeredPopupBehaviour;

COMPONENT(CustomPopup);

namespace {

constexpr float kFrameMargin = 70;   // touches so near to the frame count as on it: banner and cross stick out
constexpr float kDoubleTap = 0.5f;   // seconds in which a second tap still belongs to the first one
constexpr float kUntilDark = 0.36f;  // seconds in which a popup dims the screen

// The popup whose cross was pressed while it awaited the thumb.
engine::Static<const CustomPopup*> refused{nullptr};

// Whoever taps on the cross wants out, however busy his thumb was: so many seconds later it answers. The cross itself
// still rested as the finger came down: OnClick hears of that tap.
void RestUntil(const CustomPopup& popup, ThumbRests thumb, float crossRests) {
  const double crossEnd = engine::Time::UnscaledNow() + crossRests - engine::kAlmost;
  popup.cg->RestUntil([&popup, thumb, crossEnd]() mutable {
    const bool rests = thumb();
    if (engine::Time::UnscaledNow() < crossEnd || !UIScenePopupManager::IsCrossTapped(popup)) return rests;
    refused = &popup;
    return true;
  });
}

}  // namespace

void CustomPopup::IncreaseCount(bool delayer) {
  ++*count;
  if (delayer) ++*delayerCount;
}

void CustomPopup::DecreaseCount(bool delayer) {
  count = std::max(*count - 1, 0);
  if (delayer) delayerCount = std::max(*delayerCount - 1, 0);
}

// Counts anew; popups that outlive the scene stay counted.
void CustomPopup::ResetCount() {
  *count = *delayerCount = 0;
  for (const engine::Scene* scene : engine::Scene::All()) {
    if (!scene->IsSurviving()) continue;
    for (const engine::SceneObject* root : scene->Roots()) {
      for (const CustomPopup* each : root->GetAllInChildren<CustomPopup>()) {
        if (each->isCounted) IncreaseCount(each->tutorialTriggerBehaviour == DelayTutorial);
      }
    }
  }
}

// Counts a popup once, even if it is opened again while closing, or destroyed.
void CustomPopup::CountAs(bool isThere) {
  if (std::exchange(isCounted, isThere) == isThere) return;
  (isThere ? IncreaseCount : DecreaseCount)(tutorialTriggerBehaviour == DelayTutorial);
}

void CustomPopup::Open() {
  if (isOpen) return;
  OnPopupOpen->RaiseSafely("CustomPopup", {Object().Name(), PopUpType});
  CountAs(true);
  isOpen = true;
  Object().SetActive(true);
  fader->Object().SetActive(fade);
  if (fade) Follow();
  cg->Object().SetActive(true);
  UIScenePopupManager* const queue = *UIScenePopupManager::instance;  // none in a run, where his thumb steers
  RestUntil(*this, UIScenePopupManager::RestOn(*this), queue ? ThumbRests::kRest : ThumbRests::kEver);
  if (const auto* goods = Get<HasPrice>(); goods && goods->underTap)
    goods->underTap->RestUntil(ThumbRests(kDoubleTap, kDoubleTap));
  OpenLoading();
  Move("open", "dim", &CustomPopup::Arrive);
  SfxManager::OnPopupOpen();
  if (queue && tutorialTriggerBehaviour == ClosePopup) queue->TutorialTriggeredEvent.Add(this, &CustomPopup::Close);
}

void CustomPopup::Rest(float seconds) {
  const double end = engine::Time::UnscaledNow() + seconds - engine::kAlmost;
  cg->RestUntil([end] { return engine::Time::UnscaledNow() >= end; });
}

void CustomPopup::AwaitThumb(const ThumbRests& thumb) {
  if (isOpen) RestUntil(*this, thumb, 0);
}

void CustomPopup::Close() {
  if (!isOpen) return;
  OnPopupClose->RaiseSafely("CustomPopup", {Object().Name(), PopUpType});
  isOpen = false;
  cg->Rest();
  if (IsExplaining()) tip->Close();  // it lies above all, and would stay until the popup has left
  Move("close", "undim", &CustomPopup::Vanish);
  SfxManager::OnPopupClose();
  if (UIScenePopupManager* queue = *UIScenePopupManager::instance)
    queue->TutorialTriggeredEvent.Remove(this, &CustomPopup::Close);
}

void CustomPopup::Move(const char* frame, const char* behind, void (CustomPopup::*then)()) {
  const engine::Timelines& movements = *Need<engine::Timelines>();
  openCloseSequence.Kill();
  openCloseSequence = engine::Sequence::New(this).Unscaled();
  openCloseSequence.Insert(0, movements.Make(frame));
  if (fade) openCloseSequence.Insert(0, movements.Make(behind));
  openCloseSequence.OnComplete(this, then);
}

void CustomPopup::Vanish() {
  visualOpen = false;
  fader->Object().SetActive(false);
  cg->Object().SetActive(false);
  CountAs(false);
  StopLoading();
  OnClosed();
}

engine::Task<> CustomPopup::Closed() {
  co_await engine::WaitUntil([this] { return !isCounted; });
}

void CustomPopup::OpenLoading() {
  if (!hasLoading) return;
  loadingFadeTween.Kill();
  loadingBg->alpha = 1;
  loadingBg->Object().SetActive(true);
}

void CustomPopup::StopLoading() {
  if (!hasLoading) return;
  engine::SceneObject* const overlay = &loadingBg->Object();
  loadingFadeTween =
      engine::FadeGroup(loadingBg, 0, 0.25f).Unscaled().OnComplete(overlay, [overlay] { overlay->SetActive(false); });
}

// On top of an open popup this one only dims: the lower one has blurred the screen already and stays readable.
void CustomPopup::Follow() {
  bool isOnAnother = false;
  const engine::SceneObject* layer = Object().Parent();
  if (!layer) return;
  for (const engine::SceneObject* each : layer->Children()) {
    auto* other = each->Get<CustomPopup>();
    if (!other || other == this || !other->isCounted || !other->fade) continue;
    other->isOpen ? void(isOnAnother = true) : other->StayDark();
  }
  if (auto* blurred = fader->Get<engine::BlurredScreen>()) blurred->SetAlpha(isOnAnother ? 0 : 1);
}

// Keeps the screen dark while one popup closes and the next opens.
void CustomPopup::StayDark() {
  openCloseSequence.Kill();
  openCloseSequence = engine::Sequence::New(this).Unscaled();
  openCloseSequence.Insert(0, Need<engine::Timelines>()->Make("close"));
  openCloseSequence.InsertCallback(kUntilDark, {this, &CustomPopup::Vanish});
}

void CustomPopup::Explain(CustomTooltip& opened) { tip = &opened; }
bool CustomPopup::IsExplaining() const { return tip && tip->GetIsOpen(); }

void CustomPopup::OnPress(const engine::TouchEvent&) {
  refused = nullptr;
  isReading = IsExplaining();
}

// Touches on the frame are reported here, too, and ignored.
void CustomPopup::OnClick(const engine::TouchEvent& event) {
  const engine::Rect& seen = frame ? *frame : *cg->Get<engine::Rect>();
  const bool isBeside = !seen.SeenArea().Contains(event.start, kFrameMargin);
  const bool wantsOut = std::exchange(*refused, nullptr) == this || (isBeside && visualOpen);
  if (isOpen && !IsResting() && !isReading && wantsOut && close && close->IsActive())
    close->Need<engine::Button>()->Click();
}
