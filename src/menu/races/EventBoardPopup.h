#pragma once
#include "menu/events/FollowScrollElement.h"
#include "menu/events/TutorialButton.h"
#include "menu/races/EventPopup.h"
#include "menu/races/LeaderboardScrollContainer.h"
#include "ui/UITimer.h"

// The board of a race or a shared goal: who has collected how much, and how long it goes on.
class EventBoardPopup : public EventPopup {
 public:
  engine::Ref<LeaderboardScrollContainer> scrollContainer;
  engine::Ref<FollowScrollElement> followScrollElement;
  engine::Ref<UITimer> timer;
  engine::Ref<TutorialButton> help;
  engine::AssetRef changeNamePopup;

  void Open() override;
  void Close() override;
  void OnClosed() override;  // when it is over, its end comes next
  void Start() override;
  RECORD_OF(EventBoardPopup, EventPopup, scrollContainer, followScrollElement, timer, help, changeNamePopup)

 protected:
  virtual void Fill(const Leaderboard& leaderboard) = 0;  // once the popup has opened, before its rows are there

  Leaderboard leaderboard;

 private:
  void PinPlayer();
  void CreateChangeNamePopup();
};
