#include "run/state/RunKind.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/Static.h"
#include "engine/data/Preferences.h"
#include "player/progress/BossRushData.h"
#include "run/state/GameStateSaveData.h"

namespace {

engine::Static<RunKind> current;

// The first run's tutorial ends early, but its stage is made for new players up to the last boss: continued, it is
// still the first run. `kMark` remembers whether the run that was begun last is that one.
bool IsFirstRun(const GameStateSaveData& save) {
  constexpr const char* kMark = "v1firstRun";
  const bool wasFirst = engine::Preferences::GetInt(kMark) == 1;
  const bool isFirst = SaveLoadManager::IsTutorialActive() || (save.available && wasFirst);
  if (isFirst != wasFirst) engine::Preferences::SetInt(kMark, isFirst);
  return isFirst;
}

}  // namespace

const RunKind& RunKind::Current() { return *current; }

void RunKind::Decide() {
  const GameStateSaveData& save = Saved<GameStateSaveData>();
  current = RunKind{.mode = IsFirstRun(save)     ? Tutorial
                            : save.IsDailyMode() ? BossRush
                                                 : Stage,
                    .stage = save.StageOfRun(),
                    .isContinued = save.available};
}

std::optional<BossRushDataSetting> RunKind::Rush() const {
  if (!IsBossRush()) return {};
  return Saved<BossRushData>().GetSetting();
}
