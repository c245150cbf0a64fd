#pragma once
#include <string>
#include <utility>

#include "menu/races/BaseCollectableEventHandler.h"

// A race: who has collected more than others wins more.
class TournamentEventHandler final : public BaseCollectableEventHandler {
 public:
  using ConfigData = TournamentConfigData;
  static constexpr const char* kTemplate = "tournament";

  TournamentEventHandler(const EventData& event, ConfigData config)
      : BaseCollectableEventHandler(event), config(std::move(config)) {}

  const ConfigData& Config() const override { return config; }
  std::string GetEventName() const override { return "Tournament"; }
  RemoteRewardData GetPrize(const Leaderboard& board) const override;
  void JoinAtOnce() override;  // when `shouldJoin` is false

 protected:
  float aiMultiplier() const override;
  const AIConfig& GetAIConfig() const override { return config.aiConfig; }
  ContextCategory Reason() const override { return ContextCategory::EventTournament; }

 private:
  const ConfigData config;
};
