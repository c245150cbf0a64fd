#pragma once
#include <memory>
#include <string>

#include "engine/content/AssetRef.h"
#include "engine/data/Json.h"
#include "engine/data/Record.h"
#include "player/config/RemoteFeatures.h"

// References to enemies name an EnemyDataSO.

ENUM(EventType, SWARM);

// A crowd that may come beside the enemies of a wave.
struct EventData {
  EventType type = EventType::SWARM;
  int chance = 0, maxRepeat = 0;
  float delay = 0;
  engine::List<engine::AssetRef> enemies;
  int enemyCount = 0;
  float speed = 0;

  const engine::AssetRef& GetRandomEnemy() const;
  RECORD(EventData, type, chance, maxRepeat, delay, enemies, enemyCount, speed)
};

ENUM(HordeWay, AROUND, RING, FRONTS, ROWS);

// How a horde comes: who is in it beside the stage's own kind, and from where.
struct HordeData {
  std::string text;                     // its key: what the player reads before
  std::string kind;                     // below enemies/kinds, who comes in place of the stage's own
  engine::Map<std::string, int> oneIn;  // kinds below enemies/kinds: every so manieth is one of them
  int starOneIn = 0;                    // every so manieth is the stage's star; 0: none
  HordeWay from = HordeWay::AROUND;
  float gap = 0;    // that is left open: degrees of a ring, units between the parts of a row
  float width = 0;  // of a front or a row
  int most = 600;   // who live at once
  int burst = 0;    // how many come in one go; 0: one after the other, without end
  float every = 0;  // seconds from one burst to the next
  float speed = 1;  // of its first kind, beside its usual one
  float health = 1, damage = 1;
  RECORD(HordeData, text, kind, oneIn, starOneIn, from, gap, width, most, burst, every, speed, health, damage)
};

// Of the stage's horde, beside a boss: slow, and so weak that one blow ends them. One after the other they come.
struct CompanyData {
  int count = 0;
  float health = 1, speed = 1;  // parts of their kind's
  float seconds = 0;            // until the last of them is there
  RECORD(CompanyData, count, health, speed, seconds)
};

struct ChapterWaveData {
  engine::List<EventData> eventData;
  engine::List<engine::AssetRef> enemies;  // behind a boss: his company
  engine::List<engine::AssetRef> elites;
  engine::List<int> enemyCount;  // of each kind, before the factors of wave and stage
  float healthMultiplier = 1, damageMultiplier = 1, countMultiplier = 1;
  // For its usual enemies alone, not for elites and bosses: so a stage's cast comes out as strong as any other. Worked
  // out when the stage is loaded.
  float crowdHealth = 1, crowdDamage = 1;
  std::string horde;  // by its name in stages/waves/roles; without one it comes from all sides
  HordeData hordeData;
  CompanyData company;  // of a boss for whom the stage names no guests
  float duration = 10;  // seconds; 8 stands for the duration that is set remotely
  bool isHorde = false, isBoss = false, isElite = false;
  bool preHorde = false, preElite = false, preBoss = false;  // he is warned of what the next wave is, as it says
  bool resetCam = false;                                     // the camera goes back to see more
  bool isFirstMilestone = false, isSecondMilestone = false, isFinalMilestone = false;

  float GetDuration(float waveDuration) const;
  RECORD(ChapterWaveData, eventData, enemies, elites, enemyCount, healthMultiplier, damageMultiplier, countMultiplier,
         (crowdHealth, engine::NotStored()), (crowdDamage, engine::NotStored()), horde,
         (hordeData, engine::NotStored()), company, duration, isHorde, isBoss, isElite, (preHorde, engine::NotStored()),
         (preElite, engine::NotStored()), (preBoss, engine::NotStored()), resetCam, isFirstMilestone, isSecondMilestone,
         isFinalMilestone)
};

// What some waves of a stage are beside, or instead of, what they are on all stages.
struct WaveChange {
  engine::List<int> at;                  // numbers of the waves, from 0; without them `from` and `to` count
  int from = 0, to = 89;                 // all usual waves between them: none of a horde, an elite or a boss
  engine::Map<std::string, int> guests;  // who comes, too, and how many: kinds below enemies/kinds
  std::string event;                     // by its name in stages/waves/roles: who comes that other waves don't have
  engine::Json wave;                     // fields of ChapterWaveData, in place of those in stages/waves/roles
  RECORD(WaveChange, at, from, to, guests, event, wave)
};

// How much more or less than later enemies bear and hurt in the first wave. Their health goes to 1 up to the first
// boss, their blows up to the wave from which they hit with full force.
struct BeginningData {
  float healthMultiplier = 1, damageMultiplier = 1;
  int fullForceFrom = 18;
  RECORD(BeginningData, healthMultiplier, damageMultiplier, fullForceFrom)
};

// A stage as designers set it.
struct StageData {
  static constexpr int kWaves = 90, kMilestones = 3, kWavesPerMilestone = kWaves / kMilestones;      // a boss ends each
  static std::string TitleKey(int stage) { return "ui_stage_stageTitle_" + std::to_string(stage); }  // of its name
  // Of what the player reads on the way there.
  static std::string SentenceKey(int stage) { return "ui_stage_sentence_" + std::to_string(stage); }

  int stageNo = 0;
  float countMultiplier = 1, healthMultiplier = 1, damageMultiplier = 1;  // of its enemies
  engine::List<ChapterWaveData> stageWaveData;                            // all waves, once the stage is loaded
  engine::AssetRef waveListRef;  // where they come from, but for the first ones that the stage's file has itself
  // Who comes from a wave on, and in which proportion: kinds below enemies/kinds. They take the place of those in the
  // list, are as many, and all together bear as much and hit as hard.
  engine::Map<int, engine::Map<std::string, float>> cast;
  engine::List<std::string> hordes;  // how each of them comes, by the names in stages/waves/roles
  BeginningData beginning;
  engine::List<WaveChange> changes;
  std::shared_ptr<const WallInfo> arena;  // none: the one that is set remotely, or open ground
  engine::AssetRef wallAssetReference, closedWallAssetReference;
  engine::AssetRef groundChunkAssetReference;  // 75 units square
  // Who can come: a run has them ready. The first two are its crowd and its horde, the third is its star.
  engine::AssetRef boss1Ref, boss2Ref, boss3Ref, elite1Ref, elite2Ref, t1EnemyRef, t1AltEnemyRef, t2EnemyRef,
      t3EnemyRef, t4EnemyRef;
  engine::AssetRef islandSpriteRef, ribbonSpriteRef, buttonSpriteRef, stageObjectRef;  // in the menu

  const engine::AssetRef& BossRef(int milestone) const;  // who ends that third of it, from 0

  void OnLoaded();  // in run/waves/WaveList.cpp, which knows the kinds of enemies

  RECORD(StageData, stageNo, countMultiplier, healthMultiplier, damageMultiplier, stageWaveData, waveListRef, cast,
         hordes, beginning, changes, arena, wallAssetReference, closedWallAssetReference, groundChunkAssetReference,
         boss1Ref, boss2Ref, boss3Ref, elite1Ref, elite2Ref, t1EnemyRef, t1AltEnemyRef, t2EnemyRef, t3EnemyRef,
         t4EnemyRef, islandSpriteRef, ribbonSpriteRef, buttonSpriteRef, stageObjectRef)
};

// ---- How stages were described before. No run reads these.

struct WaveData {
  engine::List<engine::AssetRef> enemies;
  engine::List<EventData> eventData;
  float duration = 30;
  int minEnemyCount = 0;
  float spawnRate = 0;
  bool spawnElite = false;

  const engine::AssetRef& GetRandomEnemy() const;
  RECORD(WaveData, enemies, eventData, duration, minEnemyCount, spawnRate, spawnElite)
};
struct LevelData {
  float totalDuration = 0;
  engine::List<WaveData> waveData;
  RECORD(LevelData, totalDuration, waveData)
};
struct ChapterAmbientSettings {
  engine::Color ambientSkyColor, ambientEquatorColor, ambientGroundColor;
  RECORD(ChapterAmbientSettings, ambientSkyColor, ambientEquatorColor, ambientGroundColor)
};
