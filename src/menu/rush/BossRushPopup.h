#pragma once
#include "base/time/EverySecond.h"
#include "engine/core/Task.h"
#include "engine/ui/Timelines.h"
#include "menu/rewards/CalendarBar.h"
#include "menu/rush/BossRushContent.h"
#include "ui/CustomPopup.h"

// The daily boss rush: the day's boss at two difficulties, each on a page, and the way to the chests of the month.
class BossRushPopup final : public CustomPopup {
 public:
  engine::Ref<CalendarBar> calendar;
  engine::Ref<engine::Timelines> pages;  // "normal" and "extreme" slide there
  engine::Ref<BossRushContent> normalPage, extremePage;
  engine::Ref<engine::SceneObject> done;  // on the way back to the normal page: it is won
  engine::Ref<engine::Text> nextChallengeText;

  void Open() override;
  void TryPlay(int index);  // 0 normal, 1 extreme
  engine::Task<> TryClaim(int index);
  engine::Tween MoveContents(int index);

  void Start() override;
  void Update() override;
  RECORD_OF(BossRushPopup, CustomPopup, calendar, pages, normalPage, extremePage, done, nextChallengeText)
  ACTIONS_OF(BossRushPopup, CustomPopup, TryPlay, TryClaim, MoveContents)

 private:
  EverySecond second;
  void Initialize();  // another day, or another look at the same
  void UpdateUI();
  void ClaimChest(int index);
  BossRushContent& Page(int index) const { return index == 0 ? *normalPage : *extremePage; }
};
