#pragma once
#include <string>
#include <utility>

#include "menu/races/BaseCollectableEventHandler.h"

// A shared goal: what everybody collects opens one chest after another, for each of them.
class CollaborateEventHandler final : public BaseCollectableEventHandler {
 public:
  using ConfigData = CollaborateConfigData;
  static constexpr const char* kTemplate = "shared-goal";

  CollaborateEventHandler(const EventData& event, ConfigData config)
      : BaseCollectableEventHandler(event), config(std::move(config)) {}

  const ConfigData& Config() const override { return config; }
  CollaborateEventHandler* AsGoal() override { return this; }
  std::string GetEventName() const override { return "Collaborate"; }
  engine::List<int> CollectedMilestones() const;  // whose chests he has opened, from 0
  // All chests that are reached and closed.
  RemoteRewardData GetPrize(const Leaderboard& board) const override;
  ItemList CollectMilestone(int index);  // on the disk when it returns; nothing unless it is reached and closed

 protected:
  const AIConfig& GetAIConfig() const override { return config.aiConfig; }
  ContextCategory Reason() const override { return ContextCategory::EventCollaborate; }

 private:
  bool IsReached(int index, const Leaderboard& board) const;

  const ConfigData config;
};
