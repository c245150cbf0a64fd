#pragma once
#include <optional>
#include <string>

#include "base/save/Savable.h"
#include "engine/core/Set.h"
#include "engine/data/Date.h"
#include "player/config/RemoteFeatures.h"
#include "player/items/Item.h"
#include "player/rewards/RewardData.h"

// What live events may know of the player.
class IPlayerData {
 public:
  virtual ~IPlayerData() = default;
  virtual int GetCurrentStageIndex() = 0;
  virtual int GetEventCollectableCollected(const std::string& collectableKey) = 0;
  virtual int GetLastUnlockedStageIndex() = 0;
  virtual void RemoveCollectableData(const std::string& key) = 0;
};

// A letter's reward that the publisher was asked for and hasn't confirmed. The letter may be over by the time of the
// answer.
struct OpenClaim {
  std::string rewards;     // a RemoteRewardData
  engine::DateTime until;  // from then on it can't be claimed again; none: no limit
  RECORD(OpenClaim, rewards, until)
};

// The account. What screens show of level and experience follows the real values while the collected experience flies
// in.
class ConvertedPlayerData : public Savable, public IPlayerData {
 public:
  int level = 1, unflowedLevel = 1;
  float xp = 0;
  double unflowedXp = 0;
  engine::Set<std::string> usedSkills;  // picked in a run at least once
  std::shared_ptr<WallInfo> currentStageWallInfo;
  double highestAp = 0;
  engine::Map<std::string, OpenClaim> openClaims = engine::Map<std::string, OpenClaim>::New();  // by the message's id
  engine::Set<std::string> receipts = engine::Set<std::string>::New();  // of purchases that were handed out

  void GainXp(ContextCategory category, int amount);
  int GetXpRequiredForNextLevel() const;
  void LevelUp();
  RewardData GetLevelUpRewards(int lvl) const;
  void GainUnflowedXp(double amount);
  void ShowAllXp();      // shows also what flew when the game was closed
  void ProcOnLevelup();  // the shown level has risen: it is to be celebrated
  // How much of what is owned home has yet to show, among the rewards of the last run and of a new level.
  double GetStillToShow(ItemType type) const;
  int GetCumulativeXp();

  static void CollectRewards(ContextCategory category, const ItemList& rewards, bool sendEvent);
  static void CollectReward(ContextCategory category, const ItemPtr& item);
  static RewardData GetChestRewards(int chestLevel, int stageId);  // 0 small, else mega

  bool GetIsUsedSkill(const std::string& s);
  void SetUsedSkill(const std::string& s);
  engine::List<SkillType> GetUnlockedSkills() const;  // skills that a run may offer
  static engine::List<SkillType> GetAllSkills();

  int GetCurrentStageIndex() override;
  int GetEventCollectableCollected(const std::string& collectableKey) override;
  int GetLastUnlockedStageIndex() override;
  void RemoveCollectableData(const std::string& key) override;

  void OnEveryLoad() override;

  static inline engine::Static<engine::Event<int>> OnLevelUp, OnXPGained;

  RECORD(ConvertedPlayerData, level, unflowedLevel, xp, unflowedXp, usedSkills, currentStageWallInfo, highestAp,
         openClaims, receipts)

 private:
  engine::Set<std::string>& UsedSkills();
};
