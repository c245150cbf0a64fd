#include "run/waves/WaveCheck.h"

#include <fmt/format.h>

#include <map>
#include <numeric>
#include <tuple>

#include "engine/content/Template.h"
#include "engine/core/SceneObject.h"
#include "player/config/GameSettings.h"
#include "run/state/EnemyDataSO.h"
#include "run/world/VisualReferences.h"

using engine::AssetRef;
using engine::Assets;

namespace {

constexpr const char* kKinds = "enemies/kinds";
constexpr int kFirstFew = 4;  // in the tutorial
constexpr float kMost = 600;  // that are alive at once
// From one wave to the next, as a factor: crowds double after a boss, and no more.
constexpr float kSteepest = 4;
constexpr float kSight = 16, kFastest = 600, kLongestWave = 120;

bool IsBoss(const EnemyDataSO& kind) { return kind.type == EnemyType::BOSS; }

class WaveCheck {
 public:
  std::vector<std::string> Faults() {
    std::map<std::string, std::string> names;
    for (const std::string& path : Assets::Below(kKinds)) {
      const auto kind = Find(path);
      if (!kind) continue;
      asset = path, CheckKind(*kind);
      const auto [first, isNew] = names.emplace(kind->nameStr, path);
      if (!isNew) Tell("its name '{}' is that of {}", kind->nameStr, first->second);
    }
    const auto settings = Assets::Load<GameSettings>("settings/game");
    for (int i = 0; i < settings->stageDataRefs.Count(); i++) {
      const auto stage = CheckStage(settings->stageDataRefs[i]);
      if (!stage) continue;
      if (stage->stageNo != i + 1) Tell("its stageNo must be {}, not {}", i + 1, stage->stageNo);
      CheckStrength(*stage, 0);
    }
    if (const auto tutorial = CheckStage(settings->tutorialStageDataRef)) CheckTutorial(*tutorial);
    asset = "settings/game";
    CheckSettings(*settings);
    return std::move(faults);
  }

 private:
  template <class... Args>
  void Tell(fmt::format_string<Args...> fault, Args&&... args) {
    faults.push_back(
        fmt::format("{}/{}.json: {}", Assets::Folder(), asset, fmt::format(fault, std::forward<Args>(args)...)));
  }

  // Null when it is no such asset or faulty: the check of single files tells that of all but those named in code.
  std::shared_ptr<const EnemyDataSO> Find(const AssetRef& ref) {
    try {
      return Assets::Load<EnemyDataSO>(ref);
    } catch (const engine::Error&) {
      return nullptr;
    }
  }

  // ---- Kinds

  // The hero couldn't see such an enemy, hit it or get away from it.
  void CheckValues(const EnemyDataSO& kind) {
    if (!kind.assetReference.IsValid()) Tell("it needs an assetReference");
    for (const auto& [name, value] : {std::pair("baseHealth", kind.baseHealth),
                                      {"radius", kind.radius},
                                      {"mass", kind.mass},
                                      {"worth", kind.worth}}) {
      if (value <= 0) Tell("its {} must be more than 0", name);
    }
    if (kind.baseDamage < 0) Tell("its baseDamage can't be less than 0");
    const float speed = kind.baseMovementSpeed;
    if (speed < 0 || speed > kFastest || (speed == 0 && !IsRemains(kind)))
      Tell("at a speed of {} it is no enemy", speed);
    CheckAttack(kind);
  }

  // What a fallen skull leaves: it lies there until the skull rises again.
  static bool IsRemains(const EnemyDataSO& kind) {
    return kind.type == EnemyType::MELEE1 && kind.baseMovementSpeed == 0;
  }

  void CheckAttack(const EnemyDataSO& kind) {
    const std::string type = engine::EnumName(kind.type);
    const bool rises = kind.type == EnemyType::MELEE1 && !IsRemains(kind);  // the cooldown is that of its remains
    if (kind.ShowCooldown() && !rises && kind.cooldown <= 0) Tell("{} needs a cooldown", type);
    if (kind.ShowRanged() && (kind.range <= 0 || kind.range > kSight)) {
      Tell("with a range of {} {} shoots at nobody, or from out of sight", kind.range, type);
    }
    const bool onlyCalls = kind.type == EnemyType::RANGE4;
    if (kind.ShowProjectileSpeed() && !onlyCalls && kind.projectileSpeed <= 0) Tell("{} needs a projectileSpeed", type);
    if (kind.ShowProjectileCount() && kind.projectileCount < 1) Tell("{} needs a projectileCount", type);
  }

  void CheckKind(const EnemyDataSO& kind) {
    CheckValues(kind);
    const bool isRemains = IsRemains(kind);
    if (kind.ShowMinion() && !isRemains && !kind.minionSo.IsValid())
      Tell("{} needs a minionSo", engine::EnumName(kind.type));
    if (kind.type == EnemyType::RANGE2 && !HasParticles(kind.assetReference)) {
      Tell("the VisualReferences of {} need a particle system, for RANGE2", kind.assetReference.Path());
    }
    if (!IsBoss(kind)) return;
    if (kind.basicAttack == BasicAttack::NONE) Tell("a boss needs a basicAttack");
    if (kind.skills.Count() < 2) Tell("a boss needs two skills, not {}", kind.skills.Count());
  }

  static bool HasParticles(const AssetRef& looks) {
    if (!looks.IsValid()) return false;
    engine::SceneObject* object = Assets::Load<engine::Template>(looks)->Copy();
    const auto* references = object->Get<VisualReferences>();
    const bool has = references && references->particleSystems.Count() > 0;
    object->Destroy();
    return has;
  }

  void CheckSettings(const GameSettings& settings) {
    const auto swarm = Find(settings.swarmRef), mega = Find(settings.megaBossRef);
    if (swarm && !settings.ingameAssetRefs.visualRefs.Has(swarm->nameStr)) {
      Tell("visualRefs: the swarm '{}' is missing, for the flocks of bosses", swarm->nameStr);
    }
    // These need the walls of a cage. A called boss has none.
    if (mega && mega->basicAttack == BasicAttack::BOUNCER) Tell("megaBossRef: he can't have BOUNCER");
    for (const EnemySkill skill : {EnemySkill::CHARGE, EnemySkill::SPLITTINGPROJECTILES, EnemySkill::MOVINGZONES}) {
      if (mega && mega->skills.Contains(skill)) Tell("megaBossRef: he can't have {}", engine::EnumName(skill));
    }
  }

  // ---- Stages

  std::shared_ptr<const StageData> CheckStage(const AssetRef& ref) {
    std::shared_ptr<const StageData> stage;
    try {
      stage = Assets::Load<StageData>(ref);
    } catch (const engine::Error&) {
      return nullptr;
    }
    asset = ref.Path();
    for (const auto& [name, value] : {std::pair("countMultiplier", stage->countMultiplier),
                                      {"healthMultiplier", stage->healthMultiplier},
                                      {"damageMultiplier", stage->damageMultiplier}}) {
      if (value <= 0) Tell("its {} must be more than 0", name);
    }
    const auto& waves = stage->stageWaveData;
    if (waves.Count() != StageData::kWaves) Tell("a stage has {} waves, not {}", StageData::kWaves, waves.Count());
    for (int i = 0; i < waves.Count(); i++) {
      CheckWave(i, waves[i]);
      CheckCrowd(i, waves[i], stage->countMultiplier);
      CheckAnnouncement(i, waves[i], i + 1 < waves.Count() ? waves[i + 1] : ChapterWaveData());
    }
    return stage;
  }

  void CheckCrowd(int number, const ChapterWaveData& wave, float factor) {
    float all = 0;
    for (const int count : wave.enemyCount) {
      if (count < 0) Tell("wave {}: {} of a kind can't come", number, count);
      all += static_cast<float>(count) * wave.countMultiplier * factor;
    }
    if (all < 0 || (all > kMost && !wave.isHorde)) Tell("wave {}: {:.0f} enemies can't come", number, all);
  }

  // One slip in a factor would end every run there, or leave nothing to fight.
  void CheckStrength(const StageData& stage, int from) {
    float lastHealth = 0, lastDamage = 0;
    const auto compare = [this](int number, const char* what, float now, float& last) {
      if (last > 0 && (now > kSteepest * last || now < last / kSteepest))
        Tell("wave {}: {:.2f} times the {} of the one before", number, now / last, what);
      last = now;
    };
    for (int i = from; i < stage.stageWaveData.Count(); i++) {
      const ChapterWaveData& wave = stage.stageWaveData[i];
      if (wave.isBoss || wave.isHorde || wave.enemies.IsEmpty()) continue;
      CheckFirst(i, wave, stage);
      float health = 0, damage = 0;
      for (int j = 0; j < wave.enemies.Count(); j++) {
        const auto kind = Find(wave.enemies[j]);
        if (!kind) return;
        const float count = static_cast<float>(wave.enemyCount[j]) * wave.countMultiplier;
        health += count * kind->baseHealth * wave.healthMultiplier * wave.crowdHealth;
        damage += count * kind->baseDamage * kind->worth * wave.damageMultiplier * wave.crowdDamage;
      }
      compare(i, "health", health, lastHealth);
      compare(i, "damage", damage, lastDamage);
    }
  }

  // Half of a wave's experience is in the first three who come.
  void CheckFirst(int number, const ChapterWaveData& wave, const StageData& stage) {
    for (const WaveChange& change : stage.changes) {
      if (change.at.Contains(number) && change.guests) return;  // thieves, who are meant to
    }
    const auto first = Find(wave.enemies[0]);
    if (!first || (first->type != EnemyType::RUNNER1 && first->type != EnemyType::RUNNER2)) return;
    Tell("wave {}: half of its experience runs away with '{}', its first kind", number, wave.enemies[0].Path());
  }

  void CheckWave(int number, const ChapterWaveData& wave) {
    int bosses = 0;
    for (int i = 0; i < wave.enemies.Count(); i++) {
      const auto kind = Find(wave.enemies[i]);
      if (!kind) {
        Tell("wave {}: there is no enemy '{}'", number, wave.enemies[i].Path());
      } else if (IsBoss(*kind)) {
        bosses += wave.enemyCount[i];
        if (i > 0) Tell("wave {}: its boss must be the first of its enemies", number);
      }
    }
    if (bosses != wave.isBoss) Tell("wave {}: it has {} bosses, not {}", number, bosses, int{wave.isBoss});
    if (wave.duration < 0 || wave.duration > kLongestWave) Tell("wave {}: it can't last {} s", number, wave.duration);
    if (wave.isHorde && wave.enemies.Count() > 1) Tell("wave {}: a horde is of one kind, and has no guests", number);
    if (wave.isHorde && (!wave.enemies || wave.enemyCount[0] <= 0)) Tell("wave {}: who is the horde?", number);
    if (wave.isElite && !wave.elites) Tell("wave {}: who are its elites?", number);
    for (const AssetRef& elite : wave.elites) {
      const auto kind = Find(elite);
      if (!kind || IsBoss(*kind)) Tell("wave {}: '{}' can't be an elite", number, elite.Path());
    }
    if (wave.isBoss != (wave.isFirstMilestone || wave.isSecondMilestone || wave.isFinalMilestone)) {
      Tell("wave {}: a boss is a milestone, and nobody else is", number);
    }
  }

  // The player is warned, and has others to fight meanwhile.
  void CheckAnnouncement(int number, const ChapterWaveData& wave, const ChapterWaveData& next) {
    const std::tuple announced{wave.preHorde, wave.preElite, wave.preBoss},
        comes{next.isHorde, next.isElite && !next.isBoss, next.isBoss};  // a boss may have guards
    if (announced != comes) Tell("wave {}: what it announces isn't what comes next", number);
    if (announced != std::tuple{false, false, false} && (!wave.enemies || wave.isHorde || wave.isBoss)) {
      Tell("wave {}: an announcement needs enemies of its own", number);
    }
  }

  void CheckTutorial(const StageData& stage) {
    const auto count = [&stage](int wave) {
      const auto& counts = stage.stageWaveData[wave].enemyCount;
      return std::accumulate(counts.begin(), counts.end(), 0);
    };
    if (stage.stageWaveData.Count() < 2) return;
    CheckStrength(stage, 2);
    if (count(0) != 0) Tell("wave 0: nobody comes while he learns to walk");
    if (count(1) < kFirstFew) Tell("wave 1: it needs {} enemies for his first level", kFirstFew);
    if (stage.countMultiplier != 1 || stage.stageWaveData[1].countMultiplier != 1)
      Tell("wave 1: nothing multiplies it");
  }

  std::string asset;  // that is looked at
  std::vector<std::string> faults;
};

}  // namespace

std::vector<std::string> CheckWaves() { return WaveCheck().Faults(); }
