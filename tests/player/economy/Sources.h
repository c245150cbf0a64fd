#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/data/Date.h"
#include "engine/data/Json.h"
#include "player/config/RemoteFeatures.h"
#include "player/progress/AdData.h"
#include "player/progress/QuestData.h"
#include "player/rewards/RemoteRewardData.h"

namespace brennet {
struct EventRhythm;
}

// Something that gives a player things besides his runs, such as quests: src/player/economy/README.md tells how a
// feature becomes one.
struct Source {
  using Gift = RemoteRewardData;
  // A visit to it, after the runs of a day.
  struct Visit {
    int day = 0;  // since it opened, from 0
    int runsPerDay = 0;
    engine::DateTime now;  // on the clock on the wall
  };
  // When it opens: with a feature, or after so many runs and from a stage on.
  struct Opening {
    std::optional<FeatureType> feature;
    int runs = 0, stage = 1;
    bool IsDue() const;
    auto operator<=>(const Opening&) const = default;
  };
  using Taking = std::function<Gift(const Visit&)>;

  const char* name = nullptr;
  double gold = 0, gems = 0;  // what it may bring a day on stages 11 to 20; gold in runs
  int days = 0;               // it gives on its first ones only, and that is what it may bring then; 0: always
  Opening opening;
  ContextCategory reason = ContextCategory::Null;
  Taking take;
  bool isBuilt = false;  // players of `./bench life` are expected to have it, too
  bool needsAdverts = false;

  static std::vector<Source> All();

  static Taking Every(int days, Gift gift);  // on the last of so many days, for those that aren't built yet
  // Each time that the calendar brings it. `gift` gets its configuration.
  static Taking EachTime(const char* event, std::function<Gift(const engine::Json& config)> gift);
  static std::shared_ptr<const brennet::EventRhythm> RhythmOf(const std::string& event);
  static Gift ContentOf(const std::string& product);  // of the store
  static bool TryFree(RewardedType type);             // takes one of the day's attempts
  static int LastStage();
};

// Each in the file of its feature.
namespace sources {

using Gift = Source::Gift;
using Visit = Source::Visit;

void TakeAll(const Quests& quests, ContextCategory reason);  // all that these have ready

Source IdleEarnings();
Source NightGuard();
Source FreeGoldPack();
Source DailyGift();
Source FirstWeek();
Source DailyQuests();
Source DailyOffers();
Source BattlePass();
Source BossRush();
Source Roulette();
Source WeeklyQuests();
Source Achievements();
Source BlackMarket();
Source StepOffers();
Source PiggyBank();
Source Tournament();
Source SharedGoal();
Source Tower();
Source GoldPackForAdvert();
Source RouletteForAdverts();
Source Snitch();
Source AdvertMeter();
Source StepOffersForAdverts();

}  // namespace sources
