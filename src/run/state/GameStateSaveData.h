#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Static.h"
#include "player/progress/RunSummary.h"
#include "run/state/Encounters.h"
#include "run/state/EntitySaveData.h"

class GameContext;
class GameStateContext;

// A place on a grid, as it is stored.
struct SerializableVector2 {
  int x = 0, y = 0;
  static engine::List<SerializableVector2> ConvertDict(const engine::List<engine::IVec2>& places);
  static engine::List<engine::IVec2> ExportDict(const engine::List<SerializableVector2>& places);
  RECORD(SerializableVector2, x, y)
};

// The run in progress, so that it can be continued after the game was closed. It is taken whenever the player's records
// are stored and once more at the run's end, whose rewards and results are worked out from it. What a run writes here
// itself (its mode, revives, rerolls, the state of its encounter) stays as it is when the snapshot is taken.
class GameStateSaveData : public RunSummary {
 public:
  bool available = false;  // there is a run to continue

  bool isHordeWave = false;
  bool isWaveToBegin = false;  // the game was closed just as a wave came: its enemies are still to be sent
  float waveLastActiveTime = 0;
  int waveHordeCounter = 0;  // -1, here and in the next two fields: the wave has none
  float waveXpAmount = 0;
  int waveEnemyChapterIndex = 0;
  std::shared_ptr<EnemyData> waveEnemyData;
  float gameTime = 0, bossKillTime = 0;

  float playerXPos = 0, playerYPos = 0, playerZPos = 0;
  float totalDistanceWalked = 0;
  float permaDamage = 0, permaSpeed = 0;
  int level = 0;

  // The offer of skills and the slot machine, as they stood when the run was saved.
  int lastLevel = 0;
  engine::List<std::string> lastShownSkills;
  bool rerolled = false;
  bool hasLuckyChestRewards = false, min2SkillChest = false;  // of the first waiting chest
  engine::List<bool> moreChests;                              // `min2SkillChest` of the other waiting chests

  float xp = 0;
  double currentHp = 0, maxHp = 0;
  float safeSeconds = 0;  // seconds that nothing can hurt the hero yet
  int specialEnemiesKilled = 0, bossKilled = 0;
  double totalDamageDealt = 0, totalDamageTaken = 0, healthRestored = 0;
  int totalKills = 0;

  int totalSpawnedContainer = 0;
  int totalOpenedContainer = 0, totalOpenedGoldContainer = 0, totalOpenedHealthContainer = 0,
      totalOpenedMagnetContainer = 0, totalOpenedDoubleDamageContainer = 0, totalOpenedBerserkContainer = 0,
      totalOpenedFreezeContainer = 0, totalOpenedDoubleXPContainer = 0;
  int totalCollectedContainer = 0, totalCollectedGoldContainer = 0, totalCollectedHealthContainer = 0,
      totalCollectedMagnetContainer = 0, totalCollectedDoubleDamageContainer = 0, totalCollectedBerserkContainer = 0,
      totalCollectedFreezeContainer = 0, totalCollectedDoubleXPContainer = 0;
  int totalDroppedChest = 0, totalCollectedChest = 0;

  int lives = 0, availableRevives = 0, reviveCount = 0;
  engine::List<SerializableVector2> containerSpawnData;
  engine::Map<std::string, int> activeSkills, evolveSkills, passiveSkills;  // each skill's level, by its name
  engine::Map<std::string, double> skillTotalDamages;
  bool revived = false;
  bool gameStart = false;  // a run was begun and has no snapshot yet
  int tries = 0;           // to continue this run, since the game was last closed properly

  int encounterWave = 0;
  EncounterType currentEncounterType = EncounterType::BLESSING;  // count: no encounter
  engine::List<int> swarmSpawnWaveIds;
  engine::List<SwarmSaveData> swarmSaveData;
  engine::List<EntitySaveData> entitySaveData;
  engine::List<EnemyEntitySaveData> enemyEntitySaveData;
  bool healthBlessing = false, damageBlessing = false, speedBlessing = false;

  int adReviveIndex = 0, tokenReviveIndex = 0, gemReviveIndex = 0, itemReviveIndex = 0;
  bool mapTaken = false;
  std::string encounterTypeStr;
  bool encounterDone = false;
  int rerollToken = 0, rerollRewarded = 0;
  float bossRushProgress = 0;

  float lastActiveUltiTime = 0;
  int ultiChargeCount = 0;
  bool ultiIsMaxed = false, ultiIsReady = false;
  bool ruzazoCheatedDeath = false;
  int zadaNoHitStack = 0, zadaNoDamageStack = 0;
  float zadaNoHitTickTime = 0, zadaNoDamageTickTime = 0;
  int ultiUseCount = 0, ultiFillCount = 0;
  std::string lastVersion;
  // Set when a stored run was dropped because it came from another version of the game: home tells it once.
  static inline engine::Static<bool> wasOutdated{false};

  void OnPreSave() override;
  void OnFirstLoad() override;
  void OnNonFirstLoad() override;

  bool CanBeContinued() const;  // a run of the tutorial or a daily mode can't
  // Does nothing when the run can't be continued, unless forced. Needs a run with a hero.
  void SaveNew(GameContext& game, GameStateContext& gameState, bool force);
  void Restore(GameContext& game, GameStateContext& gameState) const;  // into a run that is built and has a hero
  // Puts a fresh record in this one's place and returns this one.
  std::shared_ptr<GameStateSaveData> Abort();
  // Call it before a stored run is continued. While the program lives the player may try as often as wanted: a server
  // may be down. But a run that has ended the program each time can only be given up.
  void CountTry();
  void ForgetTries();
  bool EndsTheProgram() const;
  // The stored run can't be loaded any more: a fresh one begins in its stage, and costs no energy again.
  void GiveUp();
  bool IsBegun() const { return available || gameStart; }  // the run goes on and costs no energy again
  int StageOfRun() const;  // a continued run keeps its stage, a new one has the chosen stage
  engine::Vec3 playerPos() const { return {playerXPos, playerYPos, playerZPos}; }
  int GetReviveIndex(int type);  // counts one more revive by advert, token, gems or item (0 to 3)

  void LoadEntities(GameContext& game, GameStateContext& gameState) const;
  void LoadEnemies(GameContext& game) const;
  std::vector<GameEntity*> LoadLastShownSkills(GameContext& game) const;  // null where a skill no longer exists

  static void UpdateDailyQuests(const GameStateSaveData& saveData);

  RECORD(GameStateSaveData, available, stageId, waveCount, isHordeWave, isWaveToBegin, waveLastActiveTime,
         waveHordeCounter, waveXpAmount, waveEnemyChapterIndex, waveEnemyData, gameTime, bossKillTime, playerXPos,
         playerYPos, playerZPos, totalDistanceWalked, permaDamage, permaSpeed, level, lastLevel, lastShownSkills,
         rerolled, hasLuckyChestRewards, min2SkillChest, moreChests, xp, currentHp, maxHp, safeSeconds,
         specialEnemiesKilled, bossKilled, totalDamageDealt, totalDamageTaken, healthRestored, totalKills, survivalTime,
         totalSpawnedContainer, totalOpenedContainer, totalOpenedGoldContainer, totalOpenedHealthContainer,
         totalOpenedMagnetContainer, totalOpenedDoubleDamageContainer, totalOpenedBerserkContainer,
         totalOpenedFreezeContainer, totalOpenedDoubleXPContainer, totalCollectedContainer, totalCollectedGoldContainer,
         totalCollectedHealthContainer, totalCollectedMagnetContainer, totalCollectedDoubleDamageContainer,
         totalCollectedBerserkContainer, totalCollectedFreezeContainer, totalCollectedDoubleXPContainer,
         totalDroppedChest, totalCollectedChest, lives, availableRevives, reviveCount, containerSpawnData, activeSkills,
         evolveSkills, passiveSkills, skillTotalDamages, eventCollectablesCollected, goldCollected, silverKeysCollected,
         goldKeysCollected, revived, gameStart, encounterWave, currentEncounterType, swarmSpawnWaveIds, swarmSaveData,
         entitySaveData, enemyEntitySaveData, healthBlessing, damageBlessing, speedBlessing, adReviveIndex,
         tokenReviveIndex, gemReviveIndex, itemReviveIndex, mapTaken, encounterTypeStr, encounterDone, rerollToken,
         rerollRewarded, dailyModeType, bossRushProgress, lastActiveUltiTime, ultiChargeCount, ultiIsMaxed, ultiIsReady,
         ruzazoCheatedDeath, zadaNoHitStack, zadaNoDamageStack, zadaNoHitTickTime, zadaNoDamageTickTime, ultiUseCount,
         ultiFillCount, lastVersion, tries)
};
