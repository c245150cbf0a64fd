/*
 * Plays the special skills of a boss from start to end: how long they last, how they warn, where
 * they strike and what they cost the hero. Begin starts a skill, frames pass, and the tests read
 * its projectiles, the boss's readiness and the hero's loss. Many numbers are products of
 * EveryAttack, kDamage, kSpeed and the boss's anger. Several tests use two bosses or cases in a
 * row, so each case clears away its boss before the next.
 */
#include <set>

#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/world/Picture.h"
#include "run/bosses/BossFight.h"
#include "run/bosses/BossSkill.h"
#include "run/enemies/Hazards.h"
#include "run/world/Warnings.h"

using engine::Vec3;
using E = GameEntity;
using M = GameMatcher;

namespace {

class BossSkillsTest : public BossFight {
 protected:
  BossSkillsTest() { Enter(); }

  // A cage of size 1 reaches 15 to each side of its centre; with size 3 a whole field of bombs has
  // room.
  void AddCage(Vec3 place, float size = 1) {
    GameEntity& cage = *game.CreateEntity();
    cage.isBossCage(true);
    cage.AddPosition(place);
    cage.AddSize(size);
    cage.AddPrefab("BossCage");
    Step(2);
  }
  // Moves the body, so it takes effect with the next frames.
  void MoveHero(Vec3 place) { hero().rigidbody().value->SetPosition(engine::Vec2(place)); }
  // Fills his health up again, so each call counts only what came since. It relies on the 1e6 that
  // Enter gives him.
  double Lost() {  // what the hero has lost since the last call
    const double lost = 1e6 - hero().health().value;
    hero().ReplaceHealth(1e6);
    return lost;
  }
};

TEST_F(BossSkillsTest, EachSlowsItsBossAndThenLetsHimWalkOn) {
  struct Case {
    const char* name;
    Flag flag;
    const char* look;
    float pace, seconds;
  };
  // The pace is kSpeed times the value of the skill: 100 * 0.006 = 0.6. The seconds follow from it
  // too: 2 of warning and 5 of beam for the laser, 6 volleys 0.5 apart for the rings, 4 volleys 2
  // apart for the splitting shots.
  const Case cases[] = {
      {"laser", &E::isEnemyLaser, "EnemyLaser", 0.6f, 7},
      {"bombs", &E::isEnemyBombs, "EnemyBombs", 1, 2.6f},
      {"rings", &E::isEnemyCircularProjectiles, "EnemyProjectile", 1, 3},
      {"splitting", &E::isEnemySplittingProjectiles, "EnemySplittingProjectile", 0.8f, 8},
      {"zones", &E::isEnemyMovingZones, "EnemyMovingZones", 1, 12},
  };
  for (const Case& each : cases) {
    // An anger of 2 doubles his speed but doesn't shorten the skill.
    GameEntity& boss = AddBoss({0, 20, 0}, 2);
    const float start = state.time().value;
    const GameEntity& skill = Begin(boss, each.flag, each.look);
    EXPECT_FLOAT_EQ(boss.speed().value, each.pace * 2) << each.name;
    while (!boss.isReady() && state.time().value < start + 20) Step();
    EXPECT_NEAR(state.time().value - start, each.seconds, 0.2f) << each.name;
    EXPECT_FLOAT_EQ(boss.speed().value, 3.6f) << each.name;
    EXPECT_FALSE(skill.hasStartTime()) << each.name;
    boss.gettingDestroyed(true);
    Step(2);
  }
}

// A warning that is half full leaves as much time again.
TEST_F(BossSkillsTest, EachWarningFillsSteadilyUntilItStrikes) {
  // How full the visible warning is; -1: there is none.
  const auto filled = [this] {
    // Charge and smash keep their mark in an object of the skill; laser and bombs carry it in
    // their own look. The first one found counts.
    for (const E* each : game.GetGroup(M::SkillTargetObject).All())
      return Warnings::PartOf(*each->skillTargetObject().value, "fill").LocalScale().x;
    for (const E* each :
         game.GetGroup(M::AllOf({M::Visual, M::Projectile}).AnyOf({M::EnemyLaser, M::EnemyBombs})).All()) {
      const engine::SceneObject* look = each->visual().gameObject;
      // A look stays for a while after the strike, with its warning switched off.
      if (!each->gettingDestroyed() && Warnings::PartOf(*look, "warning").IsActive())
        return Warnings::PartOf(*look, "fill").LocalScale().x;
    }
    return -1.0f;
  };
  const std::tuple<const char*, Flag, const char*> cases[] = {
      {"laser", &E::isEnemyLaser, "EnemyLaser"}, {"bombs", &E::isEnemyBombs, "EnemyBombs"},
      {"charge", &E::isEnemyCharge, ""},         {"smash", &E::isEnemySkillSmash, ""},
      {"bomb of one who has died", nullptr, ""},
  };
  for (const auto& [name, flag, look] : cases) {
    GameEntity& boss = AddBoss({0, 20, 0});
    // The last case has no boss's skill behind it: the bomb has to run its warning by itself.
    flag ? void(Begin(boss, flag, look)) : void(Hazards::DropBomb({9, 0, 0}, 1));
    for (int i = 0; i < 20 && filled() < 0; i++) Step();
    std::vector<float> course;
    // Notes one value for each frame until the mark is full; the limit of 500 keeps a mark that
    // never fills from hanging the test.
    for (float now = filled(); now >= 0 && now < 0.99f && course.size() < 500; now = filled()) {
      course.push_back(now);
      Step();
    }
    ASSERT_GT(course.size(), 20u) << name;
    for (size_t i = 0; i < course.size(); i++) {
      // In a steady course of 100 frames, frame 50 has to be about half full. A mark that jumps or
      // eases in falls out of the 0.1.
      EXPECT_NEAR(course[i], static_cast<float>(i) / static_cast<float>(course.size()), 0.1f)
          << name << ", frame " << i;
    }
    // A full mark has 25 frames to vanish, as that is when the strike comes. The charge may show
    // its lane for longer.
    for (int i = 0; i < 25 && filled() >= 0; i++) Step();
    EXPECT_TRUE(name == std::string("charge") || filled() < 0) << name << " is full long before it strikes";
    for (GameEntity* each : game.GetGroup(M::AnyOf({M::Projectile, M::BossSkill, M::Boss})).Copy())
      each->gettingDestroyed(true);
    Step(3);
  }
}

// Whoever draws a hazard may put other parts before what fills up.
TEST_F(BossSkillsTest, AMarkFillsWhateverStandsBeforeIt) {
  GameEntity& bomb = Hazards::DropBomb({9, 0, 0}, 1);
  Step(3);
  engine::SceneObject* look = bomb.visual().gameObject;
  // A new first child in the look and in the warning: whoever picks parts by their place instead
  // of their name now gets the light.
  for (engine::SceneObject* each : {look, &Warnings::PartOf(*look, "warning")})
    engine::SceneObject::Make("light", each)->SetSiblingIndex(0);
  // Half of the 2.5 seconds that this bomb warns; the next wait goes just beyond the end.
  StepSeconds(1.25);
  EXPECT_NEAR(Warnings::PartOf(*look, "fill").LocalScale().x, 0.5f, 0.05f);
  StepSeconds(1.3);
  EXPECT_TRUE(Warnings::PartOf(*look, "blow").IsActive());
  EXPECT_FALSE(Warnings::PartOf(*look, "warning").IsActive());
}

TEST_F(BossSkillsTest, ALaneHasOneRowOfArrowsHoweverWideItsBossIs) {
  for (const float radius : {1.2f, 3.0f}) {
    GameEntity& boss = AddBoss({0, 20, 0});
    auto& body = *boss.physicsGO().gameObject;
    // A collider's radius is in the units of its object, so the scale has to be divided out to get
    // the wanted size in the world.
    body.Need<engine::CircleCollider>()->radius = radius / body.LocalScale().x;
    GameEntity& charge = Begin(boss, &E::isEnemyCharge);
    Step(5);
    const engine::SceneObject& lane = *charge.skillTargetObject().value;
    EXPECT_NEAR(lane.LocalScale().x, radius, 0.01f);
    const auto& picture = *Warnings::PartOf(lane, "area").Need<engine::Picture>();
    // Size divided by tiles.y is the length of one tile, and it must match the lane, 1.2 or 3. A
    // fixed number of tiles would fit one of the two bosses at best.
    EXPECT_NEAR(picture.size, picture.tiles.y * radius, 0.01f);
    boss.gettingDestroyed(true);
    Step(3);
  }
}

TEST_F(BossSkillsTest, EachIsHeardBeforeItHurts) {
  LetSound();
  const std::tuple<Flag, const char*, const char*> cases[] = {
      {&E::isEnemyLaser, "EnemyLaser", "gp_boss_laser"},
      {&E::isEnemyBombs, "EnemyBombs", "gp_boss_bombs"},
      {&E::isEnemyCharge, "", "gp_boss_charge"},
      {&E::isEnemyCircularProjectiles, "EnemyProjectile", "gp_boss_volley"},
      {&E::isEnemySplittingProjectiles, "EnemySplittingProjectile", "gp_boss_volley"},
      {&E::isEnemySkillSmash, "", "gp_boss_smash"},
      {&E::isEnemyMovingZones, "EnemyMovingZones", "gp_boss_call"},
      {&E::isEnemySkillSwarm, "", "gp_boss_call"},
  };
  for (const auto& [flag, look, sound] : cases) {
    GameEntity& boss = AddBoss({0, 20, 0});
    // Some skills share a sound, so only the difference to the count before tells whether this one
    // was heard.
    const int before = TimesHeard(sound);
    Begin(boss, flag, look);
    while (TimesHeard(sound) == before && Thrown(M::Ranged).empty() && !boss.isReady()) Step();
    // The wait also ends with a first shot or with the end of the skill; a silent skill therefore
    // fails here instead of waiting on.
    EXPECT_EQ(TimesHeard(sound), before + 1) << sound;
    EXPECT_TRUE(Thrown(M::Ranged).empty()) << sound;
    boss.gettingDestroyed(true);
    Step(3);
    // Whatever a swarm has left goes too, so that the next case starts without it.
    for (GameEntity* each : game.GetGroup(M::Swarm).All()) each->gettingDestroyed(true);
  }
}

TEST_F(BossSkillsTest, ALaserWarnsAndThenBurnsWhereItIsSeen) {
  GameEntity& boss = AddBoss({-5, 0, 0});
  Begin(boss, &E::isEnemyLaser, "EnemyLaser");
  StepSeconds(1.9);
  EXPECT_EQ(Lost(), 0) << "he stood in the warning";
  StepSeconds(0.3);
  const GameEntity& beam = *Thrown(M::EnemyLaser).at(0);
  const float angle = glm::radians(beam.rigidbody().value->Angle());
  // The beam turns during the warning as well: 25 degrees a second for 2.2 seconds make 55. It has
  // left the hero by the time it burns.
  EXPECT_NEAR(glm::degrees(angle), 25 * 2.2f, 2);
  EXPECT_EQ(Lost(), 0);
  // Ten units along the beam, worked out from its angle as it is now.
  MoveHero(boss.position().value + Vec3(std::cos(angle), std::sin(angle), 0) * 10.0f);
  Step(4);
  // One hit of 10 * 0.7, although four frames have passed.
  EXPECT_NEAR(Lost(), 7, 0.01);
}

TEST_F(BossSkillsTest, TheWarningFillsUpForAsLongAsItLasts) {
  // The shared values are const, so a copy is changed. A mark that kept to the usual 2 or 2.5
  // seconds would be only 0.25 or 0.2 full after half a second.
  auto quick = std::make_shared<BossValues>(*EveryAttack());
  quick->laser.warning = quick->bombs.warning = 1;
  for (const auto& [flag, look] :
       {std::pair<Flag, const char*>{&E::isEnemyLaser, "EnemyLaser"}, {&E::isEnemyBombs, "EnemyBombs"}}) {
    GameEntity& boss = AddBoss({0, 20, 0});
    // Has to happen before the skill begins, and it concerns this boss alone.
    boss.enemyData().value->attacks = quick;
    Begin(boss, flag, look);
    StepSeconds(0.5);
    const engine::SceneObject& shown = *Thrown(M::BossSkill).at(0)->visual().gameObject;
    EXPECT_NEAR(Warnings::PartOf(shown, "fill").LocalScale().x, 0.5f, 0.05f) << look;
    const engine::SceneObject& warning = Warnings::PartOf(shown, "warning");
    EXPECT_TRUE(warning.IsActive());
    StepSeconds(0.55);
    EXPECT_FALSE(warning.IsActive()) << look;
    boss.gettingDestroyed(true);
    Step(3);
  }
}

TEST_F(BossSkillsTest, EachBossHasHisOwnLaser) {
  GameEntity& one = AddBoss({-5, 0, 0}, 1);
  GameEntity& other = AddBoss({5, 0, 0}, 2);
  Begin(one, &E::isEnemyLaser, "EnemyLaser");
  StepSeconds(1);
  Begin(other, &E::isEnemyLaser, "EnemyLaser");
  StepSeconds(1);
  const auto beams = Thrown(M::EnemyLaser);
  ASSERT_EQ(beams.size(), 2);
  const auto angleOf = [](const E* beam) { return beam->rigidbody().value->Angle(); };
  EXPECT_NEAR(angleOf(beams[0]), 50, 2);
  // The first beam had turned by 25 degrees when this one began; with an anger of 2 it turns 50 in
  // the following second.
  EXPECT_NEAR(angleOf(beams[1]), 25 + 50, 3) << "it begins where the last one was";
  one.gettingDestroyed(true);
  Step(3);
  // The end of one boss takes his beam and leaves the other's.
  EXPECT_EQ(Thrown(M::EnemyLaser), std::vector<GameEntity*>{beams[1]});
}

// The laser ends as at another boss's death.
TEST_F(BossSkillsTest, WhoseLaserIsTakenAwayGoesOn) {
  GameEntity& boss = AddBoss({-5, 0, 0});
  Begin(boss, &E::isEnemyLaser, "EnemyLaser");
  StepSeconds(1);
  EXPECT_FALSE(boss.isReady());
  // Only the beam goes, about a second into a skill of seven; the boss must not wait for the rest
  // of it.
  Thrown(M::EnemyLaser).at(0)->gettingDestroyed(true);
  Step(2);
  EXPECT_TRUE(boss.isReady());
}

TEST_F(BossSkillsTest, FortyBombsLieInFourRings) {
  // Without a cage first, as the cage stays once it is there. The rings lie around its centre, or
  // around the origin, but not around the boss.
  for (const bool isCaged : {false, true}) {
    const Vec3 centre = isCaged ? Vec3(3, 4, 0) : Vec3(0);
    if (isCaged) AddCage(centre, 3);
    GameEntity& boss = AddBoss({0, 6, 0});
    Begin(boss, &E::isEnemyBombs, "EnemyBombs");
    const auto bombs = Thrown(M::EnemyBombs);
    ASSERT_EQ(bombs.size(), 40);
    for (size_t i = 0; i < bombs.size(); i++) {
      // Rings of 4, 8, 12 and 16 bombs, so a new one begins at index 4, 12 and 24. A bomb lies at
      // 1.2 to 2 times the distance of its ring: 4.8 to 8 for the innermost.
      const float ring = i < 4 ? 4 : i < 12 ? 10 : i < 24 ? 16 : 22;
      const float distance = glm::distance(bombs[i]->position().value, centre);
      EXPECT_GE(distance, ring * 1.2f - 0.01f);
      EXPECT_LE(distance, ring * 2 + 0.01f);
    }
    boss.gettingDestroyed(true);
    Step(3);
    EXPECT_TRUE(Thrown(M::EnemyBombs).empty());
  }
}

// Beyond its walls nobody can be.
TEST_F(BossSkillsTest, BombsLieInTheCage) {
  AddCage({0, 4, 0});
  Begin(AddBoss({0, 6, 0}), &E::isEnemyBombs, "EnemyBombs");
  const auto bombs = Thrown(M::EnemyBombs);
  // The innermost ring ends at 8 and fits in whole. The outermost begins at 22 * 1.2 = 26.4,
  // beyond even the corners at 21.2, so fewer than forty remain.
  EXPECT_GE(bombs.size(), 4u);
  for (const GameEntity* bomb : bombs) {
    // The walls form a square, so each axis counts by itself.
    const Vec3 way = glm::abs(bomb->position().value - Vec3(0, 4, 0));
    EXPECT_LE(std::max(way.x, way.y), 15);
  }
}

TEST_F(BossSkillsTest, ABombHurtsOnceWhenItBlowsUp) {
  // Slow and fast frames must cost the same: one blow of 10 * 2.5 = 25, however many frames it is
  // seen.
  for (const double delta : {1 / 30.0, 1 / 144.0}) {
    GameEntity& boss = AddBoss({0, 20, 0});
    Begin(boss, &E::isEnemyBombs, "EnemyBombs");
    MoveHero(Thrown(M::EnemyBombs)[0]->position().value);
    StepSeconds(2.4, delta);
    EXPECT_EQ(Lost(), 0);
    StepSeconds(0.5, delta);
    EXPECT_NEAR(Lost(), 25, 0.01);
    boss.gettingDestroyed(true);
    Step(2);
  }
}

TEST_F(BossSkillsTest, EachBossSetsOffHisOwnField) {
  AddCage({0, 0, 0}, 3);
  struct Case {
    Flag flag;
    const char* name;
    ecs::Component<GameEntity> things;
    size_t count;
    double seconds;  // after which the things of the first boss are gone
  };
  for (const Case& each : {Case{&E::isEnemyBombs, "EnemyBombs", M::EnemyBombs, 40, 2.8},
                           Case{&E::isEnemyMovingZones, "EnemyMovingZones", M::EnemyMovingZones, 6, 12.2}}) {
    SCOPED_TRACE(each.name);
    GameEntity &one = AddBoss({0, 6, 0}), &other = AddBoss({0, -6, 0});
    Begin(one, each.flag, each.name);
    StepSeconds(1);
    Begin(other, each.flag, each.name);
    const auto all = Thrown(each.things);
    ASSERT_EQ(all.size(), 2 * each.count);
    // Older things come first, so the second half belongs to the boss who began a second later.
    const std::vector<GameEntity*> second(all.begin() + static_cast<long>(each.count), all.end());
    StepSeconds(each.seconds - 1);
    EXPECT_EQ(Thrown(each.things), second);
    // The first field has just ended. The second one's bombs still warn and can't touch anybody,
    // while its zones, the case with six, have long been able to.
    for (const GameEntity* thing : second) EXPECT_EQ(thing->collider().value->IsEnabled(), each.count == 6);
    StepSeconds(1);
    EXPECT_TRUE(Thrown(each.things).empty());
    EXPECT_TRUE(one.isReady() && other.isReady());
    one.gettingDestroyed(true), other.gettingDestroyed(true);
    Step(2);
  }
}

TEST_F(BossSkillsTest, ABombOfAnotherSkillGoesOffByItself) {
  GameEntity& boss = AddBoss({0, 20, 0});
  const GameEntity& field = Begin(boss, &E::isEnemyBombs, "EnemyBombs");
  // This bomb counts as a boss's skill but isn't part of the field, which must neither wait for it
  // nor take it along early.
  Hazards::DropBomb(hero().position().value, 5).isBossSkill(true);
  StepSeconds(2.4);
  EXPECT_EQ(Lost(), 0);
  StepSeconds(0.5);
  // At least 5, as a bomb of the field may hit him too.
  EXPECT_GE(Lost(), 5);
  EXPECT_FALSE(field.hasStartTime());
  EXPECT_TRUE(Thrown(M::EnemyBombs).empty());
}

TEST_F(BossSkillsTest, AnAngryBossShootsDenserRings) {
  GameEntity& boss = AddBoss({0, 12, 0}, 1.5f);
  const GameEntity& skill = Begin(boss, &E::isEnemyCircularProjectiles, "EnemyProjectile");
  // Ids of shots already counted, since older rings may still be flying. Only new ones make up the
  // 8 * 1.5 = 12.
  std::set<int> known;
  for (int ring = 1; ring <= 6; ring++) {
    while (skill.count().value < ring) Step();
    const size_t before = known.size();
    for (const E* shot : Thrown(M::EnemyCircularProjectiles)) known.insert(shot->id().value);
    EXPECT_EQ(known.size() - before, 12);
  }
}

// The rings of a smash or a charge.
TEST_F(BossSkillsTest, AnAngryBossThrowsLargerRings) {
  // The number grows with his anger and is rounded: 14 * 1.55 = 21.7 makes 22, where cutting off
  // would give 21.
  for (const auto& [anger, shots] : {std::pair(1.0f, 14u), {1.5f, 21u}, {1.55f, 22u}}) {
    GameEntity& boss = AddBoss({0, 12, 0}, anger);
    BossSkills::ThrowRing(boss, {.shots = 14, .size = 1, .speed = {6, 6}, .damage = 1});
    EXPECT_EQ(Thrown(M::BossSkill).size(), shots) << anger;
    for (GameEntity* shot : Thrown(M::BossSkill)) shot->gettingDestroyed(true);
    boss.gettingDestroyed(true);
    Step(2);
  }
}

TEST_F(BossSkillsTest, ShotsReachAsFarAsTheirKindSays) {
  GameEntity& boss = AddBoss({0, 12, 0});
  BossSkills::ThrowRing(boss, {.shots = 14, .size = 1, .speed = {6, 6}, .lifetime = 0.5f, .damage = 1});
  // The lifetime of half a second runs out between frame 25 and frame 35.
  Step(25);
  EXPECT_EQ(Thrown(M::BossSkill).size(), 14);
  Step(10);
  EXPECT_TRUE(Thrown(M::BossSkill).empty());
}

TEST_F(BossSkillsTest, AShotSplitsAtTheWallButNotAtTheHero) {
  AddCage({0, 0, 0});
  GameEntity& boss = AddBoss({0, 6, 0});
  Begin(boss, &E::isEnemySplittingProjectiles, "EnemySplittingProjectile");
  StepSeconds(2.1);
  const auto shots = Thrown(M::EnemySplittingProjectiles);
  ASSERT_EQ(shots.size(), 3);
  const auto send = [](GameEntity& shot, Vec3 place, Vec3 way) {
    shot.ReplaceDirection(way);
    shot.rigidbody().value->SetPosition(engine::Vec2(place));
  };
  // The third shot would only confuse the count; without this it could leave pieces as it goes.
  shots[2]->canSplit(false);
  shots[2]->gettingDestroyed(true);
  // Three units from the wall at a speed of 14, it gets there in about 0.2 seconds. The other one
  // flies straight at the hero.
  send(*shots[0], {-12, -10, 0}, {-1, 0, 0});
  send(*shots[1], {2, 0, 0}, {-1, 0, 0});
  StepSeconds(0.4);
  const auto pieces = Thrown(M::EnemySplittingProjectiles);
  // Pieces carry the same flag as whole shots, so three means that both shots are gone and one of
  // them split.
  ASSERT_EQ(pieces.size(), 3) << "the hero ended one of them";
  EXPECT_NEAR(Lost(), 6, 0.01);
  for (int i = 0; i < 3; i++) {
    const Vec3 way = pieces[static_cast<size_t>(i)]->direction().value;
    // The middle piece flies straight back from the wall, the others 72 degrees to each side.
    EXPECT_NEAR(glm::degrees(std::atan2(way.y, way.x)), 72.0f * static_cast<float>(i - 1), 0.1f) << "back inside";
    // A piece has a third of the shot's 6 damage and 0.8 of its size, 1.2 * 0.8 = 0.96.
    EXPECT_NEAR(pieces[static_cast<size_t>(i)]->damage().value, 2, 1e-4);
    EXPECT_NEAR(pieces[static_cast<size_t>(i)]->size().value, 0.96f, 1e-4);
  }
  // These references turn false when their entity goes. A count would not do, as the boss goes on
  // with further volleys meanwhile.
  const std::vector<ecs::EntityRef<GameEntity>> left(pieces.begin(), pieces.end());
  StepSeconds(4);
  for (const auto& piece : left) EXPECT_FALSE(piece) << "they don't last";
}

TEST_F(BossSkillsTest, ZonesStayInTheCage) {
  AddCage({0, 0, 0});
  // In the middle, in a corner and close to a wall, where zones around him would reach outside.
  for (const Vec3 place : {Vec3(0, 6, 0), Vec3(13, -13, 0), Vec3(-14, 0, 0)}) {
    GameEntity& boss = AddBoss(place, 2);
    Begin(boss, &E::isEnemyMovingZones, "EnemyMovingZones");
    ASSERT_EQ(Thrown(M::EnemyMovingZones).size(), 6);
    while (!boss.isReady()) {
      Step(5);
      for (const GameEntity* zone : Thrown(M::EnemyMovingZones)) {
        // An anger of 2 raises 8 to 12, not to 16.
        EXPECT_FLOAT_EQ(zone->speed().value, 12);
        ASSERT_LT(std::abs(zone->position().value.x), 15);
        ASSERT_LT(std::abs(zone->position().value.y), 15);
      }
    }
    boss.gettingDestroyed(true);
    Step(2);
  }
}

TEST_F(BossSkillsTest, ZonesGrowBeforeTheyHurt) {
  GameEntity& boss = AddBoss({0, 3, 0});
  // He stands close to the hero, and his own touch must not count as a hit by a zone.
  boss.ReplaceDamage(0);
  Begin(boss, &E::isEnemyMovingZones, "EnemyMovingZones");
  for (GameEntity* zone : Thrown(M::EnemyMovingZones)) {
    // Zones that stand still stay over the hero, so that time alone decides when they start to
    // hurt.
    zone->ReplaceSpeed(0);
    zone->ReplaceDamage(1);
  }
  StepSeconds(0.1);
  EXPECT_EQ(Lost(), 0);
  StepSeconds(0.45);
  EXPECT_GT(Lost(), 0);
}

// Later attacks belong to another boss.
TEST_F(BossSkillsTest, ASkillEndsWithItsBoss) {
  GameEntity& dead = AddBoss({0, 6, 0});
  const GameEntity& old = Begin(dead, &E::isEnemyBombs, "EnemyBombs");
  dead.isBoss(true);
  // A boss in a run has the mark and the list; his skill must end along with him, not just his
  // bombs.
  dead.AddSkillIdList(engine::List<int>{old.id().value});
  // It turns false once the object is gone, which shows that the look has not outlived its bomb.
  const engine::Ref<engine::SceneObject> bomb = Thrown(M::EnemyBombs)[0]->view().gameObject;
  dead.gettingDestroyed(true);
  Step(3);
  EXPECT_FALSE(old.isEnabled());
  StepSeconds(0.2);
  EXPECT_FALSE(bomb) << "nobody runs from it";
  Begin(AddBoss({0, 6, 0}), &E::isEnemyBombs, "EnemyBombs");
  Step(5);
  // The old skill must not clear away or set off bombs of the new boss.
  EXPECT_EQ(Thrown(M::EnemyBombs).size(), 40);
}

}  // namespace
