#pragma once
#include <optional>

#include "base/save/Savable.h"
#include "player/progress/QuestData.h"

struct RemoteAchievementsData {
  RemoteQuestList achievements;  // in the order in which they are shown
  bool isEnabled = false;
  RECORD(RemoteAchievementsData, achievements, isEnabled)
};

// The achievements: quests that count from the first run on, for good. One for each kind of deed.
class AchievementsData : public Savable {
 public:
  bool IsEnabled() const { return remoteData && remoteData->isEnabled; }
  const Quests& GetQuests() const { return achievementsList; }
  bool HasAnythingToClaim() const { return HasReward(achievementsList); }
  // The player sees them. Until he first does he can take no reward, and all that he has done is counted none the less.
  void Open();

  void LoadRemoteData() override;
  void OnEveryLoad() override;

 private:
  void Initialize();

  std::optional<RemoteAchievementsData> remoteData;
  Quests achievementsList = Quests::New();
  // Also those that aren't configured any more: they may come back.
  engine::Map<CustomEventType, std::shared_ptr<QuestData>> _achievementsDict =
      engine::Map<CustomEventType, std::shared_ptr<QuestData>>::New();
  bool _wereSeen = false;

  RECORD(AchievementsData, _achievementsDict, _wereSeen)
};
