/*
 * Puts bodies made from the game's own templates into a run and checks what physics makes of them:
 * who is reported as touching whom, how often, how components shape a body, and where shots turn
 * back. Put only creates an entity that names its template; the body is there after the next Step.
 * Watch steps frame by frame and gathers the contact events, which name the touched one first and
 * the attacker second. Most tests reuse one place for several cases, so what is left of a case
 * must not disturb the next.
 */
#include "ecs/EntityLink.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "player/skills/Buffs.h"
#include "run/RunGame.h"
#include "run/combat/AttackContacts.h"
#include "run/combat/Layers.h"
#include "run/state/RunKind.h"

using namespace engine;

namespace {

// Real bodies of the game's own templates, in a run.
class ContactsTest : public RunGame {
 protected:
  ContactsTest() { Play(); }

  GameEntity& Put(const char* body, Vec3 place) {
    GameEntity& entity = *game.CreateEntity();
    entity.AddId(entity.creationIndex());
    entity.AddPosition(place);
    entity.AddPhysicsPrefab(AssetRef(std::string("run/physics/") + body));
    return entity;
  }
  // What is reported in the next frames, as "touched attacker".
  struct Report {
    GameEntity* touched;
    GameEntity* attacker;
    bool isHeroAttack, isEnemyAttack;
  };
  std::vector<Report> Watch(int frames, double delta = 0.02) {
    std::vector<Report> reports;
    for (int i = 0; i < frames; i++) {
      Step(1, delta);
      // Read in the frame in which they appear and then destroyed, so that none is counted twice.
      for (GameEntity* event : game.GetGroup(GameMatcher::PhysicInfo).All()) {
        reports.push_back({game.EntityWithId(event->physicInfo().entity1Id),
                           game.EntityWithId(event->physicInfo().entity2Id), event->isProjectile(),
                           event->isEnemyTrigger()});
        event->Destroy();
      }
    }
    return reports;
  }
};

TEST_F(ContactsTest, EachBodyMeetsOnlyWhomItShould) {
  struct Case {
    const char* first;
    const char* second;
    bool isHit;
  };
  const Case cases[] = {
      {"enemy", "shot", true},      {"enemy", "blast", true},       {"enemy", "area", true},
      {"enemy", "meteor", true},    {"enemy", "enemy-shot", false}, {"enemy", "enemy-aura", false},
      {"container", "shot", false}, {"pickup", "blast", false},     {"shot", "enemy-shot", false},
      {"enemy", "enemy", false},
  };
  for (const Case& each : cases) {
    GameEntity& first = Put(each.first, {9, 0, 0});
    // Close enough to overlap from the start, so no movement is needed for a hit.
    GameEntity& second = Put(each.second, {9, 0.2f, 0});
    const bool isBox = each.first == std::string("container");
    const auto reports = Watch(3);
    EXPECT_EQ(!reports.empty(), each.isHit) << each.first << " and " << each.second;
    for (const Report& report : reports) {
      EXPECT_EQ(report.touched, &first);
      EXPECT_EQ(report.attacker, &second);
      EXPECT_TRUE(report.isHeroAttack);
    }
    // The box is hit without a report, so its end is the only sign of it.
    if (isBox) EXPECT_FALSE(first.isEnabled()) << "a box breaks at the first hit";
    for (GameEntity* entity : {&first, &second}) {
      // The box or a used up shot may be gone already; only what is left is marked.
      if (entity->isEnabled()) entity->gettingDestroyed(true);
    }
    Step(3);
  }
}

// What touches may be a part of an attack: it speaks for the whole.
template <class Behaviour>
SceneObject* AddPart(SceneObject& attack) {
  SceneObject* part = SceneObject::Make("part", &attack);
  part->layer = Layers::HeroAttacks;
  part->Add<CircleCollider>()->isTrigger = true;
  // Makes it report the entity of the object above it, as the part was given none of its own.
  part->Add<Behaviour>()->isChild = true;
  return part;
}

TEST_F(ContactsTest, APartReportsTheWholeAttack) {
  const GameEntity& enemy = Put("enemy", {20, 0, 0});
  for (const auto addPart : {AddPart<ProjectileGO>, AddPart<TriggerStayGO>}) {
    GameEntity& attack = Put("nothing", {20, 0.2f, 0});
    // The body has to exist before a part can be hung on it.
    Step();
    SceneObject* part = addPart(*attack.physicsGO().gameObject);
    const auto reports = Watch(3);
    EXPECT_FALSE(reports.empty());
    for (const Report& report : reports) {
      EXPECT_EQ(report.touched, &enemy);
      EXPECT_EQ(report.attacker, &attack);
    }
    part->Destroy();
    Step();
  }
}

TEST_F(ContactsTest, AFireCircleHitsAtItsRim) {
  GameEntity& circle = *game.CreateEntity();
  circle.AddId(circle.creationIndex());
  circle.AddSize(4);
  circle.AddPosition({20, 0, 0});
  circle.AddPhysicsPrefab(AssetRef("run/physics/fire-circle"));
  // The circle has its middle at 20 and size 4: this enemy is 3.8 away and at the rim, while those
  // at 0 and 3 are inside and must not be reported.
  GameEntity& atRim = Put("enemy", {23.8f, 0, 0});
  Put("enemy", {20, 0, 0});
  Put("enemy", {20, 3, 0});
  const auto reports = Watch(3);
  EXPECT_FALSE(reports.empty());
  for (const Report& report : reports) {
    EXPECT_EQ(report.touched, &atRim);
    EXPECT_EQ(report.attacker, &circle);
  }
}

TEST_F(ContactsTest, ABodyHurtsTheHeroFiveTimesASecond) {
  constexpr int kSeconds = 10;
  Put("enemy", hero().position().value + Vec3(0.5f, 0, 0));
  Step(20);
  for (const int rate : {20, 30, 50, 60, 144}) {
    // The same ten seconds at each rate: 200 frames at 20 and 1440 at 144 should both give about
    // 50 reports, give or take one.
    const auto reports = Watch(kSeconds * rate, 1.0 / rate);
    EXPECT_NEAR(static_cast<double>(reports.size()) / kSeconds, 5, 0.1) << "at " << rate << " frames a second";
    for (const Report& report : reports) {
      EXPECT_EQ(report.touched, &hero());
      EXPECT_TRUE(report.isEnemyAttack);
    }
  }
}

TEST_F(ContactsTest, AGemFliesToWhomItTouches) {
  GameEntity& gem = Put("pickup", hero().position().value + Vec3(0.6f, 0, 0));
  GameEntity& chest = Put("chest", hero().position().value + Vec3(-0.8f, 0, 0));
  Step(3);
  EXPECT_TRUE(gem.gettingPulled());
  EXPECT_TRUE(chest.gettingPulled());
  EXPECT_FALSE(chest.hasRigidbody());
}

TEST_F(ContactsTest, ABodyIsLikeWhoseItIs) {
  // Belongs to the case of the gem: its body is scaled by this radius, and 50 should give 1.5.
  hero().ReplaceLootRadius(50);
  const auto scale = [](GameEntity& of) { return of.physicsGO().gameObject->LocalScale().x; };
  const auto mass = [](GameEntity& of) { return of.rigidbody().value->mass; };
  const struct {
    const char* name;
    void (*given)(GameEntity& entity);
    float (*measured)(GameEntity& entity);
    float expected;
  } cases[] = {
      {"as large", [](GameEntity& e) { e.AddSize(3); }, scale, 3},
      {"a gem is felt from as far as the hero collects", [](GameEntity& e) { e.isXp(true); }, scale, 1.5f},
      {"as heavy", [](GameEntity& e) { e.AddMass(7); }, mass, 7},
      {"who runs is heavier", [](GameEntity& e) { e.isRunner1(true); }, mass, 10},
      {"as wide", [](GameEntity& e) { e.AddRadius(1.25f); },
       [](GameEntity& e) { return e.physicsGO().gameObject->Need<CircleCollider>()->radius; }, 1.25f},
      {"turned to where it looks, from below", [](GameEntity& e) { e.AddRotation({1, 0, 0}); },
       [](GameEntity& e) { return e.physicsGO().gameObject->Euler().z; }, 90},
  };
  for (const auto& each : cases) {
    GameEntity& entity = Put("enemy", {20, 0, 0});
    // Given before the first step, so the body is made with the component already there.
    each.given(entity);
    Step();
    EXPECT_NEAR(each.measured(entity), each.expected, 1e-4) << each.name;
    entity.gettingDestroyed(true);
    Step(2);
  }
}

// In some runs the walls around a boss are deadly.
TEST_F(ContactsTest, ACageMayKillWhoTouchesIt) {
  SceneObject* wall = SceneObject::Make("wall");
  wall->layer = Layers::Cage;
  wall->Add<BoxCollider>()->size = {1, 4};
  // The deadly case has to stay last, since nothing here brings the hero back.
  const struct {
    const char* name;
    GameplayDebuff debuff;
    bool isInvulnerable, isDead;
  } cases[] = {{"not usually", GameplayDebuff::None, false, false},
               {"nor when nothing can hurt him", GameplayDebuff::NoEscape, true, false},
               {"without escape", GameplayDebuff::NoEscape, false, true}};
  for (const auto& each : cases) {
    game.ReplaceGameplayDebuff(each.debuff);
    // Short, since it has to be over when the last case needs him to die.
    if (each.isInvulnerable) hero().ReplaceInvulnerable(state.time().value, 0.05f);
    // The wall is 1 wide, so at 0.5 beside the hero its edge goes through his middle.
    wall->SetPosition(hero().position().value + Vec3(0.5f, 0, 0));
    Step(3);
    EXPECT_EQ(hero().isDead(), each.isDead) << each.name;
    // Out of reach for some steps, so that the next case starts with a new touch.
    wall->SetPosition({50, 0, 0});
    Step(5);
  }
}

// Chests and other things with guardians can be touched once these are dead.
TEST_F(ContactsTest, AGuardedChestIsSolidOnceItIsFree) {
  struct Case {
    const char* name;
    bool isChest, isActive;
    const char* body;  // the kind of body: that of a bomb is switched off
    bool isOn;
  };
  // Two combinations switch the collider: neither chest nor active turns it off, both together
  // turn it on. The other two leave it as the template has it, so each of them is tried with both
  // templates.
  const Case cases[] = {{"a sleeping guardian can't", false, false, "chest", false},
                        {"a free chest can", true, true, "bomb", true},
                        {"a guarded chest is as it was made", true, false, "chest", true},
                        {"also if it was made without", true, false, "bomb", false},
                        {"an active guardian is as it was made", false, true, "chest", true},
                        {"also if it was made without", false, true, "bomb", false}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    // The entities of earlier cases stay at the same place; only the collider of this one is read.
    GameEntity& entity = Put(each.body, {20, 0, 0});
    entity.isGuardianEncounter(true);
    entity.isChest(each.isChest);
    entity.isActive(each.isActive);
    Step();
    EXPECT_EQ(entity.collider().value->IsEnabled(), each.isOn);
  }
}

// Where a boss's shot ends or turns back, without hurting anybody.
TEST_F(ContactsTest, SomeShotsOfABossComeBackFromHisCage) {
  game.isBossCage(true);
  game.bossCageEntity()->AddPosition({30, 0, 0});
  using Flag = void (GameEntity::*)(bool);
  struct Case {
    const char* name;
    const char* body;
    Flag kind, state;  // the state that the thing is in already
    int layer;
    bool ends, turns;
  };
  const Flag bouncer = &GameEntity::isBouncer, splitting = &GameEntity::isEnemySplittingProjectiles;
  // The middle of the cage is at x = 30 and the obstacle at 36, so a shot that flies right and
  // turns back has the direction -1. The shield lets a bouncer pass on its way out and ends it
  // once it is marked as bounced. A shot that can still split both turns and ends.
  const Case cases[] = {
      {"a bouncer at the cage", "bouncer", bouncer, nullptr, Layers::Cage, false, true},
      {"a bouncer that leaves its boss", "bouncer", bouncer, nullptr, Layers::BossShields, false, false},
      {"a bouncer that is back", "bouncer", bouncer, &GameEntity::isBounced, Layers::BossShields, true, false},
      {"a part of a split shot", "enemy-shot", splitting, nullptr, Layers::Cage, false, true},
      {"a shot that splits", "enemy-shot", splitting, &GameEntity::canSplit, Layers::Cage, true, true},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    SceneObject* obstacle = SceneObject::Make("obstacle");
    obstacle->layer = each.layer;
    obstacle->Add<BoxCollider>()->size = {1, 4};
    obstacle->SetPosition({36, 0, 0});
    GameEntity& shot = Put(each.body, {36, 0, 0});
    shot.AddDirection({1, 0, 0});
    (shot.*each.kind)(true);
    if (each.state) (shot.*each.state)(true);
    Step();
    // Gone already or marked to go: both count as an end.
    EXPECT_EQ(!shot.isEnabled() || shot.gettingDestroyed(), each.ends);
    if (shot.isEnabled()) EXPECT_EQ(shot.direction().value.x, each.turns ? -1 : 1);
    // A report would mean that the obstacle was hit like a target.
    EXPECT_EQ(game.GetGroup(GameMatcher::PhysicInfo).Count(), 0);
    obstacle->Destroy();
    if (shot.isEnabled()) shot.gettingDestroyed(true);
    Step(2);
  }
}

// The cage closes around the hero: its walls are longer than the room between them.
TEST_F(ContactsTest, InABossRushShotsBounceTowardsTheMiddle) {
  Saved<GameStateSaveData>().dailyModeType = DailyModeType::BossRush;
  // Has to follow the change of the mode, or the run would still be of the former kind.
  RunKind::Decide();
  game.isBossCage(true);
  game.bossCageEntity()->AddPosition({30, 0, 0});
  game.bossCageEntity()->AddSize(12);
  SceneObject* wall = SceneObject::Make("wall");
  wall->layer = Layers::Cage;
  wall->Add<BoxCollider>()->size = {1, 30};
  // The wall reaches from -3 to 27, so its middle lies 12 above the shot. The way from there to
  // the middle of the cage would slant by (-6, -12); expected is straight left, from the shot at
  // 36 to the middle at 30.
  wall->SetPosition({36, 12, 0});
  GameEntity& shot = Put("enemy-shot", {36, 0, 0});
  shot.AddDirection({1, 0, 0});
  shot.isBouncer(true);
  Step();
  EXPECT_LT(glm::distance(shot.direction().value, Vec3(-1, 0, 0)), 0.01f);
}

// At any angle, and at several walls at once.
TEST_F(ContactsTest, NothingBouncesOutOfACage) {
  game.isBossCage(true);
  game.bossCageEntity()->AddPosition({30, 0, 0});
  // Twelve walls at 6 from the middle, one each 30 degrees. A closed ring needs sides of 2 * 6 *
  // tan(15°) = 3.2, so walls of 4 overlap at the corners and leave no gap.
  for (int i = 0; i < 12; i++) {
    const Vec3 place = RotateAround({36, 0, 0}, {30, 0, 0}, 30.0f * static_cast<float>(i));
    SceneObject* wall = SceneObject::Make("wall");
    wall->layer = Layers::Cage;
    wall->Add<BoxCollider>()->size = {1, 4};
    wall->SetPosition(place);
    wall->SetEuler({0, 0, 30.0f * static_cast<float>(i)});
  }
  std::vector<GameEntity*> shots;
  for (int i = 0; i < 15; i++) {
    GameEntity& shot = Put("enemy-shot", {30, 0, 0});
    shot.isProjectile(true);
    shot.isPermanent(true);
    shot.isBouncer(true);
    shot.AddSpeed(9);
    // Steps of 23 degrees don't fit the 30 of the walls, so the 15 shots meet them at different
    // angles and places.
    shot.AddDirection(RotateAround({1, 0, 0}, Vec3(0), 23.0f * static_cast<float>(i)));
    shots.push_back(&shot);
  }
  // 60 rounds of 25 frames at 0.02 are 30 seconds, in which a shot of speed 9 flies about 270. The
  // outer corners of the walls are about 6.8 from the middle, so a shot at 8 has got out.
  for (int i = 0; i < 60; i++) {
    Watch(25);
    for (const GameEntity* shot : shots) {
      ASSERT_TRUE(shot->isEnabled());
      ASSERT_LT(glm::distance(shot->position().value, Vec3(30, 0, 0)), 8);
    }
  }
}

}  // namespace
