#include "Plans.h"

#include <cstdio>

#include "Processes.h"
#include "Runs.h"
#include "base/save/SaveLoadManager.h"
#include "player/config/RemoteFeatures.h"
#include "player/skills/EntityUtils.h"

std::vector<Plan> Plan::Make(int first, int last, int count) {
  struct Pair {
    char name[32];
    int stage;
    int plans;
  };
  struct Pairs {
    Pair all[64];
  };
  Pairs pairs = Gather<Pairs>(1, [](int, Pairs& pairs) {
    Runs::Prepare();
    size_t found = 0;
    for (const auto& [stage, types] : SaveLoadManager::remoteSpellData().evolves) {
      for (const SkillType type : types) {
        Pair& pair = pairs.all[found++];
        std::snprintf(pair.name, sizeof(pair.name), "%s", EntityUtils::SkillTypeToString(type).c_str());
        pair.stage = std::stoi(stage) - 1;
      }
    }
  })[0];
  std::vector<Plan> plans;
  for (int i = 0; i < (last - first + 1) * count; i++) {
    const int stage = first + i / count;
    Pair* next = pairs.all;
    for (Pair& each : pairs.all) {
      if (*each.name && each.stage <= stage && each.plans < next->plans) next = &each;
    }
    next->plans++;
    plans.push_back({stage, i % count + 1, next->name});
  }
  return plans;
}
