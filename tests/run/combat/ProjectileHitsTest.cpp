/*
 * Lets attacks touch enemies, runs the systems for projectile hits and checks the damage, critical
 * hits, pushes, slowing, meters and what is left of the attack. Each shot gets its hit components
 * from HitAsOwn, so the tests go by the game's own settings for its kind. First is the beginning
 * of a touch and Stay one that lasts, and both run a pass at once. Damage waits on the enemy and
 * adds up, so tests that hit repeatedly compare sums, use a new enemy or clean up in between.
 */
#include <functional>

#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "player/skills/Buffs.h"
#include "run/combat/CombatTest.h"
#include "run/combat/OwnAttacks.h"
#include "run/combat/ProjectileHits.h"
#include "run/world/Cleanups.h"

using namespace engine;

namespace {

using E = GameEntity;

class ProjectileHitsTest : public CombatTest {
 protected:
  ProjectileHitsTest() {
    hero.AddRotation({1, 0, 0});
    Use<ProjectileHitSystem, ProjectileHitStaySystem, ProjectileHitStayPlayerSystem>();
  }

  // The health of 1000 keeps an enemy alive through the usual hits of 100; tests about killing
  // lower it. The body is there because a push stops the enemy and changes its mass.
  E& AddFoe(Flags flags = {}, Vec3 place = {3, 0, 0}) {
    E& foe = With(AddEnemy(place, 1000), flags);
    foe.AddRigidbody(SceneObject::Make("body")->Add<Body>());
    return foe;
  }
  E& AddShot(Flags flags, double damage = 100) {
    // The flags must be on the shot before HitAsOwn is called, since it tells the kind by them.
    E& shot = With(AddAttack(damage), flags);
    HitAsOwn(shot);
    return shot;
  }
  void First(E& enemy, E& attack) {
    Touch(enemy, attack, &E::isTriggerEnter);
    Pass();
  }
  void Stay(E& enemy, E& attack) {
    Touch(enemy, attack, &E::isTriggerStay);
    Pass();
  }
};

// Two touches in a row, at first and as they last; then how long a lasting touch has no effect.
TEST_F(ProjectileHitsTest, SomeAttacksHitOnlyNowAndThen) {
  constexpr float kCast = 0;  // until the spell is cast again
  struct Case {
    const char* name;
    Flags attack;
    std::pair<double, double> first, lasting;
    float seconds;
  };
  // With a damage of 100, the lightning aura hurts for 50 at each of two first touches. As it
  // lasts, it hurts for 50, then for nothing until half a second has passed. The cone of cold is
  // the other way round: a second first touch does nothing, while lasting touches always count
  // here.
  const Case cases[] = {{"frost nova", {&E::isFrostNova}, {100, 100}, {100, 100}, kCast},
                        {"cone of cold", {&E::isConeOfCold}, {100, 0}, {100, 100}, kCast},
                        {"lightning strike", {&E::isLightningStrike}, {100, 0}, {100, 100}, kCast},
                        {"tornado", {&E::isTornado}, {100, 0}, {100, 0}, kCast},
                        {"fire circle", {&E::isFireCircle}, {100, 100}, {100, 0}, kCast},
                        {"arcane blast", {&E::isArcaneBlast}, {100, 0}, {100, 100}, kCast},
                        {"sword", {&E::isSword}, {100, 100}, {100, 100}, kCast},
                        {"great swing", {&E::isSword, &E::isExploding}, {100, 0}, {100, 100}, kCast},
                        {"bridge", {&E::isElectroBridge}, {100, 100}, {100, 100}, kCast},
                        {"ring of bridges", {&E::isElectroBridge, &E::isAOE}, {100, 0}, {100, 100}, kCast},
                        {"lightning aura", {&E::isLightningAura}, {50, 50}, {50, 0}, 0.5f},
                        {"meteor", {&E::isMeteor}, {20, 20}, {50, 0}, 0.5f},
                        {"arcane beam", {&E::isArcaneBeam}, {20, 0}, {20, 0}, 0.2f},
                        {"fire breath", {&E::isFireBreath}, {20, 0}, {20, 0}, 0.2f},
                        {"fiery boots", {&E::isFieryBoots}, {100, 100}, {20, 0}, 0.2f},
                        {"spellbook", {&E::isSpellbook}, {100, 100}, {50, 0}, 0.5f},
                        {"chakram", {&E::isChakram}, {100, 100}, {50, 0}, 0.5f},
                        {"inferno rush", {&E::isUltiInfernoRush}, {100, 100}, {50, 0}, 0.5f},
                        {"frost aura", {&E::isUltiFrostAura}, {100, 100}, {50, 0}, 0.5f}};
  StateCleanupSystems cleanups(Contexts::sharedInstance());
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    E& attack = AddShot(each.attack);
    // So many enemies may be pierced that the attack is never used up here. A damage of 0 then
    // comes from the wait alone.
    attack.AddPierceCount(9999);
    const auto twice = [&](E& enemy, auto touch) {
      touch(enemy, attack);
      const double once = PendingDamage(enemy);
      touch(enemy, attack);
      // Damage adds up on the enemy, so the second touch is what came on top of the first.
      return std::pair(once, PendingDamage(enemy) - once);
    };
    E& enemy = AddFoe();
    // The first touches go to an enemy of their own, so that they can't start a wait for the one
    // who is tested with lasting touches.
    EXPECT_EQ(twice(AddFoe(), [this](E& enemy, E& by) { First(enemy, by); }), each.first);
    EXPECT_EQ(twice(enemy, [this](E& enemy, E& by) { Stay(enemy, by); }), each.lasting);
    // These kinds have no wait in seconds, so there is no moment to test.
    if (each.seconds == kCast) continue;
    // With a wait of 0.5 seconds, the touch at 10.49 does nothing and the one at 10.51 does the
    // full damage of a lasting touch.
    for (const auto& [after, damage] : {std::pair(-0.01f, 0.0), {0.01f, each.lasting.first}}) {
      SetTime(10 + each.seconds + after);
      // Takes away the pending damage and the waits that have run out. Without it, the sum of the
      // earlier touches would be read.
      cleanups.Cleanup();
      Stay(enemy, attack);
      EXPECT_EQ(PendingDamage(enemy), damage);
    }
    // The next kind begins at 10 again, as its times are counted from there.
    SetTime(10);
  }
}

// Given an attack that touches an enemy: the damage, and what is left of the attack. What doesn't pierce is used up.
struct HitCase {
  const char* name;
  void (E::*kind)(bool);
  double damage;
  bool isCritical;
  double left;
  bool isOver;
  // Unlike the attacker's table for the hero, this runs when attack and enemy exist, so it can
  // change both before they touch.
  std::function<void(GameContext& game, E& attack, E& enemy)> given = [](GameContext&, E&, E&) {};
};
class HitTest : public ProjectileHitsTest, public testing::WithParamInterface<HitCase> {};

TEST_P(HitTest, HurtsAndMayBeUsedUp) {
  const HitCase& each = GetParam();
  E &attack = AddShot({each.kind}), &enemy = AddFoe();
  each.given(game, attack, enemy);
  First(enemy, attack);
  EXPECT_EQ(enemy.damaged().value, each.damage);
  EXPECT_EQ(enemy.damaged().isCrit, each.isCritical);
  EXPECT_EQ(attack.damage().value, each.left);
  EXPECT_EQ(attack.gettingDestroyed(), each.isOver);
  EXPECT_EQ(attack.hitEntity().id, enemy.id().value);
}

// The amulet leaves 2.5 of 100 in the used-up fireball, which is destroyed all the same. A pierce
// count keeps the fireball whole.
INSTANTIATE_TEST_SUITE_P(Of, HitTest,
                         testing::Values(HitCase{"Fireball", &E::isFireball, 100, false, 0, true},
                                         HitCase{"FireballWithForceLeft", &E::isFireball, 100, false, 2.5, true,
                                                 [](GameContext& game, E&, E&) { game.hasAmulet2_2(true); }},
                                         HitCase{"PiercingFireball", &E::isFireball, 100, false, 100, false,
                                                 [](GameContext&, E& ball, E&) { ball.AddPierceCount(9999); }},
                                         HitCase{"Frostbolt", &E::isFrostbolt, 100, false, 100, false},
                                         HitCase{"CriticalFrostbolt", &E::isFrostbolt, 200, true, 100, false,
                                                 [](GameContext&, E& bolt, E&) { bolt.AddCritChance(100); }},
                                         HitCase{"MegaCriticalFrostbolt", &E::isFrostbolt, 400, true, 100, false,
                                                 [](GameContext& game, E& bolt, E&) {
                                                   bolt.AddCritChance(100);
                                                   // A certain critical hit doubles 100 to 200, and a
                                                   // mega critical one doubles that again to 400.
                                                   game.ReplaceTalentMegaCrit(100);
                                                 }},
                                         HitCase{"SwordOnAnElite", &E::isSword, 400, false, 400, false,
                                                 [](GameContext& game, E&, E& enemy) {
                                                   // The perk changes the sword itself: it keeps the
                                                   // damage of 400 after the hit, not just the 400 it
                                                   // dealt.
                                                   game.hasWeapon3_1(true);
                                                   enemy.isElite(true);
                                                 }},
                                         HitCase{"OthersWithThePerkOfTheSword", &E::isFrostbolt, 100, false, 100, false,
                                                 [](GameContext& game, E&, E& enemy) {
                                                   game.hasWeapon3_1(true);
                                                   enemy.isElite(true);
                                                 }},
                                         HitCase{"SwordOnOthers", &E::isSword, 100, false, 100, false,
                                                 [](GameContext& game, E&, E&) { game.hasWeapon3_1(true); }},
                                         HitCase{"LanceOnABoss", &E::isUltiSonicLance, 250, false, 100, false,
                                                 [](GameContext&, E& lance, E& enemy) {
                                                   // Here the bonus is for this hit only. The boss
                                                   // takes 250, but the lance still has its 100.
                                                   lance.AddPierceCount(1);
                                                   enemy.isBoss(true);
                                                 }},
                                         // The bolt flies on with half of the damage that wasn't needed.
                                         HitCase{"StaffBoltThatKills", &E::isStaff, 20 + 100, true, 45, false,
                                                 [](GameContext&, E& bolt, E& enemy) {
                                                   bolt.ReplaceDamage(50);
                                                   bolt.AddCritChance(100);
                                                   enemy.ReplaceHealth(30);
                                                   // With 20 of his 30 health already due, only 10 more
                                                   // are needed. The critical bolt does 100, so 90 are
                                                   // left over, and half of that is 45. The pending
                                                   // damage is 20 + 100.
                                                   enemy.AddDamaged(20, false);
                                                 }},
                                         HitCase{"StaffBoltThatDoesNot", &E::isStaff, 100, false, 0, true}),
                         [](const auto& info) { return info.param.name; });

TEST_F(ProjectileHitsTest, AStaffBoltIsCriticalOnce) {
  E &bolt = AddShot({&E::isStaff}), &weak = AddFoe();
  bolt.AddCritChance(100);
  // The bolt must kill, since it is used up otherwise. Flying on, it has lost its critical chance,
  // so the next enemy can't be hit critically by the same luck.
  weak.ReplaceHealth(10);
  First(weak, bolt);
  EXPECT_EQ(bolt.critChance().value, 0);
}

TEST_F(ProjectileHitsTest, EveryThirdStaffBoltExplodes) {
  game.hasWeapon1_2(true);
  E& staff = Add({0, 0, 0});
  for (int i = 1; i <= 6; i++) {
    E& bolt = AddShot({&E::isStaff});
    // The hits are counted on the staff, not on the bolt. The link lets six separate bolts share
    // one count.
    bolt.AddLinkedEntity(staff.id().value);
    E& weak = AddFoe();
    // Each enemy dies of the hit, so a bolt that ends here ends because it explodes.
    weak.ReplaceHealth(10);
    First(weak, bolt);
    EXPECT_EQ(bolt.isExploding(), i % 3 == 0) << i;
    EXPECT_EQ(bolt.gettingDestroyed(), i % 3 == 0) << i;  // the other bolts have killed and fly on
    // Hits a second enemy with the bolt that flew on, to show that the count goes up by bolts and
    // not by hits.
    if (!bolt.gettingDestroyed()) First(AddFoe(), bolt);
    EXPECT_EQ(staff.count().value, i);  // a bolt's second hit doesn't count
  }
}

// In one step of physics it may have touched several.
TEST_F(ProjectileHitsTest, WhatIsUsedUpHitsNobodyElse) {
  // With this amulet the used-up fireball still has a damage of 2.5, so a second hit would be seen
  // on the other enemy.
  game.hasAmulet2_2(true);
  E &fireball = AddShot({&E::isFireball}), &near = AddFoe(), &other = AddFoe();
  // No pass yet: both contacts must wait together, and the pass inside First handles them in one
  // go.
  Touch(near, fireball, &E::isTriggerEnter);
  First(other, fireball);
  EXPECT_EQ(PendingDamage(near), 100);
  EXPECT_FALSE(other.hasDamaged() || other.hasKnockback());
  EXPECT_EQ(fireball.damage().value, 2.5);
  // But whose time was up in the last frame still hits, also in the place in memory of one that is used up.
  fireball.Destroy();
  E& late = AddShot({&E::isFrostNova});
  // Being destroyed doesn't by itself forbid a hit. Only an attack used up by a hit is barred from
  // the next enemy.
  late.gettingDestroyed(true);
  First(other, late);
  EXPECT_EQ(PendingDamage(other), 100);
}

TEST_F(ProjectileHitsTest, AHitPushesAwayFromTheHero) {
  struct Case {
    const char* name;
    float max, multiplier, strength, push;
  };
  // A strength of 1 with a multiplier of 2 makes a push of 20. It stays so under a maximum of 50
  // and is cut to 5 under a maximum of 5.
  for (const Case& each : {Case{"as far as he can be pushed", 5, 2, 1, 5},
                           {"less than that", 50, 2, 1, 20},
                           {"who can't be pushed", 5, 0, 1, 0},
                           {"by what doesn't push", 5, 2, 0, 0}}) {
    SCOPED_TRACE(each.name);
    // The enemy stands straight below the hero, so the push must point down, whatever way the bolt
    // flies.
    E &bolt = AddShot({&E::isFrostbolt}), &enemy = AddFoe({}, {0, -4, 0});
    // He is moving when he is hit, so that the stop can be seen.
    enemy.rigidbody().value->velocity = {0, 3};
    bolt.AddKnockback(each.strength, 0);
    enemy.ReplaceKnockbackInfo(each.max, each.multiplier);
    First(enemy, bolt);
    // Without a push there is no knockback component at all, not one of zero.
    ASSERT_EQ(enemy.hasKnockback(), each.push > 0);
    if (!enemy.hasKnockback()) continue;
    EXPECT_EQ(Vec2(enemy.knockback().xValue, enemy.knockback().yValue), Vec2(0, -each.push));
    EXPECT_EQ(enemy.magnitude().value, each.push);
    EXPECT_EQ(enemy.rigidbody().value->velocity, Vec2(0));  // an enemy that is struck stops in this frame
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
  // The bolt does 100, but the enemy had only 30 to lose, so the meter goes from 5 to 35.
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
  // The surge only holds its enemy; it does no damage by this touch.
  EXPECT_FALSE(held.hasDamaged());
  // The mark creates the entity that the next two lines add to. The palm reaches back to it when
  // it hits.
  game.isUlti(true);
  game.ultiEntity()->AddUltiStar(5);
  game.ultiEntity()->AddLastActiveTime(8);
  E &palmed = AddFoe(), &palm = AddShot({&E::isUltiDivinePalm});
  palm.AddPierceCount(1);
  First(palmed, palm);
  First(palmed, palm);
  // Two hits of 100 add up to 200, which is stored as a thirtieth.
  EXPECT_FLOAT_EQ(static_cast<float>(palmed.palmed().damage), 200 / 30.0f);
  // Over the two hits the time of last use goes back from 8 to 6.
  EXPECT_EQ(game.ultiEntity()->lastActiveTime().value, 6);
}

TEST_F(ProjectileHitsTest, AChakramIsSureToHitElitesHard) {
  E& boss = AddFoe({&E::isBoss});
  Stay(boss, AddShot({&E::isChakram}));
  EXPECT_FALSE(boss.damaged().isCrit);  // bosses are only hit critically with a perk
  game.hasWeapon4_2(true);
  for (const Flag rank : Flags{&E::isElite, &E::isBoss}) {
    E& enemy = AddFoe({rank});
    Stay(enemy, AddShot({&E::isChakram}));
    // A lasting touch of the chakram does 50 of its 100, as in the table above; the critical hit
    // doubles that to 100.
    EXPECT_EQ(PendingDamage(enemy), 100);
    EXPECT_TRUE(enemy.damaged().isCrit);
  }
  E& enemy = AddFoe();
  Stay(enemy, AddShot({&E::isLightningAura, &E::isEvolved}));
  // Evolved, the aura does 200 by a lasting touch, where the plain one does 50.
  EXPECT_EQ(PendingDamage(enemy), 200);
}

TEST_F(ProjectileHitsTest, ASwingingBookPushesByItsSpeed) {
  game.hasWeapon2_1(true);
  // The push is half the speed, up to 10: a speed of 10 gives 5, and 40 would give 20 but is cut.
  // A book as slow as 2 doesn't push at all.
  for (const auto& [speed, push] : {std::pair(2.0f, 0.0f), {10, 5}, {40, 10}}) {
    E &enemy = AddFoe(), &book = AddShot({&E::isSpellbook});
    book.AddKnockback(1, 0);
    book.AddRigidbody(SceneObject::Make("book")->Add<Body>());
    book.rigidbody().value->velocity = {0, speed};
    Stay(enemy, book);
    // The book moves along y, yet the push goes along x, because it points from the hero to the
    // enemy.
    EXPECT_EQ(enemy.knockback().xValue, push);
  }
}

TEST_F(ProjectileHitsTest, AMeteorHealsWhoHasItsRing) {
  const auto stand = [&] {
    // Each call brings a new meteor, so what stops the second healing is the immunity on the hero,
    // not a wait of the meteor.
    Touch(hero, AddShot({&E::isMeteor}), &E::isTriggerStayPlayer);
    Pass();
    return hero.health().value;
  };
  hero.ReplaceHealth(50);
  EXPECT_EQ(stand(), 50);
  game.hasRing2_2(true);
  EXPECT_EQ(stand(), 52);
  EXPECT_EQ(stand(), 52);
  // Ends the wait by hand, so that the next meteor can heal again without moving the clock.
  hero.RemoveMeteorImmunity();
  // The meteor heals 2, but only 1 is lacking, so he stops at 100.
  hero.ReplaceHealth(99);
  EXPECT_EQ(stand(), 100);
  hero.RemoveMeteorImmunity();
  // Without health he must not be healed, or the ring would bring back someone who has just died.
  hero.ReplaceHealth(0);  // struck down in this very frame
  EXPECT_EQ(stand(), 0);
  hero.ReplaceHealth(50);
  game.ReplaceGameplayDebuff(GameplayDebuff::Doomed);
  EXPECT_EQ(stand(), 50);
}

// Whoever lacks something, or is gone, leaves the others their hits.
TEST_F(ProjectileHitsTest, AFaultyContactStopsNoOther) {
  const Log::Capture log;
  // The faulty one is a bare entity without what an enemy has. Its contact and that of the enemy
  // who is gone come before the good one, so a failure there would cost the last enemy his hit.
  E &bolt = AddShot({&E::isFrostbolt}), &faulty = Add({1, 0, 0}), &gone = AddFoe(), &enemy = AddFoe();
  Touch(faulty, bolt, &E::isTriggerEnter);
  Touch(gone, bolt, &E::isTriggerEnter);
  gone.Destroy();
  First(enemy, bolt);
  EXPECT_EQ(PendingDamage(enemy), 100);
  // The contacts that failed are cleared away too; otherwise they would come up again in the next
  // pass.
  for (const E* contact : game.GetGroup(GameMatcher::PhysicInfo).All()) EXPECT_TRUE(contact->gettingDestroyed());
}

// Chains and channels hurt without touching.
TEST_F(ProjectileHitsTest, AStrikeNeedsNoContact) {
  E &enemy = AddFoe(), &box = AddFoe({&E::isContainer}), &chain = AddShot({});
  enemy.ReplaceHealth(30);
  GameStateEntity& meter = *state.CreateEntity();
  meter.AddId(7);
  meter.AddDamage(0);
  chain.ReplaceDpsMeterId(7);
  chain.ReplaceCritChance(100);
  // The strike takes its damage from the call, not from the chain, which has 100. Critical, the 20
  // become 40. No pass follows, so all of this must happen within the call.
  Hits::Strike(enemy, chain, 20);
  Hits::Strike(box, chain, 20);
  EXPECT_EQ(PendingDamage(enemy), 40);
  EXPECT_TRUE(enemy.damaged().isCrit);
  EXPECT_EQ(meter.damage().value, 30);  // the meter counts no more health than the enemy had
  // A container breaks at once and takes no damage, and so it adds nothing to the meter.
  EXPECT_TRUE(box.gettingDestroyed());
  EXPECT_EQ(PendingDamage(box), 0);
}

}  // namespace
