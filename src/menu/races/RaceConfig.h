#pragma once
#include <string>

#include "engine/core/List.h"
#include "engine/data/Record.h"
#include "player/events/ActiveEvents.h"
#include "player/rewards/RemoteRewardData.h"

// How many take part, the player included: when he joins, and at most.
struct PlayerCount {
  int start = 0, grow = 0;
  RECORD(PlayerCount, start, grow)
};

// What a number is drawn from.
struct DrawRange {
  float x = 0, y = 0;  // least and most
  float Draw() const;
  RECORD(DrawRange, x, y)
};

// How fast opponents collect.
struct AIConfig {
  int defaultCollectablePerHour = 0;
  DrawRange aiSpread;      // factors of that pace, and of the others' mean for who comes later
  DrawRange learningBias;  // what part of the way to the player's pace they go in an hour
  // `learningBias` for a player who takes part in so much of the event, 1 being all: the less time there is, the sooner
  // opponents learn. Else whoever plays much and joins on the last day always wins.
  DrawRange LearningIn(double part) const;
  void CheckConfig() const;
  RECORD(AIConfig, defaultCollectablePerHour, aiSpread, learningBias)
};

// In a race they are faster for a strong player.
struct AIConfigWithFrenzy : AIConfig {
  float frenzyThreshold = 1.5f;  // part of the format, without effect
  float frenzyExponential = 1.5f;
  float GetMultiplier(float power) const;
  // How fast they are against such a player; `power`: ApplicationContext::PlayerPowerCompare. `frenzyExponential` times
  // as fast against who wins his stage as against who has just come to it. Nobody is too weak or too strong for them:
  // the one would always win, the other never again.
  float PaceAgainst(float power) const;
  void CheckConfig() const;
  RECORD_OF(AIConfigWithFrenzy, AIConfig, frenzyThreshold, frenzyExponential)
};

// The configuration that races and shared goals have in common.
struct CollectableEventConfig {
  std::string addressableKey;  // names its looks: races/scenes/NAME, races/buttons/NAME
  std::string title;           // a text's key
  int popupPriority = 0;
  bool forceEnter = false;                   // the invitation opens by itself
  int attemptLimit = 0, objectToFinish = 0;  // more runs, or more collected, end it for the player; 0: no limit
  bool rejoinable = false;
  int minStageToEnter = 0;  // from 1
  int durationSeconds = 0;  // from the player's joining; 0: until the event ends
  int gracePeriod = 0;      // seconds before the event's end in which nobody joins
  PlayerCount playerCount;
  EventCollectableInfo collectableData;  // without its key, which is the event's id
  RemoteRewardData joinReward;
  std::string ThingsKey() const { return "ui_race_things_" + addressableKey; }  // what is collected, as a word
  void CheckConfig() const;                                                     // throws what can't be played
  void CheckContent() const;  // throws what players would take for a slip
  RECORD(CollectableEventConfig, addressableKey, title, popupPriority, forceEnter, attemptLimit, objectToFinish,
         rejoinable, minStageToEnter, durationSeconds, gracePeriod, playerCount, collectableData, joinReward)
};

struct TournamentConfigData : CollectableEventConfig {
  TournamentConfigData() { popupPriority = 400; }
  bool shouldJoin = false;  // by an invitation; else a tap on the icon joins
  AIConfigWithFrenzy aiConfig;
  engine::List<RemoteRewardData> placementRewards = engine::List<RemoteRewardData>::New();  // from the first place on
  void CheckConfig() const;
  void CheckContent() const;
  RECORD_OF(TournamentConfigData, CollectableEventConfig, shouldJoin, aiConfig, placementRewards)
};

struct CollaborateConfigData : CollectableEventConfig {
  // A chest on the road, and what all together must have collected for it.
  struct Milestone {
    RemoteRewardData reward;
    int requiredCollectableAmount = 0;
    RECORD(Milestone, reward, requiredCollectableAmount)
  };
  AIConfig aiConfig;
  engine::List<Milestone> milestones = engine::List<Milestone>::New();
  void CheckConfig() const;
  void CheckContent() const;
  RECORD_OF(CollaborateConfigData, CollectableEventConfig, aiConfig, milestones)
};
