/*
 * Writes down as text what bosses and enemies throw and compares it with golden files. For each
 * attack or kind of enemy a test clears the field, sets up the thrower, starts it and lets Watch
 * note what appears. Clear also seeds the random numbers again, so the order of the entries
 * doesn't change what one of them shows. A change in speed, damage, place or number of shots
 * therefore shows as a changed line.
 */
#include <fmt/format.h>

#include <cmath>

#include "Golden.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "run/bosses/BossFight.h"
#include "run/state/EnemyData.h"

using engine::Vec3;
using E = GameEntity;
using M = GameMatcher;

namespace {

constexpr Vec3 kBoss(9, 12, 0);

// All that comes of each attack of a boss and of each kind of enemy: `golden/thrown-by-bosses.txt` and
// `thrown-by-enemies.txt` have where it begins, where it goes, and with which numbers.
class ThrownTest : public BossFight {
 protected:
  ThrownTest() { Enter(); }

  // Counted from the right and against the clock: (0, 1) gives 90 and (0, -1) gives -90.
  static float Degrees(Vec3 way) { return glm::degrees(std::atan2(way.y, way.x)); }

  // Notes all new things, once a moment, for that many seconds.
  std::string Watch(const E& by, float seconds) {
    const float begin = state.time().value;
    // The thrower must have a position by now. The last known one is kept, since it may fall while
    // it is being watched and its shots still need a place to be measured from.
    Vec3 place = by.position().value;
    // Ordered by creation index, so the lines come out in the order in which the things were made.
    std::map<int, std::string> lines;
    std::map<int, Vec3> places;
    std::string own = "  it is at";
    float next = begin;
    while (state.time().value < begin + seconds) {
      Step();
      if (by.hasPosition()) place = by.position().value;
      // Its own way is noted about twice a second. For the hero it is left out, as he is passed in
      // just to watch what others leave.
      if (state.time().value > next && &by != &hero()) {
        own += fmt::format(" {:.1f},{:.1f}", place.x, place.y);
        next += 0.5f;
      }
      for (E* each : game.GetGroup(M::Position.AnyOf({M::Projectile, M::Enemy})).All()) {
        // Leaves out the thrower, and things with neither prefab nor enemy data, which would have
        // no name to write.
        if (each == &by || (!each->hasPrefab() && !each->hasEnemyData())) continue;
        const int index = each->creationIndex();
        // Renewed at each step, unlike the line, so in the end it holds where the thing was last
        // seen, even if it has gone since.
        places[index] = each->position().value;
        // A thing is described once, when it first shows up, and after twelve of them no more
        // lines are begun, which keeps the files short.
        if (lines.contains(index) || lines.size() >= 12) continue;
        const Vec3 from = each->position().value - place;
        std::string& text = lines[index];
        text = fmt::format("  {:.1f} s {}: {:.1f} away at {:.0f}", state.time().value - begin,
                           each->hasPrefab() ? each->prefab().name.Get() : each->enemyData().value->guid,
                           glm::length(engine::Vec2(from)), Degrees(from));
        // Adds a value with three significant digits. What a thing doesn't have is left out of its
        // line, so a component that appears or goes shows in the text as well.
        const auto add = [&text](const char* name, double value) { text += fmt::format(", {} {:.3g}", name, value); };
        if (each->hasDirection()) add("goes", Degrees(each->direction().value));
        if (each->hasSpeed()) add("speed", each->speed().value);
        if (each->hasDamage()) add("damage", each->damage().value);
        if (each->hasSize()) add("size", each->size().value);
        if (each->hasDuration()) add("lasts", each->duration().value);
        if (each->hasKnockback()) add("pushes", each->knockback().xValue);
      }
    }
    std::string text = &by == &hero() ? "" : own + "\n";
    for (const auto& [index, line] : lines) {
      text += line + fmt::format("; last at {:.1f} {:.1f}\n", places[index].x, places[index].y);
    }
    return text;
  }

  void Clear() {
    for (int i = 0; i < 2; i++) {  // twice, since what ends may leave something
      for (E* each : game.GetGroup(M::AnyOf({M::Enemy, M::Projectile, M::BossSkill, M::BossBasicAttack})).Copy()) {
        each->gettingDestroyed(true);
      }
      StepSeconds(0.1);
    }
    // Last, so that random numbers drawn during the steps above don't count.
    engine::Random::Seed(1);
  }

  // The look also serves as the guid, which is the name that Watch writes for an enemy without a
  // prefab.
  static std::shared_ptr<EnemyData> Kind(EnemyType type, const char* look) {
    const auto kind = std::make_shared<EnemyData>();
    kind->type = type;
    kind->guid = look;
    kind->baseHealth = 100, kind->baseDamage = 7, kind->radius = 0.5f;
    kind->projectileCount = 3, kind->projectileSpeed = 5, kind->cooldown = 2, kind->baseMovementSpeed = 60;
    return kind;
  }
};

TEST_F(ThrownTest, ByBosses) {
  const std::pair<const char*, Flag> attacks[] = {
      {"minigun", &E::isMinigun}, {"shotgun", &E::isShotgun}, {"bouncer", &E::isBouncer}, {"chaser", &E::isChaser}};
  // Skills need a look besides their flag, and are watched for 5 seconds instead of 3.
  const std::tuple<const char*, Flag, const char*> skills[] = {
      {"laser", &E::isEnemyLaser, "EnemyLaser"},
      {"bombs", &E::isEnemyBombs, "EnemyBombs"},
      {"charge", &E::isEnemyCharge, "EnemyCharge"},
      {"rings", &E::isEnemyCircularProjectiles, "EnemyProjectile"},
      {"splitting ones", &E::isEnemySplittingProjectiles, "EnemySplittingProjectile"},
      {"smash", &E::isEnemySkillSmash, "EnemySkillSmash"},
      {"moving zones", &E::isEnemyMovingZones, "EnemyMovingZones"},
      {"swarm", &E::isEnemySkillSwarm, "EnemySkillSwarm"}};
  std::string text;
  for (const auto& [name, flag] : attacks) {
    Clear();
    E& boss = AddBoss(kBoss, 1.5f);
    text += std::string(name) + "\n";
    Attack(boss, flag);
    text += Watch(boss, 3);
  }
  for (const auto& [name, flag, look] : skills) {
    Clear();
    E& boss = AddBoss(kBoss, 1.5f);
    text += std::string(name) + "\n";
    Begin(boss, flag, look);
    text += Watch(boss, 5);
  }
  ExpectGolden("thrown-by-bosses", text, 0.11);
}

// Watches each kind of enemy for a while, and as it falls.
TEST_F(ThrownTest, ByEnemies) {
  std::string text;
  for (const EnemyType type :
       {EnemyType::MELEE2, EnemyType::MELEE3, EnemyType::MELEE4, EnemyType::MELEE5, EnemyType::RANGE1,
        EnemyType::RANGE2, EnemyType::RANGE3, EnemyType::RANGE4, EnemyType::ONDEATH1, EnemyType::ONDEATH2,
        EnemyType::ONDEATH3, EnemyType::RUNNER1, EnemyType::RUNNER2, EnemyType::RUNNER3}) {
    Clear();
    const auto kind = Kind(type, "enemies/scorpion");
    // For the kinds that bring others along. Their own look lets them be told apart in the text.
    kind->minionData = Kind(EnemyType::WEAK1, "enemies/small-bat");
    E& enemy = *game.CreateEntity();
    enemy.AddEnemyData(kind);
    enemy.AddHealthMultiplier(1);
    enemy.AddDamageMultiplier(1);
    enemy.AddInitialPosition({6, 4, 0});
    // The enemy is given just an initial position, and Watch reads the real one right away, so
    // these steps have to come first.
    Step(2);
    text += std::string(engine::EnumName(type)) + "\n" + Watch(enemy, 5);
    // Some may be gone by the end of the watch. Those have no fall left to show.
    if (!enemy.isEnabled()) continue;
    enemy.gettingDestroyed(true);
    // Watched from the hero, because the enemy is about to go. The distances in this part are
    // therefore measured from him, and shots from before that still fly are noted again.
    text += "  falls\n" + Watch(hero(), 1);
  }
  ExpectGolden("thrown-by-enemies", text, 0.11);
}

}  // namespace
