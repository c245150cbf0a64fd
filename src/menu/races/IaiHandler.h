#pragma once
#include <string>
#include <vector>

#include "engine/data/Date.h"
#include "menu/races/Opponents.h"

// Simulates the player's opponents in a race, or his companions in a shared goal.
class IAIHandler {
 public:
  virtual ~IAIHandler() = default;
  // Counts are without the player. `expireTime`: when it ends for him, in UTC.
  virtual void Initialize(const std::string& saveKey, int startCount, int growCount, float defaultCollectablePerHour,
                          DrawRange learningBiasRange, DrawRange spreadPercentRange, engine::DateTime expireTime) = 0;
  virtual std::vector<std::string> GetNicknames() = 0;
  // What each has collected by now. Call it before GetNicknames: more may have joined.
  virtual std::vector<int> GetCollectableCounts(float multiplier) = 0;
  virtual void EraseEventData() = 0;
};

// Keeps them in the preferences, each value under the event's id, so that the same opponents are there again after a
// restart.
class IaiHandler final : public IAIHandler {
 public:
  void Initialize(const std::string& saveKey, int startCount, int growCount, float defaultCollectablePerHour,
                  DrawRange learningBiasRange, DrawRange spreadPercentRange, engine::DateTime expireTime) override;
  std::vector<std::string> GetNicknames() override;
  std::vector<int> GetCollectableCounts(float multiplier) override;
  void EraseEventData() override { EraseEventData(saveKey); }
  static void EraseEventData(const std::string& saveKey);

 private:
  std::string Key(const char* name) const { return saveKey + name; }
  void Load(int64_t now);
  int64_t CollectedSince(int64_t time) const;
  int GetOrCreateNicknameSeed() const;

  std::string saveKey;
  engine::DateTime expireTime;
  Opponents opponents;
};
