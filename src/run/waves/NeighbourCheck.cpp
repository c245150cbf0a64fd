#include "run/waves/NeighbourCheck.h"

#include <fmt/format.h>

#include <set>

#include "engine/content/Assets.h"
#include "player/config/GameSettings.h"
#include "player/config/StageData.h"
#include "run/state/EnemyDataSO.h"

using engine::AssetRef;
using engine::Assets;

namespace {

using Names = std::set<std::string>;

// The same kind of enemy in another colour counts as somebody else.
std::string LookOf(const AssetRef& kind, int stage) {
  const auto loaded = Assets::Load<EnemyDataSO>(kind);
  return fmt::format("{} {}", loaded->assetReference.Path(), loaded->GetPaletteId(stage) + 1);
}

struct Night {
  Names grounds, people, hordes, ways, bosses;

  explicit Night(const StageData& stage) {
    const int index = stage.stageNo - 1;
    grounds.insert(stage.groundChunkAssetReference.Path());
    people.insert(LookOf(stage.stageWaveData[0].enemies[0], index));
    hordes.insert(LookOf(stage.t1AltEnemyRef, index));
    for (const ChapterWaveData& wave : stage.stageWaveData) {
      if (wave.isHorde) ways.insert(wave.horde);
      if (wave.isBoss) bosses.insert(LookOf(wave.enemies[0], index));
    }
  }
};

}  // namespace

std::vector<std::string> CheckNeighbours() {
  const auto settings = Assets::Load<GameSettings>("settings/game");
  std::vector<std::string> faults;
  std::unique_ptr<Night> last;
  for (const AssetRef& ref : settings->stageDataRefs) {
    std::unique_ptr<Night> night;
    try {
      night = std::make_unique<Night>(*Assets::Load<StageData>(ref));
    } catch (const engine::Error&) {  // WaveCheck reports a stage that can't be loaded
    }
    if (last && night) {
      for (const auto& [what, names] : {std::pair("ground", &Night::grounds),
                                        {"first creature", &Night::people},
                                        {"horde", &Night::hordes},
                                        {"way of a horde", &Night::ways},
                                        {"boss", &Night::bosses}}) {
        for (const std::string& name : (*night).*names) {
          if (!((*last).*names).contains(name)) continue;
          faults.push_back(fmt::format("{}/{}.json: the stage before has the same {}: {}", Assets::Folder(), ref.Path(),
                                       what, name));
        }
      }
    }
    last = std::move(night);
  }
  return faults;
}
