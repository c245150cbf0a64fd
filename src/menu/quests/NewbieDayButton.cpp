#include "menu/quests/NewbieDayButton.h"

#include <utility>

#include "engine/ui/Timelines.h"

COMPONENT(NewbieDayButton);

void NewbieDayButton::Show(int day, bool isLocked, bool hasNews) {
  dayText->Show("ui_dailyLogin_day", day + 1);
  notificationGo->SetActive(hasNews && !isLocked);
  if (std::exchange(wasLocked, isLocked) == isLocked) return;
  Need<engine::Timelines>()->Play(isLocked ? "locked" : "open").Complete();  // at once: it may be chosen right after
}

void NewbieDayButton::ToggleActive(bool isChosen) {
  if (std::exchange(isActive, isChosen) != isChosen) Need<engine::Timelines>()->Play(isChosen ? "choose" : "leave");
}
