#include <limits>

#include "Allocations.h"
#include "engine/core/Log.h"
#include "engine/data/ToJson.h"
#include "player/PlayerTest.h"
#include "player/economy/CurrencyData.h"
#include "player/progress/QuestData.h"
#include "player/progress/StageProgressData.h"

using enum CustomEventType;

namespace {

struct QuestOwner : Savable {
  std::shared_ptr<QuestData> quest = std::make_shared<QuestData>();
  RECORD(QuestOwner, quest)
};

class QuestDataTest : public PlayerTest {
 protected:
  // A gem more for each step.
  static RemoteQuestData Steps(CustomEventType type, std::initializer_list<int> targets, int increment = 0) {
    RemoteQuestData data{
        .type = type, .steps = engine::List<RemoteQuestStepData>::New(), .infiniteIncrement = increment};
    for (const int target : targets) data.steps.Add({target, {.gem = data.steps.Count() + 1}});
    return data;
  }
  void Begin(const RemoteQuestData& data) {
    quest = owner->quest = std::make_shared<QuestData>();
    quest->Initialize(data, *owner);
  }
  bool Collect() const { return static_cast<bool>(quest->CollectReward(ContextCategory::Achievement)); }

  std::shared_ptr<QuestOwner> owner = std::make_shared<QuestOwner>();
  std::shared_ptr<QuestData> quest;
};

TEST_F(QuestDataTest, GoesOnFromStepToStep) {
  Begin(Steps(DefeatXEnemies, {10, 25, 50}));
  const double gems = Saved<CurrencyData>().gem;
  CustomEventTracker::GainProgress(DefeatXEnemies, 6);
  EXPECT_FALSE(Collect());
  CustomEventTracker::GainProgress(DefeatXEnemies, 30);
  EXPECT_EQ(quest->GetProgress(), 10);  // what is too much is lost
  EXPECT_TRUE(owner->IsDirty());
  EXPECT_TRUE(Collect());
  EXPECT_FALSE(Collect());
  CustomEventTracker::GainProgress(DefeatXEnemies, 3);
  EXPECT_EQ(quest->GetProgress(), 13);
  EXPECT_EQ(quest->GetCurrentTarget(), 25);
  EXPECT_EQ(quest->GetStepProgress(), 3);
  EXPECT_EQ(quest->GetStepTarget(), 15);
  EXPECT_FLOAT_EQ(quest->GetFill(), 13 / 25.0f);
  EXPECT_FLOAT_EQ(quest->GetStepFill(), 3 / 15.0f);
  EXPECT_EQ(Saved<CurrencyData>().gem, gems + 1);

  quest->Initialize(Steps(ReachLevelXInGame, {10, 25, 50}), *owner);  // the next season counts something else
  CustomEventTracker::GainProgress(DefeatXEnemies, 9);
  EXPECT_EQ(quest->GetProgress(), 13);
  CustomEventTracker::GainProgress(ReachLevelXInGame, 60, true);
  CustomEventTracker::GainProgress(ReachLevelXInGame, 20, true);
  EXPECT_EQ(quest->GetProgress(), 60);
  EXPECT_TRUE(Collect());  // a total runs ahead
  EXPECT_TRUE(Collect());
  EXPECT_FALSE(Collect());
  EXPECT_EQ(Saved<CurrencyData>().gem, gems + 6);
}

TEST_F(QuestDataTest, StepsMayGoOnWithoutEnd) {
  constexpr int kMost = std::numeric_limits<int>::max();
  Begin(Steps(SpendXGold, {10, 25, 50}, 20));
  for (const int target : {10, 25, 50, 70, 90, 110}) {
    EXPECT_EQ(quest->GetCurrentTarget(), target);
    CustomEventTracker::GainProgress(SpendXGold, kMost);
    EXPECT_EQ(quest->GetStepFill(), 1);
    EXPECT_TRUE(Collect());
  }
  Begin(Steps(SpendXGold, {10}, 2'000'000'000));  // up to where numbers end
  for (const bool isThere : {true, true, true, false}) {
    CustomEventTracker::GainProgress(SpendXGold, kMost);
    EXPECT_EQ(Collect(), isThere);
  }
  EXPECT_EQ(quest->GetProgress(), kMost);
}

TEST_F(QuestDataTest, CountsNothingAfterItsEnd) {
  const RemoteQuestData data = Steps(BreakXBoxes, {1});
  Begin(data);
  CustomEventTracker::GainProgress(BreakXBoxes, 1, true);
  EXPECT_TRUE(Collect());
  owner = engine::FromJson<std::shared_ptr<QuestOwner>>(engine::ToJson(owner));  // the next start
  quest = owner->quest;
  quest->Initialize(data, *owner);
  CustomEventTracker::GainProgress(BreakXBoxes, 7, true);
  EXPECT_EQ(quest->GetProgress(), 1);
  EXPECT_FALSE(Collect());

  quest->Initialize(Steps(BreakXBoxes, {1, 5}), *owner);  // designers have added a step
  EXPECT_EQ(quest->GetCurrentStep(), 1);
  owner = nullptr;  // another record has taken its place, while a row still shows the quest
  CustomEventTracker::GainProgress(BreakXBoxes, 7, true);
  EXPECT_EQ(quest->GetProgress(), 1);
}

// An update of the configuration: what was given for the last step isn't given again.
TEST_F(QuestDataTest, StepsThatAreGoneGiveNothing) {
  Begin(Steps(DefeatXBosses, {1, 2, 9}));
  for (const bool isThere : {true, true, false}) {
    CustomEventTracker::GainProgress(DefeatXBosses, 3);
    EXPECT_EQ(Collect(), isThere);
  }
  quest->Initialize(Steps(DefeatXBosses, {1, 2}), *owner);
  EXPECT_FALSE(Collect());
  EXPECT_TRUE(quest->IsRewardCollected());
  quest->Initialize(Steps(DefeatXBosses, {1, 2, 5}), *owner);
  EXPECT_TRUE(Collect());

  const QuestData gone;  // saved, but no longer configured
  EXPECT_FALSE(gone.HasReward());
  EXPECT_FALSE(gone.IsCompleted());
  EXPECT_EQ(gone.GetFill(), 0);
}

TEST_F(QuestDataTest, WhoHearsOfProgressMayBeginItAnew) {
  const RemoteQuestData data = Steps(DefeatXBosses, {9});
  Begin(data);
  const std::string reason = "a text that a freed listener would no longer have";
  std::string heard;
  quest->Initialize(data, *owner, true, [this, data, reason, &heard] {
    quest->Initialize(data, *owner);
    heard += reason;
  });
  CustomEventTracker::GainProgress(DefeatXBosses, 1);
  CustomEventTracker::GainProgress(DefeatXBosses, 1);
  EXPECT_EQ(heard, reason);
  EXPECT_EQ(quest->GetProgress(), 2);
}

TEST_F(QuestDataTest, KnowsWhatIsSoAnyway) {
  Saved<StageProgressData>().lastUnlockedStage = 11;
  Begin(Steps(ReachStageX, {2, 9, 9, 13}));
  EXPECT_EQ(quest->GetProgress(), 12);
  while (Collect()) {
  }
  EXPECT_EQ(quest->GetCurrentStep(), 3);
  Saved<StageProgressData>().lastUnlockedStage = 0;
  quest->Initialize(Steps(ReachStageX, {2, 9, 9, 9}), *owner);
  EXPECT_EQ(quest->GetProgress(), 1);
  EXPECT_EQ(quest->GetStepFill(), 0);  // of a step without length
}

TEST_F(QuestDataTest, AgainstTimeFewerSecondsAreBetter) {
  Begin(Steps(BeatDailyNormalXSec, {300}));
  CustomEventTracker::GainProgress(BeatDailyNormalXSec, 301, true);
  EXPECT_FALSE(Collect());
  CustomEventTracker::GainProgress(BeatDailyNormalXSec, 300, true);
  EXPECT_TRUE(Collect());
}

TEST_F(QuestDataTest, ALongWayIsToldShort) {
  const struct {
    int value, target;
    const char* text;
  } cases[] = {{8000, 9999, "8,000"},
               {0, 20'000, "0"},
               {8000, 20'000, "8K"},
               {19'999, 20'000, "19.9K"},
               {20'000, 20'000, "20K"},
               {199'999, 200'000, "199K"},
               {1'199'999, 1'200'000, "1.19M"},
               {1'200'000, 1'200'000, "1.2M"}};
  for (const auto& [value, target, text] : cases) EXPECT_EQ(QuestData::CountText(value, target), text);
}

TEST_F(QuestDataTest, AKillAsksForNoMemory) {
  Begin(Steps(DefeatXEnemies, {1000}));
  CustomEventTracker::GainProgress(DefeatXEnemies, 1);
  const long before = Allocations();
  for (int i = 0; i < 100; i++) CustomEventTracker::GainProgress(DefeatXEnemies, 1);
  EXPECT_EQ(Allocations(), before);
  EXPECT_EQ(quest->GetProgress(), 101);
}

TEST_F(QuestDataTest, WhatNobodyCanPlayIsLeftOut) {
  const engine::Log::Capture log;
  const auto quests = engine::FromJsonText<RemoteQuestList>(R"([
    { "type": "DefeatXElites" },
    { "type": "DefeatXElites", "steps": [ { "targetProgress": 9 }, { "targetProgress": 3 } ] },
    { "type": "DefeatXElites", "steps": [ { "targetProgress": -1 } ] },
    { "type": "PetXCats", "steps": [ { "targetProgress": 1 } ] },
    { "type": 99, "steps": [ { "targetProgress": 1 } ] },
    { "type": "BeatDailyNormalXSec", "steps": [ { "targetProgress": 200 }, { "targetProgress": 300 } ] },
    { "type": "DefeatXElites", "steps": 5 },
    "nothing",
    { "type": "DefeatXElites", "steps": [ { "targetProgress": 1 } ], "disabled": true },
    { "type": 4, "steps": [ { "targetProgress": 1, "rewards": { "gem": 5 } } ] } ])");
  ASSERT_EQ(quests.Count(), 1);
  EXPECT_EQ(quests[0].type, DefeatXBosses);
  EXPECT_EQ(log.lines.size(), 8);
}

}  // namespace
