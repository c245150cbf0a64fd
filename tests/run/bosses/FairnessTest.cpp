/*
 * Measures how much each attack of a boss hurts a hero who stands still and one who dodges, and
 * demands that dodging pays. Fight repeats one attack for 30 seconds against a steered hero and
 * turns his lost health into a rate. The test compares the two rates for each case, all within one
 * cage that it sets up first.
 */
#include "engine/physics/Body.h"
#include "run/Pilot.h"
#include "run/bosses/BossFight.h"

using engine::Vec3;
using E = GameEntity;

namespace {

class FairnessTest : public BossFight {
 protected:
  // With a look the attack is a skill and is started by Begin; without one it is a basic attack
  // and goes through Attack.
  struct Case {
    const char* name;
    Flag flag;
    float every;                 // seconds
    const char* look = nullptr;  // the look of a special skill
  };

  // How much a boss hurts a player of that manner, compared to the boss's damage a second.
  double Fight(const Case& attack, Pilot::Manner manner) {
    constexpr float kSeconds = 30;
    // Both manners start from the same places, 12 apart, or their rates couldn't be compared.
    hero().rigidbody().value->SetPosition({0, -7});
    GameEntity& boss = AddBoss({0, 5, 0});
    hero().ReplaceHealth(1e6);
    Pilot pilot(manner);
    const float end = state.time().value + kSeconds;
    // The first attack comes at once. The next time is moved on by the interval and not set from
    // the clock, so late steps don't add up: zones at every 13 s start at 0, 13 and 26.
    for (float next = state.time().value; state.time().value < end;) {
      if (state.time().value >= next) {
        next += attack.every;
        if (attack.look) {
          Begin(boss, attack.flag, attack.look);
        } else {
          Attack(boss, attack.flag);
        }
      }
      pilot.Steer();
      Step(1, 1 / 30.0);
    }
    pilot.Release();
    // Whatever is still flying would otherwise hit the hero of the next fight.
    for (GameEntity* each :
         game.GetGroup(GameMatcher::AnyOf({GameMatcher::BossSkill, GameMatcher::BossBasicAttack})).All()) {
      each->gettingDestroyed(true);
    }
    boss.gettingDestroyed(true);
    Step(3);
    // A rate of 1 is one full hit of the boss a second. The 2 that the test asks for is 60 such
    // hits in the 30 seconds.
    return (1e6 - hero().health().value) / kDamage / kSeconds;
  }
};

TEST_F(FairnessTest, WhoLooksOutIsHardlyHit) {
  Enter();
  GameEntity& cage = *game.CreateEntity();
  cage.isBossCage(true);
  cage.AddSize(1);
  cage.AddPosition(Vec3(0));
  cage.AddPrefab("BossCage");
  const Case cases[] = {
      {"minigun", &E::isMinigun, 0.4f},
      {"shotgun", &E::isShotgun, 1.5f},
      {"chaser", &E::isChaser, 3},
      {"bouncer", &E::isBouncer, 0.1f},
      {"laser", &E::isEnemyLaser, 8, "EnemyLaser"},
      {"bombs", &E::isEnemyBombs, 4, "EnemyBombs"},
      {"rings", &E::isEnemyCircularProjectiles, 5, "EnemyProjectile"},
      {"splitting", &E::isEnemySplittingProjectiles, 9, "EnemySplittingProjectile"},
      {"zones", &E::isEnemyMovingZones, 13, "EnemyMovingZones"},
  };
  for (const Case& each : cases) {
    const double still = Fight(each, Pilot::Manner::Stands), dodging = Fight(each, Pilot::Manner::Duels);
    EXPECT_GT(still, 2) << each.name;
    // If standing costs 4, dodging must cost less than 1.
    EXPECT_LT(dodging, still / 4) << each.name;
  }
}

}  // namespace
