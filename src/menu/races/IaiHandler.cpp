#include "menu/races/IaiHandler.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/save/SaveService.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/Random.h"
#include "menu/races/RandomNameGenerator.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/TrackingEventData.h"

using orvell::SaveService;

namespace {

constexpr const char* kOpponents = "_AIData";
constexpr const char* kSeed = "_nicknameSeed";
constexpr const char* kLastUpdate = "_lastUpdateTimeStamp";
constexpr const char* kCount = "_growCount";

int64_t Now() { return ServerTimeController::Now().ToUnixSeconds(); }

}  // namespace

void IaiHandler::Initialize(const std::string& saveKey, int startCount, int growCount, float defaultCollectablePerHour,
                            DrawRange learningBiasRange, DrawRange spreadPercentRange, engine::DateTime expireTime) {
  this->saveKey = saveKey;
  this->expireTime = expireTime;
  opponents = {};
  opponents.aiCount = std::max(SaveService::Get(Key(kCount), std::max(startCount, 0)), 0);
  opponents.growCount = growCount;
  opponents.defaultCollectablePerHour = defaultCollectablePerHour;
  opponents.learningBiasRange = learningBiasRange;
  opponents.spreadPercentRange = {std::max(spreadPercentRange.x, 0.0f), std::max(spreadPercentRange.y, 0.0f)};
}

std::vector<std::string> IaiHandler::GetNicknames() {
  return RandomNameGenerator::GenerateRandomNicknames(opponents.aiCount, GetOrCreateNicknameSeed());
}

std::vector<int> IaiHandler::GetCollectableCounts(float multiplier) {
  const int64_t now = Now();
  const bool isNew = !SaveService::Has(Key(kOpponents));
  Load(now);
  const int64_t collected = CollectedSince(opponents.lastUpdate);
  if (opponents.ProcessAIBehaviour(now, expireTime.ToUnixSeconds(), collected, multiplier) || isNew) {
    SaveService::Set(Key(kLastUpdate), opponents.lastUpdate);
    SaveService::Set(Key(kCount), opponents.aiCount);
    SaveService::Set(Key(kOpponents), opponents.all);
  }
  std::vector<int> counts;
  for (const AIData& each : opponents.all) counts.push_back(each.collectableCount);
  return counts;
}

// Damaged ones, and a last update that is missing, begin now.
void IaiHandler::Load(int64_t now) {
  using All = engine::List<AIData>;
  const All stored = SaveService::Has(Key(kOpponents)) ? SaveService::Get(Key(kOpponents), All()) : All();
  if (!stored) return opponents.GenerateDefaultAIData(now);
  opponents.all = stored;
  opponents.aiCount = stored.Count();
  opponents.lastUpdate = SaveService::Get(Key(kLastUpdate), now);
}

// In runs that ended after that time. Attempts lie in the order in which they ended.
int64_t IaiHandler::CollectedSince(int64_t time) const {
  int64_t sum = 0;
  for (int stage = Saved<ConvertedPlayerData>().GetCurrentStageIndex(); stage >= 0; stage--) {
    const engine::List<AttemptInfo> attempts = Saved<TrackingEventData>().GetAttemptInfos(stage);
    for (int i = attempts.Count() - 1; i >= 0 && attempts[i].AttemptTimeUnix > time; i--) {
      sum += attempts[i].GetEventCollectableCollected(saveKey);
    }
  }
  return sum;
}

int IaiHandler::GetOrCreateNicknameSeed() const {
  if (!SaveService::Has(Key(kSeed))) SaveService::Set(Key(kSeed), engine::Random::Range(0, 999'999));
  return SaveService::Get(Key(kSeed), 0);
}

void IaiHandler::EraseEventData(const std::string& saveKey) {
  for (const char* each : {kSeed, kOpponents, kCount, kLastUpdate}) SaveService::Delete(saveKey + each);
}
