#include "run/waves/SpecialCheck.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

#include "engine/content/Assets.h"
#include "engine/content/Template.h"
#include "engine/core/SceneObject.h"
#include "player/config/GameSettings.h"
#include "run/state/EnemyDataSO.h"
#include "run/waves/WaveList.h"
#include "run/world/VisualReferences.h"

using engine::AssetRef;
using engine::Assets;

namespace {

constexpr int kMostElites = 5;   // at the same time, counting a boss's guards
constexpr float kMostShift = 6;  // how many times more or less often a kind may come when the cast changes
// Limits for a boss's multipliers in its wave.
constexpr float kLeastHealth = 0.25f, kMostHealth = 3, kLeastDamage = 0.1f, kMostDamage = 1.2f;

bool RunsAway(const AssetRef& kind) { return Assets::Load<EnemyDataSO>(kind)->RunsAway(); }

class SpecialCheck {
 public:
  std::vector<std::string> Faults() {
    const auto settings = Assets::Load<GameSettings>("settings/game");
    for (const AssetRef& ref : settings->stageDataRefs) {
      asset = ref.Path();
      try {
        CheckStage(*Assets::Load<StageData>(ref));
      } catch (const engine::Error&) {
        // WaveCheck reports a stage that can't be loaded.
      }
    }
    return std::move(faults);
  }

 private:
  template <class... Args>
  void Tell(fmt::format_string<Args...> fault, Args&&... args) {
    faults.push_back(
        fmt::format("{}/{}.json: {}", Assets::Folder(), asset, fmt::format(fault, std::forward<Args>(args)...)));
  }

  void CheckStage(const StageData& stage) {
    CheckWalls(stage);
    CheckCasts(stage);
    CheckWays(stage);
    std::map<std::string, int> bosses;
    for (int i = 0; i < stage.stageWaveData.Count(); i++) {
      const ChapterWaveData& wave = stage.stageWaveData[i];
      if (wave.isBoss) CheckBoss(i, wave, bosses);
      if (wave.isHorde && wave.enemies && RunsAway(wave.enemies[0])) Tell("wave {}: its horde runs away", i);
      if (wave.isHorde && wave.hordeData.starOneIn > 0 && !stage.t2EnemyRef.IsValid())
        Tell("wave {}: its horde needs a star, the t2EnemyRef", i);
      const HordeWay from = wave.hordeData.from;
      if (!wave.isHorde && (from == HordeWay::RING || from == HordeWay::ROWS))
        Tell("wave {}: only a horde can come as '{}'", i, wave.horde);
      const bool isAnnouncement = wave.preHorde || wave.preElite || wave.preBoss;
      if (wave.duration == 0 && !isAnnouncement && !wave.isBoss)
        Tell("wave {}: only one that announces somebody can have a duration of 0", i);
      CheckElites(i, wave, stage);
    }
  }

  // A closed arena has walls made of pieces; the walls of a corridor are as long as a chunk of the ground.
  void CheckWalls(const StageData& stage) {
    if (stage.wallAssetReference.Path().ends_with("piece")) Tell("wallAssetReference: a corridor isn't made of pieces");
    if (!stage.closedWallAssetReference.Path().ends_with("piece"))
      Tell("closedWallAssetReference: a closed arena is made of pieces");
  }

  void CheckCasts(const StageData& stage) {
    std::map<std::string, float> last;
    for (const auto& [from, shares] : stage.cast) {
      float all = 0;
      for (const auto& [name, share] : shares) all += share;
      for (const auto& [name, share] : shares) {
        const float now = share / all, before = std::exchange(last[name], now);
        if (before > 0 && (now > kMostShift * before || before > kMostShift * now))
          Tell("cast: from wave {} on '{}' comes {:.2f} times as often as before", from, name, now / before);
      }
    }
  }

  void CheckWays(const StageData& stage) {
    const int count = stage.hordes.Count();
    if (count != 0 && count != StageData::kMilestones)
      Tell("hordes: {} of them come, not {}", StageData::kMilestones, count);
    for (int i = 0; i < count; i++) {
      if (std::find(stage.hordes.begin(), stage.hordes.begin() + i, stage.hordes[i]) != stage.hordes.begin() + i)
        Tell("hordes: '{}' comes twice", stage.hordes[i]);
    }
  }

  void CheckBoss(int number, const ChapterWaveData& wave, std::map<std::string, int>& bosses) {
    const auto [first, isNew] = bosses.emplace(wave.enemies[0].Path(), number);
    if (!isNew) Tell("wave {}: its boss is that of wave {}", number, first->second);
    for (const auto& [name, value, least, most] :
         {std::tuple("healthMultiplier", wave.healthMultiplier, kLeastHealth, kMostHealth),
          {"damageMultiplier", wave.damageMultiplier, kLeastDamage, kMostDamage}}) {
      if (value < least || value > most)
        Tell("wave {}: a boss's {} must be {} to {}, not {}", number, name, least, most, value);
    }
  }

  void CheckElites(int number, const ChapterWaveData& wave, const StageData& stage) {
    int count = 0;
    for (const AssetRef& kind : wave.elites) {
      count++;
      if (!IsElite(kind)) Tell("wave {}: '{}' is no elite: its look has no mark", number, kind.Path());
    }
    for (int i = wave.isBoss; i < wave.enemies.Count(); i++) {
      if (!IsElite(wave.enemies[i])) continue;
      count += wave.enemyCount[i];
      if (!WaveList::IsGuest(stage, number, i))
        Tell("wave {}: '{}' is an elite, and no part of a crowd", number, wave.enemies[i].Path());
    }
    if (count > kMostElites) Tell("wave {}: {} elites can't come at once", number, count);
  }

  // Elites have a ring on the ground.
  bool IsElite(const AssetRef& kind) {
    const std::string look = Assets::Load<EnemyDataSO>(kind)->assetReference.Path();
    const auto [found, isNew] = elites.emplace(look, false);
    if (isNew) {
      engine::SceneObject* const object = Assets::Load<engine::Template>(look)->Copy();
      const auto* references = object->Get<VisualReferences>();
      found->second = references && references->mark;
      object->Destroy();
    }
    return found->second;
  }

  std::map<std::string, bool> elites;  // whether a look is an elite's
  std::string asset;                   // the file that is being checked
  std::vector<std::string> faults;
};

}  // namespace

std::vector<std::string> CheckSpecials() { return SpecialCheck().Faults(); }
