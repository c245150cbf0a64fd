#include "player/config/WaveList.h"

#include "engine/content/Assets.h"
#include "engine/data/Numbers.h"

ASSET(WaveRoles);
ASSET(WaveList);

namespace {

const ChapterWaveData& RoleAt(const WaveRoles& all, int number) {
  for (const WaveRole& role : all.roles) {
    if (role.at.Contains(number)) return role.wave;
  }
  throw engine::Error(engine::FillIn("no role is for wave {0}", number));
}

}  // namespace

const WaveBand& WaveList::BandAt(int number) const {
  const WaveBand* found = nullptr;
  for (const WaveBand& band : bands) {
    if (band.from <= number) found = &band;
  }
  if (!found) throw engine::Error(engine::FillIn("no band is for wave {0}", number));
  return *found;
}

void WaveList::OnLoaded() { roles = engine::Assets::Load<WaveRoles>(rolesRef); }

ChapterWaveData WaveList::Make(int number, const StageData& stage) const {
  ChapterWaveData wave = RoleAt(*roles, number);
  const int part = number / 30;
  if (wave.isBoss) {
    wave.enemies = {part == 0 ? stage.boss1Ref : part == 1 ? stage.boss2Ref : stage.boss3Ref};
    return wave;
  }
  const WaveBand& band = BandAt(number);
  wave.healthMultiplier *= band.healthMultiplier;
  wave.damageMultiplier *= band.damageMultiplier;
  if (wave.isHorde) {
    wave.enemies = {stage.t1AltEnemyRef};
  } else {
    wave.enemies = engine::List<engine::AssetRef>::New();
    wave.enemyCount = engine::List<int>::New();
    for (const auto& [kind, count] : band.enemies) {
      wave.enemies.Add("enemies/kinds/" + kind);
      wave.enemyCount.Add(count);
    }
  }
  if (wave.isElite) {
    wave.elites = {part == 1 ? stage.elite2Ref : stage.elite1Ref};
    if (part == 2) wave.elites.Add(stage.elite2Ref);
  }
  return wave;
}
