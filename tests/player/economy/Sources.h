#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "engine/data/Date.h"
#include "player/config/RemoteFeatures.h"
#include "player/rewards/RemoteRewardData.h"

// Something that gives a player things besides his runs, such as quests. A feature that isn't built yet gives what it
// may bring. Who builds it lets its row ask the feature's own record, which books what is taken:
//   Gift DailyGift(const Visit&) {
//     if (!Saved<DailyLoginSaveData>().CanClaim()) return {};
// and says that it is built: then players of `./bench life` are expected to have it, too.
struct Source {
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

  const char* name;
  double gold, gems;  // what it may bring a day on stages 11 to 20; gold in runs
  Opening opening;
  ContextCategory reason;
  bool isBuilt;
  std::function<RemoteRewardData(const Visit&)> take;
  bool needsAdverts = false;

  static std::vector<Source> All();
};
