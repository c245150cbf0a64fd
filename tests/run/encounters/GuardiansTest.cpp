#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "run/combat/CombatTest.h"
#include "run/encounters/Guardians.h"
#include "run/state/EnemyData.h"

using engine::Vec3;

namespace {

// A guardian whose post is seven units above the chest.
class GuardiansTest : public CombatTest {
 protected:
  GuardiansTest() {
    Use<GuardianDirectionSystem>();
    game.isGuardianSpawner(true);
    game.guardianSpawnerEntity()->AddPosition({0, 0, 0});
    const auto kind = std::make_shared<EnemyData>();
    kind->baseMovementSpeed = 100;
    guardian.isGuardian(true);
    guardian.AddInitialPosition(post);
    guardian.AddEnemyData(kind);
    guardian.AddRigidbody(engine::SceneObject::Make("guardian")->Add<engine::Body>());
  }
  const Vec3 post{0, 7, 0};
  GameEntity& guardian = AddEnemy(post);
};

TEST_F(GuardiansTest, ChaseWhoComesNearUntilHeIsFarAway) {
  const struct {
    const char* name;
    float distance;  // of the hero from the chest
    bool isDead, wasChasing, isChasing, isBossThere = false;
  } cases[] = {{"not near enough", 17, false, false, false},
               {"near", 16.99f, false, false, true},
               {"near, but dead", 5, true, false, false},
               {"near, but a boss is there", 5, false, false, false, true},
               {"still not far away", 60, false, true, true},
               {"far away", 60.01f, false, true, false},
               {"dead", 5, true, true, false},
               {"a boss came", 5, false, true, false, true}};
  for (const auto& each : cases) {
    hero.ReplacePosition({each.distance, 0, 0});
    hero.isDead(each.isDead);
    game.isBossCage(each.isBossThere);
    guardian.isChasing(each.wasChasing);
    guardian.ReplacePosition(post);
    Pass();
    EXPECT_EQ(guardian.isChasing(), each.isChasing) << each.name;
  }
}

TEST_F(GuardiansTest, GoBackToTheirPosts) {
  hero.ReplacePosition({0, 100, 0});
  const struct {
    const char* name;
    float away, speed;
    Vec3 way;
  } cases[] = {{"almost there", 0.3f, 2, {-1, 0, 0}}, {"there, they look at him", 0.29f, 0, {0, 1, 0}}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    guardian.ReplaceSpeed(2);
    guardian.ReplacePosition(post + Vec3(each.away, 0, 0));
    Pass();
    EXPECT_EQ(guardian.speed().value, each.speed);
    EXPECT_LT(glm::distance(guardian.direction().value, each.way), 0.01f);
  }
}

}  // namespace
