#include <cmath>
#include <map>
#include <set>

#include "Golden.h"
#include "engine/core/Random.h"
#include "player/heroes/HeroesData.h"
#include "run/RunGame.h"
#include "run/flow/Trial.h"
#include "run/state/EnemyData.h"
#include "run/ultimates/UltiTrial.h"
#include "run/waves/Waves.h"

using M = GameMatcher;

class TrialTest : public RunGame {
 protected:
  std::vector<GameEntity*> Come(const char* wanted) {
    Trial::wanted = wanted;
    Play();
    StepSeconds(0.1);
    return game.GetGroup(M::EnemyData).Copy();
  }
};

TEST_F(TrialTest, OnlyThoseComeWhoAreWanted) {
  Waves::areHeld = false;  // enemies come as in a usual run
  const auto enemies = Come("wolf,walker*2,elite-wolf");
  ASSERT_EQ(enemies.size(), 4u);
  EXPECT_TRUE(enemies[3]->isElite() && !enemies[0]->isElite());
  EXPECT_TRUE(enemies[0]->isMelee2());
  EXPECT_EQ(enemies[2]->enemyData().value->nameStr, "Walker");
  StepSeconds(2);
  EXPECT_EQ(game.GetGroup(M::EnemyData).Count(), 4);
}

TEST_F(TrialTest, InACorridorTheyComeBetweenItsWalls) {
  Trial::wanted = "wolf*40";
  PlayStage(4);
  StepSeconds(0.1);
  ASSERT_TRUE(game.hasWallWidth());
  for (const GameEntity* enemy : game.GetGroup(M::EnemyData).All()) {
    EXPECT_LT(std::abs(enemy->position().value.x), game.wallWidth().value);
  }
}

TEST_F(TrialTest, ABossDoesOnlyWhatStandsBehindHim) {
  const EnemyData& boss = *Come("mega-boss:bombs").at(0)->enemyData().value;
  ASSERT_EQ(boss.skills.Count(), 1);
  EXPECT_EQ(boss.skills[0], EnemySkill::BOMBS);
  EXPECT_EQ(boss.basicAttack, BasicAttack::NONE);
  EXPECT_TRUE(state.waveEntity()->isSecondMilestone());  // with it bosses have skills
  EXPECT_FALSE(state.waveEntity()->isFinalMilestone());
}

// A boss without skills dies a little later than other enemies, so that his fall can be seen.
TEST_F(TrialTest, ABossWithoutAnythingToDoFalls) {
  Come("mega-boss:NONE");
  StepSeconds(2.5);
  EXPECT_EQ(game.GetGroup(M::Boss).Count(), 1);
  StepSeconds(4);
  EXPECT_EQ(game.GetGroup(M::Boss).Count(), 0);
}

// Whoever looks at a chest, a potion or a place isn't fought meanwhile.
TEST_F(TrialTest, ACrowdComesToSpellsAlone) {
  for (const char* each : {"CHEST", "BOSS", "GUARDIAN"}) {
    EXPECT_LT(Come(each).size(), 5u) << each;
    const bool isTaken = each == std::string("CHEST");  // a chest lies at his feet, and is taken at once
    EXPECT_EQ(game.GetGroup(M::AnyOf({M::BossEncounter, M::GuardianEncounter})).Count() == 0, isTaken) << each;
    CloseAndStartAgain();
    Saved<GameStateSaveData>().Abort();
  }
}

// Spells that no stage brings yet can be tried, too.
TEST_F(TrialTest, TheHeroCastsOnlyTheSpellThatIsTried) {
  EXPECT_GT(Come("METEOR:3").size(), 20u);  // the spell's trial brings a crowd
  const auto armed = game.GetGroup(M::AllOf({M::Active, M::Level}).NoneOf({M::Dead}));
  ASSERT_EQ(armed.Count(), 1);
  EXPECT_TRUE(armed.At(0)->isMeteor());
  EXPECT_EQ(armed.At(0)->level().value, 2);
}

TEST_F(TrialTest, SeveralSpellsAreAllCast) {
  EXPECT_GT(Come("FROSTNOVA:6,TORNADO").size(), 20u);
  StepSeconds(8);
  EXPECT_GT(game.GetGroup(M::EnemyData).Count(), 20) << "for those who fell others have come";
  for (const auto& [spell, level] : {std::pair(M::FrostNova, 5), {M::Tornado, 0}}) {
    const auto skill = game.GetGroup(M::AllOf({spell, M::Active, M::Level}).NoneOf({M::Dead})).Single();
    EXPECT_EQ(skill->level().value, level);
    EXPECT_GT(GetEntityWithId(state, skill->dpsMeterId().value)->damage().value, 0);
  }
}

TEST_F(TrialTest, AnEvolvedSpellHasItsSources) {
  ASSERT_EQ(Come("THUNDERSTORM,walker").size(), 1u);
  EXPECT_TRUE(game.GetGroup(M::Thunderstorm).Single()->isEvolved());
  EXPECT_TRUE(game.GetGroup(M::AllOf({M::Tornado, M::Active})).Single()->isEvolved());
}

// The crowd stands all around him, not in one heap.
TEST_F(TrialTest, AnEvolvedSpellMeetsACrowdOfItsStrength) {
  const std::vector<GameEntity*> crowd = Come("THUNDERSTORM");
  EXPECT_GT(crowd.size(), 50u);
  std::set<std::pair<long, long>> places;
  for (const GameEntity* each : crowd)
    places.emplace(std::lround(each->initialPosition().value.x), std::lround(each->initialPosition().value.y));
  EXPECT_GT(places.size(), crowd.size() / 2);
}

// A trial can name perks with their values; a crowd comes as usual.
TEST_F(TrialTest, TheHeroHasThePerksThatAreTried) {
  EXPECT_GT(Come("SWORD:6,Weapon3_2,OverchargeDuration:9").size(), 20u);
  EXPECT_TRUE(game.hasWeapon3_2());
  EXPECT_EQ(game.overchargeDuration().value, 9);
  EXPECT_FALSE(game.hasWeapon3_1());
}

// The trial chooses the ultimate's hero, with that many stars and no cooldown.
TEST_F(TrialTest, AnUltimateBringsItsHero) {
  Step(5);  // the heroes load
  const UltiType wanted = UltiTrial::All().back();
  EXPECT_GT(Come((engine::EnumName(wanted) + ":3").c_str()).size(), 10u);
  const Hero& hero = *Saved<HeroesData>().GetCurrentHero();
  EXPECT_EQ(hero.GetActiveUltiType(), wanted);
  EXPECT_EQ(hero.GetStars(), 3);
  StepSeconds(1);
  EXPECT_TRUE(game.ultiEntity()->isReady());
}

// One word of each kind: what it brings, where, and what is left at the end.
TEST_F(TrialTest, EachWordBringsWhatItNames) {
  std::string told;
  const auto tell = [&](const char* when, bool hasMoved) {
    std::map<std::string, std::string> all;  // the entities by their kind
    for (const GameEntity* each :
         game.GetGroup(M::Position.NoneOf({M::GroundChunk, M::Container, M::Destroyed})).All()) {
      const std::string kind = each->hasEnemyData() ? each->enemyData().value->nameStr
                               : each->hasPrefab()  ? each->prefab().name.Get()
                                                    : "";
      if (kind.empty() || each->isProjectile()) continue;
      const engine::Vec3 way = each->position().value - hero().position().value;
      if (hasMoved) {
        all[kind] += " one";
      } else {
        all[kind] += fmt::format(" {:.0f},{:.0f}{}", way.x + 0.0f, way.y + 0.0f, each->isElite() ? " elite" : "");
      }
    }
    told += std::string("  ") + when + "\n";
    for (const auto& [kind, places] : all) told += "    " + kind + ":" + places + "\n";
  };
  for (const char* wanted : {"wolf*3,elite-wolf", "skull*2", "Magnet*3,Health", "CHEST*2", "BLESSING", "GUARDIAN",
                             "boss-demon:LASER", "boss-demon", "TORNADO:6", "Boot3_1,OverchargeDuration:9"}) {
    engine::Random::Seed(1);
    Come(wanted);
    told += std::string(wanted) + "\n";
    std::string knows;
    for (const GameEntity* each : game.GetGroup(M::AllOf({M::Active, M::Level, M::Name})).All())
      knows += fmt::format(" {} {}", each->name().value, each->level().value + 1);
    if (!knows.empty()) told += "  he casts" + knows + "\n";
    const GameStateEntity& wave = *state.waveEntity();
    for (const auto& [is, name] : {std::pair(wave.isFirstMilestone(), "first"),
                                   {wave.isSecondMilestone(), "second"},
                                   {wave.isFinalMilestone(), "last"}}) {
      if (is) told += fmt::format("  as with the {} boss\n", name);
    }
    tell("at once", false);
    StepSeconds(4);
    tell("after a while", true);
    state.SetGameOver(false, true);
    Step();
    run().LoadMainMenu();
    for (int i = 0; i < 300 && *SceneTransitionManager::Loading; i++) Step();
  }
  ExpectGolden("trials", told, 1);
}
