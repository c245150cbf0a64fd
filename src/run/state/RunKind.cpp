#include "run/state/RunKind.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/Static.h"
#include "player/progress/BossRushData.h"
#include "run/state/GameStateSaveData.h"

namespace {

engine::Static<RunKind> current;

}  // namespace

const RunKind& RunKind::Current() { return *current; }

void RunKind::Decide() {
  const GameStateSaveData& save = Saved<GameStateSaveData>();
  current = RunKind{.mode = SaveLoadManager::IsTutorialActive() ? Tutorial
                            : save.IsDailyMode()                ? BossRush
                                                                : Stage,
                    .stage = save.StageOfRun(),
                    .isContinued = save.available};
}

std::optional<BossRushDataSetting> RunKind::Rush() const {
  if (!IsBossRush()) return {};
  return Saved<BossRushData>().GetSetting();
}
