#include <algorithm>
#include <cstdio>
#include <iterator>
#include <memory>

#include "Bench.h"
#include "Processes.h"
#include "Runs.h"
#include "base/save/SaveLoadManager.h"
#include "base/time/ServerTimeController.h"
#include "engine/App.h"
#include "engine/core/Random.h"
#include "player/progress/DailyQuestsData.h"
#include "run/Pilot.h"

using enum QuestType;
using enum CustomEventType;

namespace {

constexpr int kKinds = static_cast<int>(unused), kDays = 31, kRuns = 3;
constexpr int kEndless = 1'000'000;
constexpr QuestType kBattles[] = {KillEnemies,   Revive,        BreakBoxes,    CollectBuff, CollectMagnet,
                                  CollectHealth, CompleteWaves, CompleteEvent, OpenSlot};

constexpr CustomEventType kSteps[] = {DefeatXEnemies,    DefeatXElites, DefeatXBosses,      WalkXKm,
                                      ReachLevelXInGame, BreakXBoxes,   CollectXGoldInGame, Get3EvolveNoReroll};

// Three battles of somebody, and what they would have done for the quests of each day of a month.
struct Evening {
  int counted[kKinds];           // by kind
  int done[kDays];               // of the eight quests
  int steps[std::size(kSteps)];  // what quests in steps count
};

struct Ear : std::enable_shared_from_this<Ear> {
  explicit Ear(Evening& evening) : evening(evening) {}
  void Hear(CustomEventType type, int amount, bool isTotal) {
    int& sum = evening.steps[std::ranges::find(kSteps, type) - kSteps];
    sum = isTotal ? std::max(sum, amount) : sum + amount;
  }
  Evening& evening;
};

// What is no battle takes a tap or two at home, and is only drawn when it is possible.
bool IsDone(const Evening& evening, const DailyQuest& quest) {
  if (quest.type == ReviveWithToken) return evening.counted[static_cast<int>(Revive)] > 0;
  const bool isBattle = std::ranges::find(kBattles, quest.type) != std::end(kBattles);
  return !isBattle || evening.counted[static_cast<int>(quest.type)] >= quest.targetValue;
}

void Play(int stage, int seed, Evening& evening) {
  engine::Random::Seed(seed);
  Runs::ComeTo(stage);
  auto& data = Saved<DailyQuestsData>();
  for (const QuestType each : kBattles) data.quests[each] = {.type = each, .targetValue = kEndless};
  data.activeQuestsDay = DailyQuestsData::GetDay();
  const auto ear = std::make_shared<Ear>(evening);
  for (const CustomEventType each : kSteps) CustomEventTracker::Subscribe(each, ear.get(), &Ear::Hear);
  Pilot pilot(Pilot::Named("gathers"), seed);
  for (int run = 0; run < kRuns; run++) pilot.PlayRun([] { engine::App::Step(1 / 60.0); });
  for (const auto& [type, quest] : data.quests) evening.counted[static_cast<int>(type)] = quest.currentValue;
  for (int day = 0; day < kDays; day++) {
    ServerTimeController::SetServerTime(engine::DateTime::Of(2027, 3, day + 1, 12));
    for (const auto& [type, quest] : data.GetQuests()) evening.done[day] += IsDone(evening, quest);
  }
}

}  // namespace

void TellQuestDays(const std::string& stages, int players) {
  const auto [first, last] = Runs::Stages(stages);
  const auto all = Gather<Evening>((last - first + 1) * players, [&, first = first](int i, Evening& evening) {
    Play(first + i / players, i % players + 1, evening);
  });
  for (int stage = first; stage <= last; stage++) {
    const auto begin = all.begin() + (stage - first) * players;
    std::printf("stage %d, three battles bring, the unluckiest fifth and the middle one:", stage + 1);
    for (const QuestType each : kBattles) {
      std::vector<int> counts;
      for (auto evening = begin; evening != begin + players; ++evening)
        counts.push_back(evening->counted[static_cast<int>(each)]);
      std::ranges::sort(counts);
      std::printf("  %s %d %d", engine::EnumName(each).c_str(), counts[counts.size() / 5], counts[counts.size() / 2]);
    }
    std::printf("\n  for quests in steps:");
    for (size_t kind = 0; kind < std::size(kSteps); kind++) {
      std::vector<int> counts;
      for (auto evening = begin; evening != begin + players; ++evening) counts.push_back(evening->steps[kind]);
      std::ranges::sort(counts);
      std::printf("  %s %d %d", engine::EnumName(kSteps[kind]).c_str(), counts[counts.size() / 5],
                  counts[counts.size() / 2]);
    }
    int whole = 0;
    for (auto evening = begin; evening != begin + players; ++evening)
      whole += static_cast<int>(std::ranges::count_if(evening->done, [](int done) { return done >= 6; }));
    std::printf("\n  six of eight quests done on %.0f%% of days\n", 100.0 * whole / (kDays * players));
  }
}
