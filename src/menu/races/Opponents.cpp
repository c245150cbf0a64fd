#include "menu/races/Opponents.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Random.h"
#include "engine/data/Numbers.h"

namespace {

int Gain(double amount) { return std::isfinite(amount) ? std::max(engine::ToInt(amount), 0) : 0; }

}  // namespace

AIData Opponents::GenerateAIData(int count) const {
  AIData opponent{.collectableCount = count};
  opponent.collectablePerHour = defaultCollectablePerHour * spreadPercentRange.Draw();
  opponent.learningBias = learningBiasRange.Draw();
  return opponent;
}

void Opponents::GenerateDefaultAIData(int64_t now) {
  all = engine::List<AIData>::New();
  for (int i = 0; i < aiCount; i++) all.Add(GenerateAIData(0));
  lastUpdate = now;
}

bool Opponents::ProcessAIBehaviour(int64_t now, int64_t end, int64_t playerCollected, float multiplier) {
  if (lastUpdate > now) {  // the clock was ahead: else they would stand still until then
    lastUpdate = now;
    return true;
  }
  const int64_t span = std::min<int64_t>(std::min(end, now) - lastUpdate, MAX_UPDATE_HOUR * 3600);
  if (span < MIN_UPDATE_PERIOD * 60) return false;
  const double hours = static_cast<double>(span) / 3600;
  const double playerPace = static_cast<double>(playerCollected) / hours;
  for (AIData& each : all) {
    const double pace = each.collectablePerHour;
    each.collectableCount =
        engine::LimitedSum(each.collectableCount, Gain(hours * pace * static_cast<double>(multiplier)));
    if (playerCollected <= 0) continue;
    const double learned = pace + hours * (playerPace - pace) * static_cast<double>(each.learningBias);
    each.collectablePerHour = static_cast<float>(std::clamp(learned, 0.0, 1e9));
  }
  if (aiCount < growCount) TryGrowAICount(aiCount + engine::Random::Range(1, growCount - aiCount + 1));
  lastUpdate = now;
  return true;
}

// Who comes later has collected about as much as the others.
void Opponents::TryGrowAICount(int target) {
  int64_t sum = 0;
  for (const AIData& each : all) sum += each.collectableCount;
  const int64_t average = all.IsEmpty() ? 0 : sum / all.Count();
  for (; aiCount < target; aiCount++) {
    const double count = static_cast<double>(spreadPercentRange.Draw()) * static_cast<double>(average);
    all.Add(GenerateAIData(Gain(count)));
  }
}
