#pragma once
#include <functional>

#include "engine/ui/Timelines.h"
#include "menu/races/ChestTip.h"
#include "menu/races/Leaderboard.h"
#include "ui/CustomButton.h"

// A row of an event's board: races/row. Sprites count by place, and the last one holds for all further places; of the
// two backgrounds it marks the player's own row.
class LeaderboardCard final : public engine::Component {
 public:
  engine::Ref<engine::Image> rankImage, rewardBoxImage, cardBgImage, scoreBgImage, collectable;
  engine::Ref<engine::Text> collectedObjText, nameText, rankText;
  engine::List<engine::AssetRef> rankSprites, rewardBoxSprites, cardBgSprites, scoreBgSprites;
  engine::Ref<CustomButton> rewardButton, editButton;
  engine::Ref<engine::SceneObject> editButtonGo;
  engine::Ref<ChestTip> tooltip;  // what this place wins
  std::string defaultPlayerName;  // a key

  void Initialize(const LeaderboardPlacement& placementData, int place, std::function<void()> onEditButtonClick);
  void CheckRewardButtonActivation(const ItemList& wins);  // without anything to win it has no chest
  RECORD(LeaderboardCard, rankImage, rewardBoxImage, cardBgImage, scoreBgImage, collectable, collectedObjText, nameText,
         rankText, rankSprites, rewardBoxSprites, cardBgSprites, scoreBgSprites, rewardButton, editButton, editButtonGo,
         tooltip, defaultPlayerName)

 private:
  void Look(const char* state);
  void ShowName(const LeaderboardPlacement& placementData);
};
