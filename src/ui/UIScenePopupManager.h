#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/core/Task.h"
#include "engine/data/Date.h"
#include "ui/CustomPopup.h"
#include "ui/ThumbRests.h"

// On a popup that sells something for money, and opens by itself on few days: player/offers/SaleDays.h.
class Sells final : public engine::Component {
 public:
  bool gives = false;  // it has something for nothing, too: it also comes while nobody can pay
  RECORD(Sells, gives)
};

// On a popup in which the player goes on with something of his own, such as a climb that the game's end has
// interrupted: it needs no turn, and comes also after another one.
class GoesOn final : public engine::Component {
 public:
  RECORD(GoesOn)
};

// On each popup that sells something: however long a thumb taps on, it has to pause before it can pay.
class HasPrice final : public engine::Component {
 public:
  engine::Ref<engine::Group> underTap;  // prices where the player taps to open it: a slow double tap doesn't pay them
  RECORD(HasPrice, (underTap, Optional()))
};

// Popups that nobody has asked for, such as gifts and offers: over home alone, once all that the menu celebrates is
// over and nothing flies any more. One comes at a homecoming, the first in turn, and none where a celebration has
// already shown something new. One that sells something comes once a day, and not on each. Who leaves the game on at
// home comes back to it with the next day.
//
// Whoever taps Play as soon as he is home plays. Whoever goes on tapping means it, too: his thumb touches nothing on
// them, and the popup leaves as soon as he could have seen it. On what sells only the cross answers at first.
class UIScenePopupManager final : public engine::Component {
 public:
  static inline engine::Static<engine::Ref<UIScenePopupManager>> instance;  // of the present menu

  engine::Event<> TutorialTriggeredEvent;
  int openLists = 0;  // lists that have dropped down from a button: nothing opens while the player reads one

  // Opens it once its turn comes; the lowest priority is first. True as soon as it opens: a forced showing counts only
  // then. False: it got no turn, and may be queued again at the next homecoming. One that is open or waits isn't queued
  // again.
  // The player asks for an additive one himself, by its icon say: it opens at once, and takes nobody's turn.
  engine::Task<bool> ShowPopup(CustomPopup* popup, int groupPriority, bool isAdditive = false);
  // When a popup that opens now can be touched, this queue's or any other.
  static ThumbRests RestOn(const CustomPopup& popup);
  static bool IsCrossTapped(const CustomPopup& popup);  // a finger has just come down there: the player wants out
  // While it opens a popup can ask whether that is by itself, or because the player wants it.
  static bool IsForcing(const CustomPopup* popup) { return *instance && (*instance)->forced == popup; }
  // Every such popup calls it in its Open. `count` books the showing once the player has seen it, since it can be
  // touched now: not when a busy thumb has swept it away before. After one that came by itself `lead` shows him where
  // he finds it again, as soon as he has closed it.
  static engine::Task<> CountShowing(engine::Owner<CustomPopup> popup, std::function<void(bool isForced)> count,
                                     std::function<void()> lead = {});
  bool HasTurn() const;  // nothing has opened by itself since the player came home
  void TakeTurn();       // something does now
  void OnTutorialTrigger() { TutorialTriggeredEvent.RaiseSafely("a tutorial"); }

  void Awake() override;
  void Update() override;
  RECORD(UIScenePopupManager)

 private:
  struct Waiting {
    engine::Ref<CustomPopup> popup;
    int priority;
    engine::Completion<bool> turn;
  };
  bool IsWaiting(const CustomPopup* popup) const;
  void FollowThumb();
  void FollowLatest();
  void DropSeen();
  void OpenNext();
  bool MayOpen(const CustomPopup& popup) const;

  std::vector<Waiting> buffer;          // in turn
  engine::DateTime turnTaken;           // the day on which one has opened in this menu
  engine::Ref<CustomPopup> latest;      // the one that opened last, until it can be touched
  const CustomPopup* forced = nullptr;  // the one that this queue is just opening
  double openTime = 0;                  // of that one
  double tapTime = -1e9;                // when a finger last came down
  double busyTime = 0;                  // when home was last not free
};
