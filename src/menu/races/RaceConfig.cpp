#include "menu/races/RaceConfig.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Error.h"
#include "engine/core/Random.h"
#include "player/events/EventRecords.h"

EVENT_RECORD(TournamentConfigData, "tournament");
EVENT_RECORD(CollaborateConfigData, "shared-goal");

namespace {

void Expect(bool isSound, const char* fault) {
  if (!isSound) throw engine::Error(fault);
}

bool IsSound(const DrawRange& range) { return range.x >= 0 && range.x <= range.y && std::isfinite(range.y); }

}  // namespace

float DrawRange::Draw() const { return engine::Random::Range(x, y); }

void AIConfig::CheckConfig() const {
  Expect(defaultCollectablePerHour > 0, "`aiConfig` is missing, or its opponents collect nothing");
  Expect(IsSound(aiSpread) && IsSound(learningBias), "`aiSpread` and `learningBias` go from 0 or more to no less");
}

void AIConfigWithFrenzy::CheckConfig() const {
  AIConfig::CheckConfig();
  Expect(frenzyExponential > 0 && std::isfinite(frenzyExponential), "`frenzyExponential` must be above 0");
}

// A stage without a difficulty makes everybody endlessly strong: then it says nothing.
float AIConfigWithFrenzy::GetMultiplier(float power) const {
  const float multiplier = std::pow(frenzyExponential, power);
  return std::isfinite(power) && std::isfinite(multiplier) ? multiplier : frenzyExponential;
}

void CollectableEventConfig::CheckConfig() const {
  Expect(playerCount.start > 0 && playerCount.grow >= playerCount.start, "`playerCount` is missing, or shrinks");
  const EventCollectableInfo& each = collectableData;
  Expect(std::min({each.dropFrequency, each.dropAmount, each.eliteDropAmount, each.bossDropAmount,
                   each.stageCompleteReward}) >= 0,
         "`collectableData` has amounts below 0");
  Expect((each.dropAmount > 0 && each.dropFrequency > 0) || each.eliteDropAmount > 0 || each.bossDropAmount > 0,
         "`collectableData` is missing, or nothing drops");
}

void TournamentConfigData::CheckConfig() const {
  CollectableEventConfig::CheckConfig();
  aiConfig.CheckConfig();
}

void CollaborateConfigData::CheckConfig() const {
  CollectableEventConfig::CheckConfig();
  aiConfig.CheckConfig();
  Expect(!milestones.IsEmpty(), "`milestones` are missing");
  int last = 0;
  for (const Milestone& each : milestones) {
    Expect(each.requiredCollectableAmount > last, "`milestones` must be above 0 and rise");
    last = each.requiredCollectableAmount;
  }
}
