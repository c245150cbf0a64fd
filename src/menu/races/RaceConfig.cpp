#include "menu/races/RaceConfig.h"

#include <algorithm>
#include <cmath>

#include "base/texts/LanguageManager.h"
#include "engine/content/Assets.h"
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

DrawRange AIConfig::LearningIn(double part) const {
  const auto faster = static_cast<float>(1 / std::clamp(part, 0.01, 1.0));
  return {learningBias.x * faster, learningBias.y * faster};
}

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

float AIConfigWithFrenzy::PaceAgainst(float power) const {
  constexpr float kComes = 0.9f, kWins = 1;  // who has just come to a stage has less, who wins it has more
  return GetMultiplier(std::clamp((power - kComes) / (kWins - kComes), 0.0f, 1.0f));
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

void CollectableEventConfig::CheckContent() const {
  for (const std::string& key : {title, ThingsKey()}) {
    if (LanguageManager::GetEnglishString(key).empty()) throw engine::Error("there is no text '" + key + "'");
  }
  const EventCollectableInfo& each = collectableData;
  for (const engine::AssetRef& part : {each.spriteReference, each.frameSpriteReference, each.prefabReference}) {
    if (!engine::Assets::Exists(part.Path())) throw engine::Error("there is no '" + part.Path() + "'");
  }
}

void TournamentConfigData::CheckConfig() const {
  CollectableEventConfig::CheckConfig();
  aiConfig.CheckConfig();
}

void TournamentConfigData::CheckContent() const {
  CollectableEventConfig::CheckContent();
  Expect(placementRewards.Count() == playerCount.grow / 2, "the upper half wins something");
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

void CollaborateConfigData::CheckContent() const {
  CollectableEventConfig::CheckContent();
  Expect(milestones.Count() >= 5 && milestones.Count() <= 7, "five to seven chests fit on the road");
}
