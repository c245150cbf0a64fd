#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "run/combat/CombatTest.h"
#include "run/combat/ProjectileHits.h"
#include "run/world/Cleanups.h"

using namespace engine;

namespace {

using E = GameEntity;

class ProjectileHitsTest : public CombatTest {
 protected:
  ProjectileHitsTest() { Use<ProjectileHitSystem, ProjectileHitStaySystem, ProjectileHitStayPlayerSystem>(); }

  E& AddFoe(Flags flags = {}, Vec3 place = {3, 0, 0}) {
    E& foe = With(AddEnemy(place, 1000), flags);
    foe.AddRigidbody(SceneObject::Make("body")->Add<Body>());
    return foe;
  }
  E& AddShot(Flags flags, double damage = 100) { return With(AddAttack(damage), flags); }
  void First(E& enemy, E& attack) {
    Touch(enemy, attack, &E::isTriggerEnter);
    Pass();
  }
  void Stay(E& enemy, E& attack) {
    Touch(enemy, attack, &E::isTriggerStay);
    Pass();
  }
};

// What two touches in a row do, at first and as they last.
TEST_F(ProjectileHitsTest, SomeAttacksHitOnlyNowAndThen) {
  struct Case {
    Flag attack;
    std::pair<double, double> first, lasting;
  };
  const Case cases[] = {{&E::isFrostNova, {100, 100}, {100, 100}},     {&E::isConeOfCold, {100, 0}, {100, 100}},
                        {&E::isLightningStrike, {100, 0}, {100, 100}}, {&E::isTornado, {100, 0}, {100, 0}},
                        {&E::isFireCircle, {100, 100}, {100, 0}},      {&E::isArcaneBlast, {100, 0}, {100, 100}},
                        {&E::isLightningAura, {50, 50}, {50, 0}},      {&E::isMeteor, {20, 20}, {50, 0}},
                        {&E::isArcaneBeam, {20, 0}, {20, 0}},          {&E::isFireBreath, {20, 0}, {20, 0}},
                        {&E::isFieryBoots, {100, 100}, {20, 0}},       {&E::isSpellbook, {100, 100}, {50, 0}},
                        {&E::isChakram, {100, 100}, {50, 0}},          {&E::isUltiInfernoRush, {100, 100}, {50, 0}},
                        {&E::isUltiFrostAura, {100, 100}, {50, 0}}};
  for (const Case& each : cases) {
    SCOPED_TRACE(&each - cases);
    E& attack = AddShot({each.attack});
    attack.AddPierceCount(9999);
    const auto twice = [&](auto touch) {
      E& enemy = AddFoe();
      touch(enemy, attack);
      const double once = PendingDamage(enemy);
      touch(enemy, attack);
      return std::pair(once, PendingDamage(enemy) - once);
    };
    EXPECT_EQ(twice([this](E& enemy, E& by) { First(enemy, by); }), each.first);
    EXPECT_EQ(twice([this](E& enemy, E& by) { Stay(enemy, by); }), each.lasting);
  }
}

TEST_F(ProjectileHitsTest, AnAuraHitsTwiceASecond) {
  StateCleanupSystems cleanups(Contexts::sharedInstance());
  E &enemy = AddFoe(), &aura = AddShot({&E::isLightningAura});
  double damage = 0;
  for (int frame = 0; frame < 95; frame++) {  // of 1.9 seconds
    SetTime(10 + 0.02f * static_cast<float>(frame));
    Stay(enemy, aura);
    damage += PendingDamage(enemy);
    cleanups.Cleanup();
  }
  EXPECT_EQ(damage, 4 * 50);
}

// What a hit leaves of its attack: a bolt that doesn't pierce is used up.
TEST_F(ProjectileHitsTest, WhatIsLeftOfAnAttack) {
  struct Case {
    Flags attack;
    float pierce;
    double pending, left;
    bool isOver;
    Flag enemy = nullptr;
    void (GameContext::*perk)(bool) = nullptr;
  };
  const Case cases[] = {
      {{&E::isFireball}, 0, 100, 0, true},
      {{&E::isFireball}, 9999, 100, 100, false},
      {{&E::isFireball}, 0, 100, 2.5, true, nullptr, &GameContext::hasAmulet2_2},
      {{&E::isFrostbolt}, 0, 100, 100, false},
      {{&E::isSword}, 0, 400, 400, false, &E::isElite, &GameContext::hasWeapon3_1},
      {{&E::isSword}, 0, 100, 100, false, nullptr, &GameContext::hasWeapon3_1},
      {{&E::isUltiSonicLance}, 1, 250, 100, false, &E::isBoss},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(&each - cases);
    if (each.perk) (game.*each.perk)(true);
    E &attack = AddShot(each.attack), &enemy = AddFoe();
    attack.AddPierceCount(each.pierce);
    if (each.enemy) (enemy.*each.enemy)(true);
    First(enemy, attack);
    EXPECT_EQ(PendingDamage(enemy), each.pending);
    EXPECT_EQ(attack.damage().value, each.left);
    EXPECT_EQ(attack.gettingDestroyed(), each.isOver);
    EXPECT_EQ(attack.hitEntity().id, enemy.id().value);
    if (each.perk) (game.*each.perk)(false);
  }
}

TEST_F(ProjectileHitsTest, AStaffBoltFliesOnWithHalfOfWhatItHadTooMuch) {
  E &bolt = AddShot({&E::isStaff}, 50), &enemy = AddFoe();
  bolt.AddCritChance(100);
  enemy.ReplaceHealth(30);
  enemy.AddDamaged(20, false);
  First(enemy, bolt);
  EXPECT_EQ(enemy.damaged().value, 120);
  EXPECT_TRUE(enemy.damaged().isCrit);
  EXPECT_EQ(bolt.damage().value, 45);
  EXPECT_EQ(bolt.critChance().value, 0);
  EXPECT_FALSE(bolt.gettingDestroyed());
}

TEST_F(ProjectileHitsTest, EveryThirdStaffBoltExplodes) {
  game.hasWeapon1_2(true);
  E& staff = Add({0, 0, 0});
  for (int i = 1; i <= 6; i++) {
    E& bolt = AddShot({&E::isStaff});
    bolt.AddLinkedEntity(staff.id().value);
    E& weak = AddFoe();
    weak.ReplaceHealth(10);
    First(weak, bolt);
    EXPECT_EQ(bolt.isExploding(), i % 3 == 0) << i;
    EXPECT_EQ(bolt.gettingDestroyed(), i % 3 == 0) << i;  // the others have killed and fly on
    if (!bolt.gettingDestroyed()) First(AddFoe(), bolt);
    EXPECT_EQ(staff.count().value, i);  // its second hit doesn't count
  }
}

// In one step of physics it may have touched several.
TEST_F(ProjectileHitsTest, WhatIsUsedUpHitsNobodyElse) {
  game.hasAmulet2_2(true);
  E &fireball = AddShot({&E::isFireball}), &near = AddFoe(), &other = AddFoe();
  Touch(near, fireball, &E::isTriggerEnter);
  First(other, fireball);
  EXPECT_EQ(PendingDamage(near), 100);
  EXPECT_FALSE(other.hasDamaged() || other.hasKnockback());
  EXPECT_EQ(fireball.damage().value, 2.5);
  // But whose time was up in the last frame still hits.
  E& late = AddShot({&E::isFrostNova});
  late.gettingDestroyed(true);
  First(other, late);
  EXPECT_EQ(PendingDamage(other), 100);
}

TEST_F(ProjectileHitsTest, AHitPushesAwayFromTheHero) {
  struct Case {
    float max, multiplier, strength, push;
  };
  for (const Case& each : {Case{5, 2, 1, 5}, {50, 2, 1, 20}, {5, 0, 1, 0}, {5, 2, 0, 0}}) {
    E &bolt = AddShot({&E::isFrostbolt}), &enemy = AddFoe({}, {0, -4, 0});
    bolt.AddKnockback(each.strength, 0);
    enemy.ReplaceKnockbackInfo(each.max, each.multiplier);
    First(enemy, bolt);
    ASSERT_EQ(enemy.hasKnockback(), each.push > 0);
    if (!enemy.hasKnockback()) continue;
    EXPECT_EQ(Vec2(enemy.knockback().xValue, enemy.knockback().yValue), Vec2(0, -each.push));
    EXPECT_EQ(enemy.magnitude().value, each.push);
    EXPECT_EQ(enemy.rigidbody().value->velocity, Vec2(0, -each.push));  // he flies in this frame
    EXPECT_EQ(enemy.rigidbody().value->mass, 10);
  }
}

TEST_F(ProjectileHitsTest, AMeterCountsNoMoreThanThereWasToTake) {
  GameStateEntity& meter = *state.CreateEntity();
  meter.AddId(meter.creationIndex());
  meter.AddDamage(5);
  E &bolt = AddShot({&E::isFireball}), &enemy = AddFoe();
  bolt.AddDpsMeterId(meter.id().value);
  enemy.ReplaceHealth(30);
  First(enemy, bolt);
  EXPECT_EQ(meter.damage().value, 35);
}

TEST_F(ProjectileHitsTest, SomeHitsLeaveSomethingBehind) {
  game.hasWeapon1_1(true);
  game.hasAmulet1_2(true);
  for (const Flag slow : Flags{&E::isStaff, &E::isStaffExplosion, &E::isFrostNova}) {
    E& enemy = AddFoe();
    First(enemy, AddShot({slow}));
    EXPECT_EQ(enemy.slowed().endTime, 12);
  }
  E& held = AddFoe();
  First(held, AddShot({&E::isUltiUnstableSurge}));
  EXPECT_TRUE(held.hasUnstableSurgeFrozen());
  EXPECT_FALSE(held.hasDamaged());
  game.isUlti(true);
  game.ultiEntity()->AddUltiStar(5);
  game.ultiEntity()->AddLastActiveTime(8);
  E &palmed = AddFoe(), &palm = AddShot({&E::isUltiDivinePalm});
  palm.AddPierceCount(1);
  First(palmed, palm);
  First(palmed, palm);
  EXPECT_FLOAT_EQ(static_cast<float>(palmed.palmed().damage), 200 / 30.0f);
  EXPECT_EQ(game.ultiEntity()->lastActiveTime().value, 6);
}

TEST_F(ProjectileHitsTest, AChakramIsSureToHitElitesHard) {
  game.hasWeapon4_2(true);
  for (const Flag rank : Flags{&E::isElite, &E::isBoss}) {
    E& enemy = AddFoe({rank});
    Stay(enemy, AddShot({&E::isChakram}));
    EXPECT_EQ(PendingDamage(enemy), 100);
    EXPECT_TRUE(enemy.damaged().isCrit);
  }
  E& enemy = AddFoe();
  Stay(enemy, AddShot({&E::isLightningAura, &E::isEvolved}));
  EXPECT_EQ(PendingDamage(enemy), 200);
}

TEST_F(ProjectileHitsTest, ASwingingBookPushesByItsSpeed) {
  game.hasWeapon2_1(true);
  for (const auto& [speed, push] : {std::pair(2.0f, 0.0f), {10, 5}, {40, 10}}) {
    E &enemy = AddFoe(), &book = AddShot({&E::isSpellbook});
    book.AddKnockback(1, 0);
    book.AddRigidbody(SceneObject::Make("book")->Add<Body>());
    book.rigidbody().value->velocity = {0, speed};
    Stay(enemy, book);
    EXPECT_EQ(enemy.knockback().xValue, push);
  }
}

TEST_F(ProjectileHitsTest, AMeteorHealsWhoHasItsRing) {
  const auto stand = [&] {
    Touch(hero, AddShot({&E::isMeteor}), &E::isTriggerStayPlayer);
    Pass();
    return hero.health().value;
  };
  hero.ReplaceHealth(50);
  EXPECT_EQ(stand(), 50);
  game.hasRing2_2(true);
  EXPECT_EQ(stand(), 52);
  EXPECT_EQ(stand(), 52);
  hero.RemoveMeteorImmunity();
  hero.ReplaceHealth(99);
  EXPECT_EQ(stand(), 100);
}

// Whoever lacks something, or is gone, leaves the others their hits.
TEST_F(ProjectileHitsTest, AFaultyContactStopsNoOther) {
  const Log::Capture log;
  E &bolt = AddShot({&E::isFrostbolt}), &faulty = Add({1, 0, 0}), &gone = AddFoe(), &enemy = AddFoe();
  Touch(faulty, bolt, &E::isTriggerEnter);
  Touch(gone, bolt, &E::isTriggerEnter);
  gone.Destroy();
  First(enemy, bolt);
  EXPECT_EQ(PendingDamage(enemy), 100);
  for (const E* contact : game.GetGroup(GameMatcher::PhysicInfo).All()) EXPECT_TRUE(contact->gettingDestroyed());
}

}  // namespace
