#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/world/Animator.h"
#include "engine/world/LineRenderer.h"
#include "run/combat/ProjectileHits.h"
#include "run/spells/ElectroBridge.h"
#include "run/spells/SpellTest.h"
#include "run/spells/Spellbook.h"
#include "run/spells/Weapons.h"

using engine::Vec2;
using engine::Vec3;
using E = GameEntity;
using M = GameMatcher;
using enum SkillType;

namespace {

class WeaponsTest : public SpellTest {
 protected:
  WeaponsTest() {
    hero.AddRotation({0, 1, 0});
    hero.AddExtraRadius(1);
    auto* arm = engine::SceneObject::Make("arm")->Add<engine::Animator>();
    arm->SetController("animators/hero");
    hero.AddAnimator(arm);
  }
  // Gives what has appeared a body and a look, and takes the world so much farther.
  void GoTo(float seconds) {
    for (E* each : game.GetGroup(M::AllOf({M::Projectile, M::Prefab}).NoneOf({M::View})).Copy()) GiveBody(*each);
    PassAt(seconds);
  }
  std::string Arm() {  // what the hero's arm does
    Step();
    return hero.animator().value->State();
  }
};

// ---- Staff

TEST_F(WeaponsTest, TheStaffExplodesWhereItIsToldTo) {
  Use<ActiveSkillLevelUpSystem, StaffActivationSystem>();
  E& staff = Learn(STAFF, 3);
  AddClose(4);
  PassAt(11);
  EXPECT_EQ(Arm(), "attack");
  for (const auto& [time, count] : {std::pair(11.1f, 1), {11.3f, 2}, {11.6f, 3}}) {
    GoTo(time);
    EXPECT_EQ(CountShown(STAFF), count);
  }
  const std::vector<E*> bolts = Objects(STAFF);
  staff.ReplaceDamage(50);  // the blast counts by the staff's damage now, not by the bolt's
  staff.isMaxed(true);
  bolts[0]->isExploding(true);
  for (E* bolt : {bolts[0], bolts[1]}) bolt->ReplaceDamage(0), bolt->gettingDestroyed(true);
  GoTo(11.7f);
  const auto explosions = game.GetGroup(M::StaffExplosion);
  ASSERT_EQ(explosions.Count(), 1);
  EXPECT_FLOAT_EQ(static_cast<float>(explosions.At(0)->damage().value), 15);
  EXPECT_EQ(explosions.At(0)->prefab().name, "EvolvedStaffExplosion");
  EXPECT_EQ(explosions.At(0)->position().value, bolts[0]->position().value);
}

// ---- Sword

TEST_F(WeaponsTest, EachThirdSwingIsARingOfBladesWithThePerkForIt) {
  Use<ActiveSkillLevelUpSystem, SwordActivationSystem>();
  Learn(SWORD, 3);  // 10 damage, 12 fast
  float time = 11;
  for (const bool hasPerk : {false, true}) {
    game.hasWeapon3_2(hasPerk);
    for (const int swing : {1, 2, 3}) {
      SCOPED_TRACE(swing);
      for (E* old : Objects(SWORD)) old->Destroy();
      PassAt(time);
      const bool isGreat = hasPerk && swing == 3;
      EXPECT_EQ(CountWaiting(SWORD), isGreat ? 8 : 3);
      EXPECT_EQ(Arm(), swing == 3 ? "specialAttack1" : "attack");
      PassAt(time + 0.14f);
      EXPECT_EQ(CountShown(SWORD), isGreat ? 8 : 1);
      PassAt(time + 0.31f);
      const std::vector<E*> blades = Objects(SWORD);
      for (size_t i = 0; i < blades.size(); i++) {
        EXPECT_EQ(blades[i]->isExploding(), isGreat);
        EXPECT_NEAR(blades[i]->damage().value, isGreat ? 48 : 10, 1e-4);
        EXPECT_EQ(blades[i]->speed().value, isGreat ? 24 : 12);
        EXPECT_NEAR(glm::length(blades[i]->position().value), 3, 1e-4);  // distance from the hero's middle
        if (!isGreat) EXPECT_GT(blades[i]->direction().value.y, 0.4f);   // more or less where the hero looks
      }
      if (isGreat) EXPECT_NEAR(glm::distance(blades[2]->direction().value, Vec3(1, 0, 0)), 0, 1e-5);  // clockwise
      for (int i = 0; i < 50; i++) Step();
      time += 2;
    }
  }
}

// ---- Chakram

TEST_F(WeaponsTest, OnlyAChakramThatIsCaughtBursts) {
  Use<ActiveSkillLevelUpSystem, ChakramActivationSystem>();
  E& skill = Learn(CHAKRAM, 1);
  skill.ReplaceProjectile2PhysicsPrefab("run/physics/chakram-explosion");
  game.hasWeapon4_1(true);
  const auto bursts = game.GetGroup(M::ChakramExplosion);
  for (const bool isCaught : {false, true}) {
    const float time = isCaught ? 21 : 11;
    AddClose(5);
    PassAt(time);
    GoTo(time + 0.1f);
    ASSERT_EQ(CountShown(CHAKRAM), 1);
    E& chakram = *Objects(CHAKRAM)[0];
    chakram.ReplacePosition({9, 0, 0});
    GoTo(time + 0.2f);
    EXPECT_FLOAT_EQ(chakram.visual().gameObject->LocalScale().x, 1.5f);
    if (isCaught) {
      GoTo(time + 2.5f);
      EXPECT_EQ(chakram.direction().value, Vec3(-1, 0, 0));
      chakram.ReplacePosition({1.4f, 0, 0});
    } else {
      chakram.gettingDestroyed(true);  // the chakram has left the screen
    }
    ForgetClose();  // or the hero would throw another chakram
    GoTo(time + 2.6f);
    EXPECT_TRUE(chakram.gettingDestroyed());
    EXPECT_EQ(bursts.Count(), isCaught);
  }
  EXPECT_EQ(bursts.At(0)->position().value, hero.position().value);
  EXPECT_FLOAT_EQ(bursts.At(0)->size().value, 1.5f);
}

// ---- Spellbook

TEST_F(WeaponsTest, TheBookSendsAWaveThroughWhoRunsIntoIt) {
  Use<ActiveSkillLevelUpSystem, SpellbookReactiveSystem>();
  E& book = Learn(SPELLBOOK, 1);
  book.ReplacePosition({0, -2, 0});
  const auto pulses = game.GetGroup(M::AllOf({M::Sword, M::Projectile}));
  const auto touch = [&](float time) {
    hero.isSpellbookTouched(true);
    PassAt(time);
    return pulses.Count();
  };
  EXPECT_EQ(touch(11), 0);
  hero.isSpellbookTouched(false);
  game.hasWeapon2_2(true);
  EXPECT_EQ(touch(12), 1);
  EXPECT_EQ(touch(12.2f), 1);
  EXPECT_EQ(touch(12.3f), 2);
  const E& pulse = *pulses.At(0);
  EXPECT_EQ(pulse.position().value, Vec3(0, 3, 0));
  EXPECT_EQ(pulse.direction().value, Vec3(0, 1, 0));
  EXPECT_NEAR(pulse.damage().value, 10 / 8.5, 1e-5);
}

TEST_F(WeaponsTest, TheBookCirclesWhoRunsAsFastAsWhoStands) {
  Use<ActiveSkillLevelUpSystem, SpellbookSystem>();
  E& book = Learn(SPELLBOOK, 1);
  GiveBody(book);
  GiveBody(hero);
  auto* chain = book.visual().gameObject->Add<engine::LineRenderer>();
  book.AddLineRenderer(engine::List<engine::Ref<engine::LineRenderer>>{chain});
  engine::Body &body = *book.rigidbody().value, &his = *hero.rigidbody().value;
  his.SetPosition({0, 0});
  body.SetPosition({0, -3});
  for (const float run : {0.0f, 8.0f, -8.0f}) {
    his.velocity = body.velocity = {run, 0};
    PassAt(state.time().value + 1);
    EXPECT_NEAR(std::abs(body.velocity.x - run), book.speed().value, 1e-4) << run;
  }

  // With this perk the book returns now and then, until it has touched the hero.
  game.hasWeapon2_2(true);
  his.velocity = body.velocity = {0, 0};
  PassAt(20.1f);
  EXPECT_EQ(body.velocity, Vec2(0, book.speed().value));
  hero.ReplaceSpellbookImmunity(30);
  body.velocity = {0, 0};
  PassAt(20.2f);
  EXPECT_NEAR(std::abs(body.velocity.x), book.speed().value, 1e-4);

  // Links of about one unit between hand and book, at any distance.
  for (const auto& [y, points] : {std::pair(-3.0f, 5), {-12.0f, 13}}) {
    book.ReplacePosition({0, y, 0});
    PassAt(state.time().value + 0.1f);
    EXPECT_EQ(chain->Count(), points);
  }
}

// ---- Electro bridge

class ElectroBridgeTest : public WeaponsTest {
 protected:
  ElectroBridgeTest() {
    ActiveSkillData& data = Define(ELECTROBRIDGE);
    data.projectile2PhysicsPrefabRef = data.projectile3PhysicsPrefabRef = "run/physics/shot";
    Use<ActiveSkillLevelUpSystem, ElectroBridgeActivationSystem>();
    AddSkill(ELECTROBRIDGE);
    PassAt(10);
  }
  void GiveBodies() {
    for (E* each : game.GetGroup(M::AllOf({M::Projectile, M::Prefab}).NoneOf({M::View})).Copy()) {
      GiveBody(*each);
      if (!each->isBridge()) continue;
      each->physicsGO().gameObject->Add<engine::BoxCollider>();
      auto drawn = engine::List<engine::Ref<engine::LineRenderer>>::New();
      drawn.Add(engine::SceneObject::Make("line")->Add<engine::LineRenderer>());
      each->AddLineRenderer(drawn);
    }
  }
  ecs::GroupOf<E> lines = game.GetGroup(M::AllOf({M::Bridge, M::Projectile}).NoneOf({M::Destroyed})),
                  orbs = game.GetGroup(M::AllOf({M::ElectroBridge, M::Projectile}).NoneOf({M::Bridge, M::Destroyed})),
                  novas = game.GetGroup(M::ElectroBridgeExplosion);
};

TEST_F(ElectroBridgeTest, ItsOrbsPartUntilTheyFlySideBySide) {
  PassAt(12);
  EXPECT_EQ(orbs.Count(), 0);  // no enemy is near: the weapon tries again a little later
  AddClose(0, 6);
  PassAt(12.2f);
  EXPECT_EQ(orbs.Count(), 0);
  PassAt(12.3f);
  EXPECT_EQ(Arm(), "attack");
  ASSERT_EQ(orbs.Count(), 2);
  ForgetClose();
  E &right = *orbs.At(0), &left = *orbs.At(1), &line = *lines.At(0);
  EXPECT_NEAR(right.direction().value.x, -std::sin(glm::radians(22.5f)), 1e-5);
  EXPECT_NEAR(left.direction().value.x, std::sin(glm::radians(22.5f)), 1e-5);
  GiveBodies();
  right.ReplacePosition({-2, 5, 0});
  left.ReplacePosition({2, 5, 0});
  PassAt(12.4f);
  EXPECT_TRUE(left.hasInitialDirection());
  EXPECT_EQ(line.lineRenderer().value[0]->Point(1), right.position().value);
  EXPECT_EQ(line.rigidbody().value->Position(), Vec2(0, 5));
  EXPECT_FLOAT_EQ(line.physicsGO().gameObject->Need<engine::BoxCollider>()->size.x, 5.5f);
  right.ReplacePosition({-2.3f, 5, 0});
  PassAt(12.5f);
  for (const E* orb : {&left, &right}) EXPECT_EQ(orb->direction().value, Vec3(0, 1, 0));
  PassAt(17.2f);
  EXPECT_EQ(orbs.Count(), 2);
  PassAt(17.4f);  // lightning ends also when it has hit nobody
  EXPECT_EQ(lines.Count(), 0);
  EXPECT_EQ(orbs.Count(), 0);
}

// Which attacks have which effect, with all perks and with half of them.
TEST_F(ElectroBridgeTest, SomeAttacksAreSpecial) {
  AddClose(0, 6);
  game.hasWeapon5_1(true);
  game.hasWeapon5_3(true);
  for (const int worn : {0, 6}) {
    game.ReplaceHexSetBonus(worn);
    E& bridge = *game.GetGroup(M::AllOf({M::InitialSkill, M::ElectroBridge})).At(0);
    bridge.ReplaceCount(1);
    for (int attack = 1; attack <= 10; attack++) {
      SCOPED_TRACE(attack);
      for (E* old : game.GetGroup(M::Projectile).Copy()) old->Destroy();
      const int every = worn == 6 ? 2 : 1;
      const bool isNova = attack % (4 / every) == 0, isRing = attack % (10 / every) == 0;
      const float due = bridge.lastActiveTime().value + 2;
      PassAt(due - 0.6f);
      EXPECT_EQ(bridge.isTriggered(), isNova || isRing);
      if (isNova || isRing) EXPECT_EQ(Arm(), isNova ? "specialAttack1" : "specialAttack2");
      PassAt(due);
      if (!isNova && !isRing) EXPECT_EQ(hero.animator().value->GetFloat("attackSpeed"), 1) << "of his usual movement";
      EXPECT_EQ(novas.Count(), isNova);
      EXPECT_EQ(orbs.Count(), isRing ? 12 : 2);
      EXPECT_EQ(lines.At(0)->isAOE(), isRing);
      for (int i = 0; i < 80; i++) Step();
    }
  }
}

// The swing has begun: its target may vanish meanwhile.
TEST_F(ElectroBridgeTest, ASpecialAttackComesThoughNobodyIsLeft) {
  AddClose(0, 6);
  game.hasWeapon5_1(true);
  E& bridge = *game.GetGroup(M::AllOf({M::InitialSkill, M::ElectroBridge})).At(0);
  bridge.ReplaceCount(4);
  const float due = bridge.lastActiveTime().value + 2;
  PassAt(due - 0.6f);
  ForgetClose();
  PassAt(due);
  EXPECT_EQ(novas.Count(), 1);
  EXPECT_EQ(orbs.Count(), 0);
  EXPECT_EQ(bridge.lastActiveTime().value, due);
}

// The first enemy may use up the lightning.
TEST_F(ElectroBridgeTest, APairEndsWithItsLightning) {
  AddClose(0, 6);
  PassAt(12);
  lines.At(0)->gettingDestroyed(true);
  Pass();
  EXPECT_EQ(orbs.Count(), 0);
}

}  // namespace
