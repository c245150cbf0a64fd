#pragma once
#include "base/time/EverySecond.h"
#include "menu/quests/NewbieDayButton.h"
#include "menu/quests/QuestList.h"
#include "menu/quests/WeekChests.h"
#include "ui/CustomPopup.h"
#include "ui/UITimer.h"

// The first week: a road to its great prize, its days, and the quests of one of them. popups/first-week.
class NewbieQuestPopup final : public CustomPopup {
 public:
  engine::Ref<WeekChests> chestBar;
  engine::Ref<UITimer> timeTmp;
  engine::List<engine::Ref<NewbieDayButton>> days;
  engine::Ref<QuestList> quests;

  void Open() override;

  void Start() override;
  void Update() override;
  RECORD_OF(NewbieQuestPopup, CustomPopup, chestBar, timeTmp, days, quests)

 private:
  void OnClickDay(int day);
  void Choose(int day);
  void ShowDays();

  int chosen = 0;
  EverySecond second;
};
