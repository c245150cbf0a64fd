#pragma once
#include "base/sounds/PopupNotices.h"
#include "engine/content/Action.h"
#include "engine/core/Task.h"
#include "engine/core/Tween.h"
#include "engine/ui/Group.h"
#include "engine/ui/Touch.h"
#include "ui/ThumbRests.h"

class CustomTooltip;

ENUM(TutorialTriggeredPopupBehaviour, ClosePopup, DelayTutorial, DoNothing)

// What opens over a screen, dims it and takes all touches: a template that uses kit/popup, with a class derived from
// this, or this one when it only tells something. Popups.h opens it from anywhere.
//
// Its movements are the template's timelines: "open" and "close" of the frame, "dim" and "undim" of the screen behind.
// From the beginning of "close" on nothing on it can be touched: what it pays or gives, it gives once. Neither can it
// in the first quarter of a second: a double tap on what opens it buys nothing. One that nobody has asked for waits
// until the thumb rests.
class CustomPopup : public engine::Component, public engine::TouchHandler, public PopupNotices {
 public:
  // How many are open, and how many of those hold tutorials back. Screens that behave like popups count themselves.
  static inline engine::Static<int> count{0}, delayerCount{0};
  static void IncreaseCount(bool delayer);
  static void DecreaseCount(bool delayer);
  static void ResetCount();

  engine::Ref<engine::Group> cg, fader;    // the frame with all that is on it; the dimmed screen
  engine::Ref<engine::Group> loadingBg;    // lies over the frame until StopLoading
  engine::Ref<engine::SceneObject> close;  // while this button is seen, a tap beside the frame clicks it, too
  engine::Ref<engine::Rect> frame;         // empty: the area of `cg`
  bool fade = true, hasLoading = false;
  bool comesByItself = false;  // true: opens during play, so that taps meant for the game are ignored at first
  TutorialTriggeredPopupBehaviour tutorialTriggerBehaviour = TutorialTriggeredPopupBehaviour::ClosePopup;
  ::PopUpType PopUpType = ::PopUpType::CustomPopUp;  // how much music steps back for it

  bool isOpen = false;      // from Open to Close
  bool visualOpen = false;  // from the end of the opening movement to the end of the closing one

  virtual void Open();
  virtual void Close();
  virtual void OnClosed() {}  // called when the popup has left the screen
  engine::Task<> Closed();    // ends when the popup has disappeared
  bool GetIsOpen() const { return isOpen; }
  void StopLoading();

  void OnPress(const engine::TouchEvent& event) override;
  void OnClick(const engine::TouchEvent& event) override;
  void OnDestroy() override { CountAs(false); }
  // Nothing on it can be touched for so long: a quick thumb still means what was there before. What hears of all taps
  // asks IsResting.
  void Rest(float seconds);
  // The same, until a thumb that goes on tapping has paused. Call it when other buttons have come.
  void AwaitThumb(const ThumbRests& thumb = ThumbRests::AfterTaps());
  bool IsResting() const { return !cg->catchesTouches; }
  void Explain(CustomTooltip& opened);  // that tooltip opens on it
  bool IsExplaining() const;            // until it is closed
  // True while a tap only closes a tooltip. Whatever closes at any tap must ask this.
  bool IsReading() const { return isReading; }
  RECORD(CustomPopup, cg, fader, (loadingBg, Optional()), (close, Optional()), (frame, Optional()), fade, hasLoading,
         comesByItself, tutorialTriggerBehaviour, PopUpType)
  ACTIONS(CustomPopup, Close)

 private:
  void OpenLoading();
  void Move(const char* frame, const char* behind, void (CustomPopup::*then)());
  void Arrive() { visualOpen = true; }
  void Vanish();
  void Follow();
  void StayDark();
  void CountAs(bool isThere);
  bool isCounted = false, isReading = false;
  engine::Ref<CustomTooltip> tip;  // that was opened last
  engine::Sequence openCloseSequence;
  engine::Tween loadingFadeTween;
};
