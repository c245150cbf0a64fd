/*
 * Checks how a run gets into the save data and back, without playing one. MakeRun() fills the
 * fixture's contexts with known values, SaveNew() takes them over into GameStateSaveData,
 * Restart() writes the file and reads it again, and LoadEntities() or LoadEnemies() make entities
 * from the result. Whole records are compared as JSON text, single fields by their values. Further
 * tests cover when a run is not taken, when a stored one is dropped or given up, and what a
 * finished one adds to the daily quests.
 */
#include "TestGame.h"
#include "base/save/SaveLoadManager.h"
#include "ecs/Contexts.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Json.h"
#include "engine/data/SaveFile.h"
#include "player/config/GameSettings.h"
#include "player/config/StageData.h"
#include "player/progress/DailyQuestsData.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/OfferedSkills.h"
#include "run/state/GameStateSaveData.h"

using engine::List;
using engine::Vec3;

namespace {

// Turns a value into its JSON text. Equal texts mean that all written fields are equal, so one
// comparison covers a whole record and a failure shows both versions.
template <class T>
std::string Written(const T& value) {
  engine::Json json;
  WriteJson(value, json);
  return json.ToText();
}

class GameStateSaveDataTest : public TestGame {
 protected:
  // Gives each asset reference its own field name as its value. A test can then tell by the text
  // which reference was used, such as "chestPhysicsObjectRef" for a chest.
  GameStateSaveDataTest() {
    auto settings = std::make_shared<GameSettings>();
    for (const engine::FieldInfo& field : IngameAssetRefs::Record().Fields()) {
      // Types are told apart by the address of their description. The cast below is only valid for
      // fields that pass this check.
      if (field.type != &engine::TypeOf<engine::AssetRef>()) continue;
      *static_cast<engine::AssetRef*>(field.In(&settings->ingameAssetRefs)) = field.name;
    }
    SaveLoadManager::SetRefs(settings);
    // A run in the tutorial isn't taken unless forced, so the tests begin with the tutorial done.
    SaveLoadManager::SetTutorialComplete(true);
    SaveLoadManager::Initialize();
  }

  // Asks for the data on each call instead of keeping a reference, so it is also right after
  // Restart() or Abort().
  static GameStateSaveData& save() { return Saved<GameStateSaveData>(); }
  void SaveNew(bool force = false) { save().SaveNew(game, state, force); }
  // Stands for the end of the program and its next start: what has changed is written, then
  // everything is read from the file.
  static void Restart() {
    SaveLoadManager::SaveAllDirty();
    SaveLoadManager::Initialize();
  }

  // Creates a run as it is right after its start.
  void MakeRun() {
    // Clears the contexts, so a test can call this a second time and load into a world that has
    // nothing left of the first.
    contexts.Reset();
    state.isState(true);
    state.stateEntity()->AddLevel(3);
    state.stateEntity()->AddLastActiveTime(1.5f);
    state.SetTime(61);
    state.SetBossKillTime(-10);
    state.SetContainerSpawnData({{0, 0}, {-1, 2}});
    state.SetEventCollectableCollected(engine::Map<std::string, int>::New());
    state.SetTotalDamageTaken(12.5);
    state.SetHealthRestored(2);
    // The list exists so that each counter gets a different number. Two counters mixed up while
    // saving would then show.
    void (GameStateContext::* const counters[])(int) = {&GameStateContext::ReplaceGoldCollected,
                                                        &GameStateContext::ReplaceSilverKeysCollected,
                                                        &GameStateContext::ReplaceGoldKeysCollected,
                                                        &GameStateContext::ReplaceSpecialEnemiesKilled,
                                                        &GameStateContext::ReplaceBossKilled,
                                                        &GameStateContext::ReplaceTotalSpawnedContainer,
                                                        &GameStateContext::ReplaceTotalOpenedContainer,
                                                        &GameStateContext::ReplaceTotalOpenedGoldContainer,
                                                        &GameStateContext::ReplaceTotalOpenedHealthContainer,
                                                        &GameStateContext::ReplaceTotalOpenedMagnetContainer,
                                                        &GameStateContext::ReplaceTotalOpenedDoubleDamageContainer,
                                                        &GameStateContext::ReplaceTotalOpenedBerserkContainer,
                                                        &GameStateContext::ReplaceTotalOpenedFreezeContainer,
                                                        &GameStateContext::ReplaceTotalOpenedDoubleXP,
                                                        &GameStateContext::ReplaceTotalCollectedContainer,
                                                        &GameStateContext::ReplaceTotalCollectedGoldContainer,
                                                        &GameStateContext::ReplaceTotalCollectedHealthContainer,
                                                        &GameStateContext::ReplaceTotalCollectedMagnetContainer,
                                                        &GameStateContext::ReplaceTotalCollectedDoubleDamageContainer,
                                                        &GameStateContext::ReplaceTotalCollectedBerserkContainer,
                                                        &GameStateContext::ReplaceTotalCollectedFreezeContainer,
                                                        &GameStateContext::ReplaceTotalCollectedDoubleXP,
                                                        &GameStateContext::ReplaceTotalDroppedChest,
                                                        &GameStateContext::ReplaceTotalCollectedChest};
    Contexts::sharedInstance().gameState.ReplaceStageData(std::make_shared<StageData>());  // boxes belong to a stage
    int number = 100;
    // Counts up from 100 in the order of the list: gold gets 100 and the 24th and last, the
    // collected chests, 123. A test expects that 123, so a new counter in the list would shift it.
    for (const auto counter : counters) (state.*counter)(number++);

    // The flag has to be set first, since the next line takes the entity that carries it.
    game.isPlayer(true);
    GameEntity& hero = *game.playerEntity();
    hero.AddPosition({1, 2, 3});
    hero.AddTotalDistanceWalked(50);
    hero.AddLevel(7);
    hero.AddXpAmount(8.5f);
    hero.AddPermaDamage(1.15f);
    hero.AddPermaSpeed(1.3f);
    hero.AddHealth(40);
    hero.AddMaxHealth(90);
    hero.AddExtraLives(1);
    hero.AddAvailableRevives(2);
    hero.AddReviveCount(3);
    hero.AddKillCount(444);
    hero.AddUltiUseCount(5);
    hero.AddUltiFillCount(6);
    hero.isSpeedBlessing(true);
  }

  // Makes an entity at this position. Without a prefab name it gets no prefab component, and
  // FindPrefab() can't find it.
  GameEntity& Place(Vec3 position, const std::string& prefab = "") {
    GameEntity& entity = *game.CreateEntity();
    entity.AddPosition(position);
    if (!prefab.empty()) entity.AddPrefab(prefab);
    return entity;
  }

  // Returns the first entity with this prefab. If there is none, the test fails but gets an empty
  // entity, so the result is never null.
  GameEntity* FindPrefab(const std::string& prefab) {
    for (GameEntity* each : game.GetGroup(GameMatcher::Prefab).Copy()) {
      if (each->prefab().name == prefab) return each;
    }
    ADD_FAILURE() << "there is no " << prefab;
    return game.CreateEntity();
  }

  // Must be declared before the two references, which are bound to its members.
  Contexts contexts;
  GameContext& game = contexts.game;
  GameStateContext& state = contexts.gameState;
};

TEST_F(GameStateSaveDataTest, ARunSurvivesARestart) {
  MakeRun();
  state.SetWave(12);
  state.waveEntity()->isHorde(true);
  state.waveEntity()->AddCount(4);
  state.waveEntity()->AddEnemyData(
      std::make_shared<EnemyData>(EnemyData{{.nameStr = "bat", .baseHealth = 20}, {}, {}}));
  state.SetEncounterWave(20);
  state.SetEncounterType(EncounterType::GUARDIAN);
  state.CreateEntity()->AddSwarmSpawnWave(23);
  state.CreateEntity()->AddSwarmSpawnWave(57);
  game.isUlti(true);
  game.ultiEntity()->AddCount(9);
  game.ultiEntity()->isReady(true);
  game.SetZadaNoHitBuff(70.5f, 3);
  state.eventCollectableCollected().value["star"] = 2;
  // Both are set, but only mapTaken may still be there after the restart.
  save().mapTaken = save().gameStart = true;
  SaveNew();
  EXPECT_TRUE(save().eventCollectablesCollected.IsSame(state.eventCollectableCollected().value));
  const std::string before = Written(save());

  Restart();
  // Equal texts only show that nothing was lost on the way. The lines below check that the right
  // values were taken in the first place.
  EXPECT_EQ(Written(save()), before);
  EXPECT_TRUE(save().available && save().mapTaken && !save().gameStart);
  EXPECT_EQ(save().playerPos(), Vec3(1, 2, 3));
  // The stage comes from the level of the state entity, which MakeRun() sets to 3.
  EXPECT_EQ(save().stageId, 3);
  EXPECT_EQ(save().waveCount, 12);
  EXPECT_TRUE(save().isHordeWave);
  EXPECT_EQ(save().waveHordeCounter, 4);
  // The wave was given neither an amount of experience nor a chapter index; both are stored as -1
  // then.
  EXPECT_EQ(save().waveXpAmount, -1);
  EXPECT_EQ(save().waveEnemyChapterIndex, -1);
  EXPECT_EQ(save().waveEnemyData->baseHealth, 20);
  EXPECT_EQ(save().currentEncounterType, EncounterType::GUARDIAN);
  EXPECT_EQ(Written(save().swarmSpawnWaveIds), "[23,57]");
  EXPECT_EQ(Written(save().containerSpawnData), R"([{"x":0,"y":0},{"x":-1,"y":2}])");
  EXPECT_EQ(SerializableVector2::ExportDict(save().containerSpawnData)[1], engine::IVec2(-1, 2));
  EXPECT_EQ(save().totalKills, 444);
  EXPECT_EQ(save().totalCollectedChest, 123);
  EXPECT_TRUE(save().speedBlessing && save().ultiIsReady && !save().ultiIsMaxed);
  EXPECT_EQ(save().ultiChargeCount, 9);
  EXPECT_EQ(save().zadaNoHitStack, 3);
  EXPECT_EQ(save().zadaNoHitTickTime, 70.5f);
}

TEST_F(GameStateSaveDataTest, WithoutAWaveTheFormerOneStays) {
  MakeRun();
  SaveNew();
  // A run that has had no wave yet is stored with zeros, and with the enum's count as its
  // encounter type.
  EXPECT_EQ(save().waveCount, 0);
  EXPECT_EQ(save().encounterWave, 0);
  EXPECT_EQ(save().currentEncounterType, EncounterType::count);
  // Set by hand in place of an earlier save. Saving again without a wave entity must not put it
  // back to 0.
  save().waveCount = 8;
  SaveNew();
  EXPECT_EQ(save().waveCount, 8);
}

TEST_F(GameStateSaveDataTest, OnlyAForcedOneIsTakenInTutorialAndDailyMode) {
  MakeRun();
  SaveLoadManager::SetTutorialComplete(false);
  SaveNew();
  EXPECT_FALSE(save().available);
  SaveLoadManager::SetTutorialComplete(true);
  // The tutorial is done again by now, so the daily mode alone must keep the run from being taken.
  save().dailyModeType = DailyModeType::BossRush;
  SaveNew();
  EXPECT_FALSE(save().available);
  SaveNew(true);
  EXPECT_TRUE(save().available && save().IsDailyMode());
  // Even a forced run of the daily mode doesn't outlast a restart, and neither does the mode.
  Restart();
  EXPECT_FALSE(save().available || save().IsDailyMode());
}

TEST_F(GameStateSaveDataTest, ARunOfAnotherVersionIsDropped) {
  MakeRun();
  SaveNew();
  SaveLoadManager::SaveAllDirty();
  // Changes the file without the manager's knowledge. This only works between SaveAllDirty(),
  // which has put the run there, and Initialize(), which reads the changed one.
  engine::SaveFile file(Folder() + "/tvSave_v1.es3");
  file.Load();
  GameStateSaveData stored;
  ASSERT_TRUE(file.Read("v1_GameStateSaveData", stored));
  EXPECT_EQ(stored.lastVersion, SavePrefix::latestVersion());
  stored.lastVersion = "x1-0.0.1";
  file.Write("v1_GameStateSaveData", stored);
  file.Store();
  SaveLoadManager::Initialize();
  EXPECT_FALSE(save().available);
  EXPECT_TRUE(*GameStateSaveData::wasOutdated);  // the player is told that his run is lost
  // Read once more, because the outdated run has to be gone from the file too and not only from
  // memory.
  file.Load();
  ASSERT_TRUE(file.Read("v1_GameStateSaveData", stored));
  EXPECT_FALSE(stored.available);
  // The second round has the same foreign version, but the stored run is no longer available. The
  // flag must stay down, so it is cleared first.
  GameStateSaveData::wasOutdated = false;
  stored.lastVersion = "x1-0.0.1";
  file.Write("v1_GameStateSaveData", stored);
  file.Store();
  SaveLoadManager::Initialize();
  EXPECT_FALSE(*GameStateSaveData::wasOutdated) << "there was no run to lose";
}

// A run that ended the program three times is given up; a normal end resets the count.
TEST_F(GameStateSaveDataTest, TriesCountUntilOneEndsWell) {
  MakeRun();
  // Set by hand instead of letting the program end three times; SaveNew() must keep the number.
  save().tries = 3;
  SaveNew();
  Restart();
  EXPECT_TRUE(save().EndsTheProgram());
  // Only the count is cleared and the run itself stays available, which the restart then confirms.
  save().ForgetTries();
  Restart();
  EXPECT_TRUE(save().available);
  EXPECT_FALSE(save().EndsTheProgram());
}

TEST_F(GameStateSaveDataTest, AbortHandsOutTheOldOne) {
  MakeRun();
  SaveNew();
  // The old run remains in the caller's hands while the saved one is already empty.
  const std::shared_ptr<GameStateSaveData> old = save().Abort();
  EXPECT_TRUE(old->available);
  EXPECT_FALSE(save().available);
  // The empty state has to be written as well, or the next start would bring the old run back.
  EXPECT_TRUE(save().IsDirty());
}

TEST_F(GameStateSaveDataTest, ThingsOnTheMapComeBack) {
  MakeRun();
  Place({1, 0, 0}, "Map").isEventMap(true);
  GameEntity& chest = Place({2, 0, 0}, "Chest");
  chest.isChest(true);
  chest.isMin2SkillChest(true);
  Place({3, 0, 0}, "Key1").AddKey(1);
  GameEntity& shrine = Place({4, 0, 0}, "HealthBlessingShrine");
  shrine.isBlessingShrine(true);
  shrine.AddBlessingType(BlessingType::HEALTH);
  shrine.gettingTracked(true);
  Place({5, 0, 0}, "BossEncounter").isBossEncounter(true);
  // The zone stands where the encounter stands but has no prefab. Later it is recognised by its
  // end time.
  GameEntity& callZone = Place({5, 0, 0});
  callZone.isBossEncounter(true);
  callZone.AddEndTime(3);
  GameEntity& ring = Place({6, 0, 0}, "GuardianEncounter");
  ring.isGuardianEncounter(true);
  ring.isActive(true);
  GameEntity& guardianChest = Place({6, 0, 0}, "GuardianChest");
  guardianChest.isGuardianEncounter(true);
  guardianChest.isChest(true);
  guardianChest.isActive(true);
  // The spawner is an entity of its own that holds the count and the multipliers; after loading it
  // has to be linked to the ring.
  game.isGuardianSpawner(true);
  game.guardianSpawnerEntity()->AddCount(2);
  game.guardianSpawnerEntity()->AddDamageMultiplier(1.5);
  game.guardianSpawnerEntity()->AddHealthMultiplier(2.5);
  GameEntity& gem = Place({7, 0, 0}, "Gem");
  gem.isXp(true);
  gem.AddXpAmount(3);
  GameEntity& container = Place({8, 0, 0}, "Container");
  container.isContainer(true);
  container.AddDistanceToPlayerSqr(25);
  container.AddCoordinate(4, -5);
  GameEntity& berserk = Place({9, 0, 0}, "BerserkPowerup");
  berserk.isPowerup(true);
  berserk.AddPowerupType(5);
  GameEntity& collectable = Place({10, 0, 0});
  collectable.isPowerup(true);
  collectable.AddEventCollectable("star");
  collectable.AddAddressablePrefab("events/star");
  // This one is just being destroyed and must not be stored.
  Place({11, 0, 0}, "Map").gettingDestroyed(true);
  SaveNew();
  const std::string before = Written(save().entitySaveData);
  Restart();

  // Empties the world, so whatever is found from here on was made by LoadEntities().
  MakeRun();
  save().LoadEntities(game, state);
  EXPECT_EQ(FindPrefab("Chest")->physicsPrefab().value, "chestPhysicsObjectRef");
  EXPECT_EQ(FindPrefab("Key1")->physicsPrefab().value, "keyPhysicsObjectRef");
  // Only the powerup type 5 was set before saving; the flag is derived from it on loading.
  EXPECT_TRUE(FindPrefab("BerserkPowerup")->isBerserk());
  EXPECT_EQ(FindPrefab("Gem")->size().value, 1);
  EXPECT_TRUE(FindPrefab("GuardianChest")->isActive());
  EXPECT_FALSE(FindPrefab("GuardianChest")->isMin2SkillChest()) << "that is the other one";
  GameEntity* newRing = FindPrefab("GuardianEncounter");
  // Links go by id, and loading makes new entities. They are therefore compared with the ids of
  // the entities found now: the ring leads to its chest, and the spawner to the ring.
  EXPECT_EQ(newRing->linkedEntity().id, FindPrefab("GuardianChest")->id().value);
  EXPECT_EQ(game.guardianSpawnerEntity()->linkedEntity().id, newRing->id().value);
  EXPECT_EQ(game.guardianSpawnerEntity()->healthMultiplier().value, 2.5);
  // The zones have no prefab to be found by, so they are sought among the linked entities and told
  // apart by their components: a blessing type belongs to the shrine, an end time to the boss
  // encounter.
  for (GameEntity* zone : game.GetGroup(GameMatcher::LinkedEntity).Copy()) {
    if (zone->hasBlessingType()) {
      EXPECT_EQ(GetEntityWithId(game, zone->linkedEntity().id), FindPrefab("HealthBlessingShrine"));
      EXPECT_EQ(zone->physicsPrefab().value, "blessingPhysicsObjectRef");
    }
    if (zone->hasEndTime()) EXPECT_EQ(GetEntityWithId(game, zone->linkedEntity().id), FindPrefab("BossEncounter"));
  }
  // Saving the restored world must give the same text again, so loading has neither dropped nor
  // added anything that is stored.
  SaveNew();
  EXPECT_EQ(Written(save().entitySaveData), before);
  // Twelve of the things placed above aren't being destroyed, yet there are ten records: a record
  // need not stand for exactly one entity.
  EXPECT_EQ(save().entitySaveData.Count(), 10);
}

TEST_F(GameStateSaveDataTest, EnemiesComeBack) {
  MakeRun();
  // Makes an enemy with everything that the four cases share. Each case then adds the one thing
  // that sets it apart: a gem's worth of experience, the swarm, the delay or the destruction.
  const auto add = [this](EnemyType type) -> GameEntity& {
    GameEntity& enemy = Place({4, 5, 0});
    enemy.isSavable(true);
    enemy.AddHealthMultiplier(2);
    enemy.AddDamageMultiplier(3);
    enemy.AddHealth(77);
    enemy.AddDirection({0, 1, 0});
    enemy.AddEnemyData(std::make_shared<EnemyData>(EnemyData{{.type = type, .skills = {EnemySkill::SMASH}}, {}, {}}));
    return enemy;
  };
  GameEntity& plain = add(EnemyType::WEAK1);
  plain.AddXpAmount(6);
  plain.AddLastActiveTime(9);
  add(EnemyType::WEAK2).isSwarm(true);
  add(EnemyType::BOSS).isDelayed(true);
  add(EnemyType::WEAK3).gettingDestroyed(true);
  SaveNew();
  Restart();

  MakeRun();
  save().LoadEnemies(game);
  const std::vector<GameEntity*> enemies = game.GetGroup(GameMatcher::Savable).Copy();
  // The indices below follow the order in which the enemies were made, so their number has to be
  // right before any is used.
  ASSERT_EQ(enemies.size(), 4u);
  // A loaded enemy isn't finished yet. Health and position wait in components of their own, which
  // is why it has no position so far.
  EXPECT_EQ(enemies[0]->initialHealth().value, 77);
  EXPECT_EQ(enemies[0]->xpAmount().value, 6);
  EXPECT_EQ(enemies[0]->loadPosition().value, Vec3(4, 5, 0));
  EXPECT_FALSE(enemies[0]->hasLastActiveTime() || enemies[0]->hasLoadDirection() || enemies[0]->hasPosition());
  EXPECT_EQ(enemies[0]->enemyData().value->skills[0], EnemySkill::SMASH);
  // The direction is kept for the one in the swarm, while the plain enemy above had the same
  // direction and lost it.
  EXPECT_EQ(enemies[1]->loadDirection().value, Vec3(0, 1, 0));
  EXPECT_FALSE(enemies[1]->hasLastActiveTime() || enemies[1]->hasXpAmount() || enemies[1]->hasEnemyChapterIndex());
  // Whoever is delayed gets no initial health, although 77 was set before saving.
  EXPECT_TRUE(enemies[2]->isDelayed() && !enemies[2]->hasInitialHealth());
  // He had 77 as well, but was being destroyed when the run was saved, and so comes back with
  // none.
  EXPECT_EQ(enemies[3]->initialHealth().value, 0) << "who was falling falls, and leaves his gem";
}

TEST_F(GameStateSaveDataTest, SkillsAndTheirDamageAreKept) {
  MakeRun();
  const auto add = [this](const std::string& name) -> GameEntity& {
    GameEntity& skill = *game.CreateEntity();
    skill.AddName(name);
    skill.isSkill(true);
    return skill;
  };
  GameEntity& fireball = add("Fireball");
  fireball.isFireball(true);
  fireball.isActive(true);
  fireball.AddLevel(2);
  fireball.AddTotalDamageDone(100);
  // Ties the skill to the meter with id 5. Its 20.5 are added to the 100 that the skill has
  // already done, which makes the 120.5 expected below.
  fireball.AddDpsMeterId(5);
  GameStateEntity* meter = state.CreateEntity();
  meter->AddId(5);
  meter->AddDamage(20.5);
  meter->AddName("Fireball");
  GameEntity& dodge = add("Dodge");
  dodge.isDodgeSkill(true);
  dodge.AddLevel(1);
  // It is active but has no level, so it must not appear among the stored skills.
  add("Meteor").isActive(true);  // this skill isn't learned
  GameEntity& evolved = add("Meteorage");
  // A fusion isn't an ordinary skill and has no level here; it is stored in a list of its own with
  // level 0.
  evolved.isSkill(false);
  evolved.isMeteorage(true);
  evolved.isEvolveSkill(true);
  evolved.isEvolved(true);

  // SaveNew() is only given the contexts, so it has to find the screens by itself. It is enough
  // that they exist.
  auto* offer = engine::SceneObject::Make("offer")->Add<OfferedSkills>();
  offer->lastShownSkills = {&dodge, nullptr, &evolved};
  offer->lastPlayerLevel = 4;
  offer->rerolled = true;
  engine::SceneObject* run = engine::SceneObject::Make("run");
  run->Add<InGameUIManager>()->slotMachineUI = run->Add<SlotMachineUI>();
  run->Get<SlotMachineUI>()->chests = {false, true};

  SaveNew();
  EXPECT_EQ(Written(save().activeSkills), R"({"Fireball":2})");
  EXPECT_EQ(Written(save().passiveSkills), R"({"Dodge":1})");
  EXPECT_EQ(Written(save().evolveSkills), R"({"Meteorage":0})");
  EXPECT_EQ(Written(save().skillTotalDamages), R"({"Fireball":120.5,"Meteorage":0.0})");
  EXPECT_EQ(save().lastLevel, 4);
  EXPECT_TRUE(save().rerolled && save().hasLuckyChestRewards && !save().min2SkillChest);
  // No skill has this name. The list that comes back still has three entries, with an empty place
  // between the two known skills.
  save().lastShownSkills.Insert(1, "Sword");
  EXPECT_EQ(save().LoadLastShownSkills(game), (std::vector<GameEntity*>{&dodge, nullptr, &evolved}));
}

TEST_F(GameStateSaveDataTest, AFinishedRunCountsForTheDailyQuests) {
  DailyQuestsData& quests = Saved<DailyQuestsData>();
  // Every kind of quest gets a target that this run can't reach, except playing a stage, which
  // needs only one. So exactly one quest may be completed.
  for (int i = 0; i < static_cast<int>(QuestType::unused); i++) {
    const auto type = static_cast<QuestType>(i);
    quests.quests[type] = {.type = type, .targetValue = type == QuestType::PlayAStage ? 1 : 10000};
  }
  GameStateSaveData run;
  run.revived = true;
  run.totalKills = 30;
  run.totalOpenedContainer = 12;
  // Each of the four buffs has a decimal place to itself: 1000 + 200 + 30 + 4 = 1234. One that is
  // left out or counted twice shows in the sum.
  run.totalCollectedDoubleDamageContainer = 1000, run.totalCollectedBerserkContainer = 200;
  run.totalCollectedFreezeContainer = 30, run.totalCollectedDoubleXPContainer = 4;
  run.totalCollectedMagnetContainer = 5, run.totalCollectedHealthContainer = 6, run.totalCollectedChest = 7;
  run.waveCount = 9;
  // Of these three only the pentagram has its flag set, so one completed event is expected.
  run.entitySaveData = {{.type = EntityType::Shrine, .boolParams = {false}},
                        {.type = EntityType::Pentagram, .boolParams = {true}},
                        {.type = EntityType::Chest, .boolParams = {false}}};
  GameStateSaveData::UpdateDailyQuests(run);
  using enum QuestType;
  const std::pair<QuestType, int> counts[] = {
      {PlayAStage, 1},    {Revive, 1},        {KillEnemies, 30},  {BreakBoxes, 12}, {CollectBuff, 1234},
      {CollectMagnet, 5}, {CollectHealth, 6}, {CompleteWaves, 9}, {OpenSlot, 7},    {CompleteEvent, 1}};
  for (const auto& [type, count] : counts) EXPECT_EQ(quests.quests[type].currentValue, count) << engine::EnumName(type);
  EXPECT_TRUE(quests.IsDirty() && quests.quests[QuestType::PlayAStage].isCompleted);
  EXPECT_EQ(quests.completedQuestCount, 1);
  // A run in which nothing happened adds no event, and the count from the run before stays.
  GameStateSaveData::UpdateDailyQuests({});
  EXPECT_EQ(quests.quests[QuestType::CompleteEvent].currentValue, 1);
}

// GetReviveIndex() is more than a getter: each call raises the counter of its kind and returns the
// new number. Kind 2 gives 1 and then 2, kind 3 starts with its own 1, and an unknown kind throws.
TEST(GameStateSaveData, CountsRevivesByKind) {
  GameStateSaveData save;
  EXPECT_EQ(save.GetReviveIndex(2), 1);
  EXPECT_EQ(save.GetReviveIndex(2), 2);
  EXPECT_EQ(save.gemReviveIndex, 2);
  EXPECT_EQ(save.GetReviveIndex(3), 1);
  EXPECT_THROW(save.GetReviveIndex(4), std::out_of_range);
}

}  // namespace
