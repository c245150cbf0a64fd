#pragma once
#include "menu/quests/QuestList.h"
#include "menu/quests/QuestTimer.h"
#include "menu/quests/WeekChests.h"
#include "ui/CustomPopup.h"
#include "ui/Pages.h"

// Achievements, and beside them the quests of the week with their chests. popups/achievements.
class AchievementsPopup final : public CustomPopup {
 public:
  using Needs = Pages;
  engine::Ref<engine::Text> title;
  engine::Ref<QuestList> achievements, weeklies;
  engine::Ref<engine::SceneObject> achievementsNews, weekliesNews;  // on the tabs
  engine::Ref<WeekChests> chestBar;
  engine::Ref<QuestTimer> mainTmp;  // until the next week

  void Open() override;
  void OpenWeeklies();

  void Start() override;
  RECORD_OF(AchievementsPopup, CustomPopup, title, achievements, weeklies, achievementsNews, weekliesNews, chestBar,
            mainTmp)

 private:
  void ShowPage(int page);
  void ShowWeek();
  void ChangeWeek();
  void ShowNews();
};
