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

// How a horde comes: which other kinds it has, and from where it comes.
struct HordeData {
  std::string text;                     // a key of the texts: what the player reads before
  std::string kind;                     // below enemies/kinds, who comes in place of the stage's own
  engine::Map<std::string, int> oneIn;  // kinds below enemies/kinds: one in so many enemies is of that kind
  int starOneIn = 0;                    // every so manieth is the stage's star; 0: none
  HordeWay from = HordeWay::AROUND;
  float gap = 0;    // that is left open: degrees of a ring, units between the parts of a row
  float width = 0;  // of a front or a row
  int most = 600;   // how many of them may live at once
  int burst = 0;    // how many come in one go; 0: one after the other, without end
  float every = 0;  // seconds from one burst to the next
  float speed = 1;  // a factor for the speed of its first kind
  float health = 1, damage = 1;
  float othersDamage = 1;  // a factor for its other kinds: some reach a careful player, whom the first kind never does
  RECORD(HordeData, text, kind, oneIn, starOneIn, from, gap, width, most, burst, every, speed, health, damage,
         othersDamage)
};

// Enemies of the stage's horde that accompany a boss: slow and weak, one after the other.
struct CompanyData {
  int count = 0;
  float health = 1, speed = 1;  // factors of the kind's own values
  float seconds = 0;            // seconds until the last enemy of the horde is there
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
  std::string horde;  // name of the horde's form in stages/waves/roles; empty: from all sides
  HordeData hordeData;
  CompanyData company;  // of a boss
  float duration = 10;  // seconds; 8 stands for the duration that is set remotely
  bool isHorde = false, isBoss = false, isElite = false;
  bool preHorde = false, preElite = false, preBoss = false;  // the player is warned that the next wave is such a one
  bool resetCam = false;                                     // whether the camera goes back to show more
  bool isFirstMilestone = false, isSecondMilestone = false, isFinalMilestone = false;

  float GetDuration(float waveDuration) const;
  RECORD(ChapterWaveData, eventData, enemies, elites, enemyCount, healthMultiplier, damageMultiplier, countMultiplier,
         (crowdHealth, engine::NotStored()), (crowdDamage, engine::NotStored()), horde,
         (hordeData, engine::NotStored()), company, duration, isHorde, isBoss, isElite, (preHorde, engine::NotStored()),
         (preElite, engine::NotStored()), (preBoss, engine::NotStored()), resetCam, isFirstMilestone, isSecondMilestone,
         isFinalMilestone)
};

// A change of some waves of a stage, compared to the list that all stages share.
struct WaveChange {
  engine::List<int> at;                  // numbers of the waves, from 0; without them `from` and `to` count
  int from = 0, to = 89;                 // all usual waves between them: none of a horde, an elite or a boss
  engine::Map<std::string, int> guests;  // who comes, too, and how many: kinds below enemies/kinds
  std::string event;                     // name in stages/waves/roles of additional enemies
  engine::Json wave;                     // fields of ChapterWaveData, in place of those in stages/waves/roles
  RECORD(WaveChange, at, from, to, guests, event, wave)
};

// Factors for all enemies of a stage by when they come: how hard they hit, or how much they bear, compared to the list
// of waves. `./bench tune` finds them. Without a list all are as usual.
struct PartsData {
  static constexpr int kUsual = 10;            // waves for each factor of usual ones
  engine::List<float> usual;                   // nine; between the middles of two tens it changes evenly
  engine::List<float> elites, hordes, bosses;  // three each, one up to each boss
  float OfUsual(int number) const;
  float Of(const ChapterWaveData& wave, int number) const;  // of whom that wave is named for
  RECORD(PartsData, usual, elites, hordes, bosses)
};

// How much more or less than later enemies bear and hurt in the first wave. Their health goes to 1 up to the first
// boss, their blows up to the wave from which they hit with full force.
struct BeginningData {
  float healthMultiplier = 1, damageMultiplier = 1;
  int fullForceFrom = 18;
  RECORD(BeginningData, healthMultiplier, damageMultiplier, fullForceFrom)
};

// The settings of a stage.
struct StageData {
  static constexpr int kWaves = 90, kMilestones = 3, kWavesPerMilestone = kWaves / kMilestones;  // a boss at each end
  static std::string TitleKey(int stage) { return "ui_stage_stageTitle_" + std::to_string(stage); }  // its name's key
  // The key of what the player reads on the way there.
  static std::string SentenceKey(int stage) { return "ui_stage_sentence_" + std::to_string(stage); }

  int stageNo = 0;
  float countMultiplier = 1, healthMultiplier = 1, damageMultiplier = 1;  // factors for the stage's enemies
  engine::List<ChapterWaveData> stageWaveData;                            // all waves, once the stage is loaded
  engine::AssetRef waveListRef;  // the list of waves; the stage's own first waves replace those of the list
  // Who comes from a wave on, and in which proportion: kinds below enemies/kinds. They take the place of those in the
  // list, are as many, and all together bear as much and hit as hard.
  engine::Map<int, engine::Map<std::string, float>> cast;
  engine::List<std::string> hordes;  // how each of them comes, by the names in stages/waves/roles
  BeginningData beginning;
  PartsData blows, health;
  engine::List<WaveChange> changes;
  std::shared_ptr<const WallInfo> arena;  // none: the one that is set remotely, or open ground
  engine::AssetRef wallAssetReference, closedWallAssetReference;
  engine::AssetRef groundChunkAssetReference;  // 75 units square
  // Kinds that a run loads: the first two make its crowd and its horde, the third one is special.
  engine::AssetRef boss1Ref, boss2Ref, boss3Ref, elite1Ref, elite2Ref, t1EnemyRef, t1AltEnemyRef, t2EnemyRef,
      t3EnemyRef, t4EnemyRef;
  engine::AssetRef islandSpriteRef, ribbonSpriteRef, buttonSpriteRef, stageObjectRef;  // in the menu

  const engine::AssetRef& BossRef(int milestone) const;  // the boss of the stage's first, second or last third

  void OnLoaded();  // in run/waves/WaveList.cpp, which knows the kinds of enemies

  RECORD(StageData, stageNo, countMultiplier, healthMultiplier, damageMultiplier, stageWaveData, waveListRef, cast,
         hordes, beginning, blows, health, changes, arena, wallAssetReference, closedWallAssetReference,
         groundChunkAssetReference, boss1Ref, boss2Ref, boss3Ref, elite1Ref, elite2Ref, t1EnemyRef, t1AltEnemyRef,
         t2EnemyRef, t3EnemyRef, t4EnemyRef, islandSpriteRef, ribbonSpriteRef, buttonSpriteRef, stageObjectRef)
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
