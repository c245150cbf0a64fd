#pragma once
#include <functional>
#include <string>
#include <variant>

#include "engine/core/Component.h"
#include "engine/ui/Timelines.h"
#include "player/progress/CustomEventTracker.h"
#include "player/progress/DailyQuestsData.h"
#include "ui/CustomButton.h"
#include "ui/KitBar.h"
#include "ui/items/RewardTile.h"

// How far a quest is, in the order in which lists show them.
enum class QuestState { Ready, Progress, Locked, Claimed };

// What a row shows of a quest, whatever kind of quest it is.
struct QuestLook {
  std::variant<CustomEventType, QuestType> kind;
  std::function<std::string()> title;
  int progress = 0, target = 1;
  ItemList rewards;  // points stand on the flag, the first of all others on the tile
  QuestState state = QuestState::Progress;
  bool isAdvert = false;  // it is done by watching one
  std::string lock;       // what is missing until it can be done
};

// A quest in a list: its prize, what to do, how far it is, one button. popups/quest-row.
class QuestMenuItem final : public engine::Component {
 public:
  engine::Ref<RewardTile> rewardItem;
  engine::Ref<engine::SceneObject> points;
  engine::Ref<engine::Text> pointsText, descriptionText, lockText;
  engine::Ref<KitBar> bar;
  engine::Ref<engine::Image> picture;  // of what is counted
  engine::Map<CustomEventType, engine::AssetRef> pictures = engine::Map<CustomEventType, engine::AssetRef>::New();
  engine::Map<QuestType, engine::AssetRef> dailyPictures = engine::Map<QuestType, engine::AssetRef>::New();
  engine::Ref<CustomButton> claimButton, goToButton, adButton;

  // `quest` tells whether it is the one that the row showed before: then the row turns green as it gets ready.
  void Show(const QuestLook& look, const void* quest);
  void Claim(const ItemList& given);  // stamps it, and lets everything fly to where it is kept

  RECORD(QuestMenuItem, rewardItem, points, pointsText, descriptionText, lockText, bar, picture, pictures,
         dailyPictures, claimButton, goToButton, adButton)

 private:
  void ShowRewards(const ItemList& rewards);
  void ShowProgress(const QuestLook& look);
  engine::AssetRef PictureOf(const QuestLook& look) const;

  const void* shown = nullptr;
  QuestState state = QuestState::Progress;
};
