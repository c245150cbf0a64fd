#include "app/GameDebugOptions.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Text.h"
#include "engine/debug/DebugPanel.h"
#include "player/config/GameSettings.h"
#include "run/RunGame.h"
#include "run/state/EnemyDataSO.h"
#include "run/waves/Difficulty.h"
#include "run/waves/Waves.h"

using engine::Vec3;
using M = GameMatcher;

namespace {

class EncountersTest : public RunGame {
 protected:
  EncountersTest() {
    PlayStage(1);
    Step();
    Disarm();
    state.waveEntity()->ReplaceDamageMultiplier(1);
    state.waveEntity()->ReplaceHealthMultiplier(1);
    const GameSettings& refs = SaveLoadManager::Refs();
    state.ReplaceMegaBossData(engine::Assets::Load<EnemyDataSO>(refs.megaBossRef));
    state.ReplaceGuardianData(engine::Assets::Load<EnemyDataSO>(refs.guardianRef));
  }
  void KillNear(Vec3 away, bool isElite = false) {
    GameEntity& enemy = *game.CreateEntity();
    enemy.AddInitialPosition(hero().position().value + away);
    enemy.AddEnemyData(engine::Assets::Load<EnemyDataSO>("enemies/kinds/walker")->GetData());
    enemy.AddHealthMultiplier(1);
    enemy.AddDamageMultiplier(1);
    enemy.isElite(isElite);
    Step(3);
    enemy.gettingDestroyed(true);
    Step(2);
  }
  GameEntity* Only(const ecs::MatcherOf<GameEntity>& matcher) {
    const auto found = game.GetGroup(matcher).Copy();
    return found.size() == 1 ? found[0] : nullptr;
  }
  // Opens the place that a map of this type shows.
  GameEntity* Open(EncounterType type) {
    state.ReplaceEncounterType(type);
    GameEntity& map = *game.CreateEntity();
    map.isEventMap(true);
    map.AddPosition(hero().position().value);
    map.gettingDestroyed(true);
    Step(3);
    return Only(M::AnyOf({M::BlessingShrine, M::BossEncounter, M::GuardianEncounter}).NoneOf({M::Chest, M::EndTime}));
  }
  void GoTo(Vec3 place) {
    hero().physicsGO().gameObject->SetPosition(place);
    hero().ReplacePosition(place);
  }
  GameStateSaveData& record() { return Saved<GameStateSaveData>(); }
};

TEST_F(EncountersTest, TheFirstWhoDiesNearTheHeroInItsWaveDropsTheMap) {
  state.ReplaceEncounterType(EncounterType::BOSS);
  state.ReplaceEncounterWave(state.wave().value + 1);
  KillNear({3, 0, 0});
  EXPECT_FALSE(Only(M::EventMap));  // no map: it is too early for one
  state.ReplaceEncounterWave(state.wave().value);
  KillNear({9, 0, 0});
  KillNear({3, 0, 0}, true);
  EXPECT_FALSE(Only(M::EventMap));  // no map: too far away, and an elite
  KillNear({3, 0, 0});
  KillNear({3, 0, 0});
  GameEntity* map = Only(M::EventMap);
  ASSERT_TRUE(map);
  EXPECT_TRUE(map->gettingTracked());
  EXPECT_NEAR(map->position().value.x - hero().position().value.x, 5.5, 0.8);
  EXPECT_FALSE(state.hasEncounterWave());
  GoTo(map->position().value);
  StepSeconds(1);
  EXPECT_FALSE(Only(M::EventMap));
  EXPECT_TRUE(record().mapTaken);
  EXPECT_EQ(record().encounterTypeStr, "boss");
}

TEST_F(EncountersTest, AShrineBlessesOnce) {
  GameEntity* shrine = Open(EncounterType::BLESSING);
  ASSERT_TRUE(shrine);
  const float distance = glm::distance(shrine->position().value, hero().position().value);
  EXPECT_GE(distance, 49.5f);
  EXPECT_LE(distance, 149.5f);
  EXPECT_EQ(record().encounterTypeStr, engine::ToLower("blessing_" + engine::EnumName(shrine->blessingType().value)));
  GameEntity* zone = Only(M::BlessingType.NoneOf({M::BlessingShrine}));
  zone->ReplaceBlessingType(BlessingType::HEALTH);
  hero().ReplaceHealth(1);
  const double most = hero().maxHealth().value;
  GoTo(shrine->position().value);
  Step(5);
  EXPECT_EQ(hero().maxHealth().value, most * 1.5);
  EXPECT_EQ(hero().health().value, most * 1.5);
  EXPECT_TRUE(hero().isHealthBlessing() && shrine->isStopTracking() && record().encounterDone);
  const engine::SceneObject& ready = *shrine->visual().gameObject->Child(1);
  EXPECT_FALSE(ready.IsActive());
  EXPECT_NEAR(ready.Child(2)->Position().x, shrine->position().value.x, 0.01) << "it floats above the shrine";
  StepSeconds(1);
  EXPECT_EQ(hero().maxHealth().value, most * 1.5);
}

TEST_F(EncountersTest, WhoStaysOnTheAltarCallsItsBoss) {
  GameEntity* altar = Open(EncounterType::BOSS);
  ASSERT_TRUE(altar);
  const Vec3 home = hero().position().value;
  const auto sign = [altar] { return altar->visual().gameObject->Child(2)->LocalScale().x; };
  GoTo(altar->position().value);
  StepSeconds(2.9);
  EXPECT_NEAR(sign(), 0.97f, 0.03f);
  GoTo(home);
  Step(3);
  EXPECT_FLOAT_EQ(sign(), 0.15f);
  GoTo(altar->position().value);
  StepSeconds(2.9);
  const auto called = [this] { return Only(M::AllOf({M::BossEncounter, M::EnemyData})); };
  EXPECT_FALSE(called());
  for (int i = 0; i < 20 && !called(); i++) Step();
  GameEntity* boss = called();
  ASSERT_TRUE(boss);
  const auto [health, damage] = Waves::StrengthOfCrowd(game, state);
  EXPECT_NE(health, damage);
  EXPECT_EQ(boss->healthMultiplier().value, health);
  EXPECT_EQ(boss->damageMultiplier().value, damage);
  run().TryDirtyGameStateData();
  for (const EntitySaveData& each : record().entitySaveData) {
    if (each.type == EntityType::Pentagram) EXPECT_TRUE(each.boolParams[0]) << "closed now, he can be called again";
  }
  boss->isDelayed(false);
  Step(2);
  EXPECT_TRUE(boss->isBoss() && altar->isStopTracking());
  EXPECT_FALSE(record().encounterDone);
  boss->gettingDestroyed(true);
  Step(2);
  EXPECT_TRUE(record().encounterDone);
}

TEST_F(EncountersTest, GuardiansChaseWhoComesNearAndLeaveTheirChest) {
  const Vec3 home = hero().position().value;
  state.ReplaceWave(31);
  GameEntity* ring = Open(EncounterType::GUARDIAN);
  ASSERT_TRUE(ring);
  const Vec3 place = ring->position().value;
  GameEntity* chest = Only(M::Chest);
  EXPECT_TRUE(chest && !chest->gettingTracked() && !chest->isMin2SkillChest());
  auto guardians = game.GetGroup(M::Guardian).Copy();
  ASSERT_EQ(guardians.size(), 4u);
  const auto [health, damage] = Waves::StrengthOfOne(game, state);
  EXPECT_LT(damage, Waves::StrengthOfCrowd(game, state).damage) << "who shoots hits harder than who touches";
  for (const GameEntity* each : guardians) {
    EXPECT_EQ(each->healthMultiplier().value, health);
    EXPECT_EQ(each->damageMultiplier().value, damage);
  }
  StepSeconds(0.5);
  for (GameEntity* each : guardians) EXPECT_NEAR(glm::distance(each->position().value, place), 7, 0.1);
  const auto chains = [ring] {
    int shown = 0;
    engine::SceneObject* all = ring->visual().gameObject->Find("chains");
    for (int i = 0; i < 4; i++) shown += all->Child(i)->IsActive();
    return shown;
  };
  EXPECT_EQ(chains(), 4);
  const auto isSeen = [ring](const char* part) { return ring->visual().gameObject->FindDescendant(part)->IsActive(); };
  EXPECT_TRUE(isSeen("chestShadow"));
  const Vec3 post = ring->visual().gameObject->Find("post2")->Position() - place;
  EXPECT_NEAR(glm::distance(post, Vec3(-3.7f, 3.7f, 0)), 0, 0.01) << "where its chain ends";

  state.ReplaceWave(59);  // wave of a boss: its enemies are as strong as the crowd before
  const auto strength = [this](int wave) {
    const StageData& stage = *state.stageData().value;
    return EntityUtils::GetWaveMultipliers(game, stage, stage.stageWaveData[wave], 1, wave).health;
  };
  EXPECT_GT(strength(59), 3 * strength(58));
  GoTo(place + Vec3(0, 16, 0));
  StepSeconds(0.5);
  for (GameEntity* each : guardians) {
    EXPECT_TRUE(each->isChasing());
    EXPECT_EQ(each->health().value, strength(58) * static_cast<double>(each->enemyData().value->baseHealth));
    EXPECT_EQ(each->damage().value, game.guardianSpawnerEntity()->damageMultiplier().value *
                                        static_cast<double>(each->enemyData().value->baseDamage));
  }
  EXPECT_EQ(game.guardianSpawnerEntity()->healthMultiplier().value, strength(58)) << "with which a run goes on";
  GoTo(place + engine::Normalized(home - place) * 61.0f);
  StepSeconds(0.2);
  for (GameEntity* each : guardians) EXPECT_FALSE(each->isChasing());

  const auto isChained = [&](Vec3 side) {  // whether a chain leads to the guardian on that side
    const engine::SceneObject& visual = *ring->visual().gameObject;
    int chain = 0;
    while (glm::dot(visual.Find("chainParticles")->Child(chain)->Position() - place, side) < 10) chain++;
    return visual.Find("chains")->Child(chain)->IsActive();
  };
  for (GameEntity* each : guardians) {
    const Vec3 side = each->initialPosition().value - place;
    EXPECT_TRUE(isChained(side));
    each->gettingDestroyed(true);
    Step(3);
    EXPECT_FALSE(isChained(side));
  }
  EXPECT_EQ(chains(), 0);
  EXPECT_TRUE(chest->gettingTracked() && ring->isStopTracking() && record().encounterDone);
  GoTo(place);
  StepSeconds(2);
  EXPECT_FALSE(Only(M::Chest));
  EXPECT_FALSE(isSeen("chestShadow") || isSeen("mainChain"));
}

TEST_F(EncountersTest, ALaterChestHoldsMore) {
  state.ReplaceWave(32);
  ASSERT_TRUE(Open(EncounterType::GUARDIAN));
  EXPECT_TRUE(Only(M::Chest)->isMin2SkillChest());
}

TEST_F(EncountersTest, InAnArenaItIsInTheOppositeQuarter) {
  PlayStage(29);
  Step();
  const struct {
    Vec3 hero;
    float x, y;
  } cases[] = {{{3, -2, 0}, -1, 1}, {{-3, 2, 0}, 1, -1}, {{0, 0, 0}, -1, -1}};
  for (const auto& each : cases) {
    GoTo(each.hero);
    GameEntity* shrine = Open(EncounterType::BLESSING);
    ASSERT_TRUE(shrine);
    const Vec3 place = shrine->position().value;
    EXPECT_NEAR(place.x, 0.45f * each.x * game.wallWidth().value, 5);
    EXPECT_NEAR(place.y, 0.45f * each.y * game.wallHeight().value, 5);
    shrine->gettingDestroyed(true);
    Step();
  }
}

TEST_F(EncountersTest, InACorridorItLiesFarAlongIt) {
  game.isWallSpawn(true);
  for (const int across : {0, 1}) {
    across == 0 ? game.ReplaceWallWidth(12) : game.ReplaceWallHeight(12);
    for (int i = 0; i < 10; i++) {
      GameEntity* shrine = Open(EncounterType::BLESSING);
      ASSERT_TRUE(shrine);
      const Vec3 way = glm::abs(shrine->position().value - hero().position().value);
      EXPECT_GE(way[1 - across], 49.9f);
      EXPECT_LT(way[across], 12);
      shrine->gettingDestroyed(true);
      Step();
    }
    across == 0 ? game.RemoveWallWidth() : game.RemoveWallHeight();
  }
}

TEST_F(EncountersTest, InAnArenaThereIsRoomForGuardians) {
  PlayStage(29);
  Step();
  for (int i = 0; i < 20; i++) {
    GameEntity* shrine = Open(EncounterType::BLESSING);
    ASSERT_TRUE(shrine);
    const Vec3 place = glm::abs(shrine->position().value);
    EXPECT_LT(place.x + 6, game.wallWidth().value);
    EXPECT_LT(place.y + 6, game.wallHeight().value);
    shrine->gettingDestroyed(true);
    Step();
  }
}

TEST_F(EncountersTest, TheDebugPanelLeadsThere) {
  const auto run = [](const char* name) {
    for (const auto& each : GameDebugOptions::Instance().Options()->All()) {
      if (each.name == name) each.run();
    }
  };
  state.ReplaceEncounterType(EncounterType::BLESSING);
  run("DropMap");
  Step(3);
  GoTo(Only(M::EventMap)->position().value);
  StepSeconds(1);
  run("GoToEncounter");
  Step(2);
  const GameEntity* shrine = Only(M::BlessingShrine);
  ASSERT_TRUE(shrine);
  EXPECT_LT(glm::distance(hero().position().value, shrine->position().value), 13);
}

}  // namespace
