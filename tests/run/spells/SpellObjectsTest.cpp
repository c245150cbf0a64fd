#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/physics/Body.h"
#include "engine/world/LineRenderer.h"
#include "run/RunGame.h"
#include "run/combat/ProjectileHits.h"
#include "run/pickups/Boxes.h"
#include "run/spells/CastingSystem.h"
#include "run/spells/MovingSpellTest.h"
#include "run/spells/SkillUpdates.h"
#include "run/spells/SpellTrial.h"
#include "run/spells/Spells.h"
#include "run/spells/Targets.h"
#include "run/spells/Ways.h"

using engine::Vec2;
using engine::Vec3;
using E = GameEntity;
using Form = CastingSystem::Form;
using enum SkillType;
using enum CastingSystem::Casts;
using enum CastingSystem::Heard;

namespace {

// What objects of spells can do, shown by made-up spells.
using SpellObjectsTest = MovingSpellTest;

// ---- Something is left behind

Form Meteor() {
  static const SpellObject kFire{.kind = FIERYBOOTS, .duration = Fixed(3), .look = "FieryBoots"};
  return {.skill = METEOR,
          .object = {.duration = Times(1),
                     .onEnd = [](E& meteor) { Spell::Of(meteor).Put(kFire, meteor.position().value); }},
          .stagger = 0.3f,
          .onCast = Targets::PutAhead};
}

TEST_F(SpellObjectsTest, AMeteorLeavesAFire) {
  Use<Casting<&Meteor>>();
  Learn(METEOR, 2);
  Go(1);
  Go(0.1f);
  E& meteor = *Objects(METEOR).at(0);
  meteor.gettingDestroyed(true);
  Pass();
  const E& fire = *Objects(FIERYBOOTS).at(0);
  EXPECT_EQ(fire.position().value, meteor.position().value);
  EXPECT_EQ(fire.prefab().name, "FieryBoots");
  EXPECT_FALSE(fire.isMeteor());
}

// ---- A beam that turns

TEST_F(SpellObjectsTest, ABeamTurnsAfterTheHero) {
  Use<ArcaneBeamActivationSystem>();
  Learn(ARCANEBEAM, 1);
  Go(1);
  Go(0.1f);
  E& beam = *Objects(ARCANEBEAM).at(0);
  hero.ReplaceRotation({-1, 0, 0});
  hero.ReplacePosition({5, 0, 0});
  game.playerHead().transform->SetPosition({5, 2, -3});
  float before = 0;
  for (int i = 0; i < 3; i++) {
    Go(0.02f);
    const float angle = beam.rigidbody().value->Angle();
    EXPECT_GT(angle, before);
    EXPECT_LT(angle, 90);
    before = angle;
  }
  for (int i = 0; i < 100; i++) Go(0.001f);
  EXPECT_NEAR(beam.rigidbody().value->Angle(), 90, 0.5f);  // turns from up to the left
  EXPECT_NEAR(beam.visual().gameObject->Euler().z, 90, 0.5f);
  EXPECT_EQ(PlaceOf(beam), Vec2(5, 2));
}

// Each crystal has a beam that goes round once.
Form FrostBeam() {
  static const SpellObject kLamp{
      .source = 1, .duration = Fixed(2), .move = [](E& beam) { Ways::Turn(beam, 360 / beam.duration().value); }};
  return {.skill = FROSTBEAM,
          .object = {.speed = kNone,
                     .duration = Fixed(0.1f),
                     .appear = Targets::StrikeInSight,
                     .waits = true,
                     .onSeen = [](E& crystal) { Spell::Of(crystal).Put(kLamp, crystal.position().value); }},
          .when = Targets::IsAnyInSight,
          .count = Targets::OneForEach};
}

TEST_F(SpellObjectsTest, ALampStandsInEachCrystalAndGoesRound) {
  Use<Casting<&FrostBeam>>();
  GameEntity &icicle = Learn(ICICLERAIN, 4), &lamp = Learn(ARCANEBEAM, 1);
  AddClose(3);
  AddClose(5);
  Fuse(FROSTBEAM, icicle, lamp);
  Go(1);
  Go(0.1f);
  Go(0.1f);
  const std::vector<E*> lamps = Objects(ARCANEBEAM);
  ASSERT_EQ(lamps.size(), 2);
  EXPECT_EQ(lamps[0]->position().value.x + lamps[1]->position().value.x, 8);
  EXPECT_EQ(lamps[0]->prefab().name, "FrostBeam_ArcaneBeam_");
  Go(0.1f);
  const float before = lamps[0]->rigidbody().value->Angle();
  for (int i = 0; i < 25; i++) Go(0.01f);  // half a second of the frame's clock
  EXPECT_NEAR(lamps[0]->rigidbody().value->Angle() - before, 90, 1);
}

// ---- A weapon that returns

Form Chakram() {
  static const SpellObject kBurst{.damage = 0.25f,
                                  .size = Times(1.5f),
                                  .speed = kNone,
                                  .pierceCount = Fixed(100),
                                  .duration = Fixed(0.1f),
                                  .look = "Chakram_Explosion",
                                  .bodyNumber = 2};
  return {.skill = CHAKRAM,
          .object = {.appear = Targets::ShootAt(AttackStrategy::CHAKRAM),
                     .move = [](E& chakram) { Ways::OutAndBack(chakram, 1.2f); },
                     .onEnd = [](E& chakram) { Spell::Of(chakram).Put(kBurst, chakram.position().value); }},
          .casts = OneByOne,
          .when = Targets::IsAnyNear};
}

TEST_F(SpellObjectsTest, AChakramReturnsAndIsCaught) {
  Use<Casting<&Chakram>>();
  Define(CHAKRAM).projectile2PhysicsPrefabRef = "run/physics/blast";
  GameEntity& skill = AddSkill(CHAKRAM);
  Pass();
  AddClose(4, 1);
  Go(1);
  Go(0.1f);
  E& chakram = *Objects(CHAKRAM).at(0);
  EXPECT_EQ(chakram.direction().value, Vec3(1, 0, 0));
  Go(0.1f);
  chakram.rigidbody().value->SetPosition({6, 0});
  Go(0.5f);
  EXPECT_EQ(chakram.direction().value, Vec3(1, 0, 0));
  EXPECT_LT(chakram.speed().value, 8);  // it began with 12
  Go(1);
  EXPECT_EQ(chakram.direction().value, Vec3(-1, 0, 0));
  Go(0.35f);
  EXPECT_EQ(chakram.speed().value, 12) << "it comes back faster than it left";
  Go(3);
  EXPECT_EQ(chakram.speed().value, 12);
  EXPECT_EQ(Objects(CHAKRAM).size(), 1);  // what it leaves behind is no chakram, and keeps none from being thrown
  chakram.rigidbody().value->SetPosition({1, 0});
  ForgetClose();
  Go(0.1f);
  Go(0.1f);
  EXPECT_TRUE(chakram.gettingDestroyed());
  const E& burst = *game.GetGroup(GameMatcher::PhysicsPrefab).At(1);
  EXPECT_EQ(burst.prefab().name, "Chakram_Explosion");
  EXPECT_EQ(burst.physicsPrefab().value.Path(), "run/physics/blast");
  EXPECT_EQ(burst.linkedEntity().id, skill.id().value);
  EXPECT_FALSE(burst.isChakram());
}

// ---- Hunters, trails, lightning

TEST_F(SpellObjectsTest, ADiscKeepsItsPreyAndThenTakesAnother) {
  Use<ArcaneDiscActivationSystem>();
  Learn(ARCANEDISC, 1);
  E &near = AddClose(8), &other = AddEnemy({0, 30, 0});
  other.isCloseToPlayer(true);
  Go(0.1f);
  Go(0.1f);
  E& disc = *Objects(ARCANEDISC).at(0);
  const int first = disc.targetEntity().id;
  for (int i = 0; i < 10; i++) Go(0.01f);
  EXPECT_EQ(disc.targetEntity().id, first);
  E &prey = first == near.id().value ? near : other, &next = &prey == &near ? other : near;
  EXPECT_FALSE(prey.hasDamaged());
  disc.rigidbody().value->SetPosition(Vec2(prey.position().value) + Vec2(0, 2));
  Go(0.5f);
  EXPECT_GT(PendingDamage(prey), 4.9);  // 10 a second
  prey.Destroy();
  ForgetClose();
  Go(0.01f);
  EXPECT_EQ(disc.targetEntity().id, next.id().value);
}

TEST_F(SpellObjectsTest, TheWayToItsPreyAddsNothingToADiscsFirstHit) {
  Use<ArcaneDiscActivationSystem>();
  Learn(ARCANEDISC, 1);
  E& prey = AddClose(20);
  Go(0.1f);
  Go(0.001f);
  E& disc = *Objects(ARCANEDISC).at(0);
  for (int i = 0; i < 20; i++) {
    disc.rigidbody().value->SetPosition({0, 0});
    Go(0.1f);
  }
  EXPECT_EQ(PendingDamage(prey), 0);
  disc.rigidbody().value->SetPosition(Vec2(prey.position().value));
  for (int i = 0; i < 3; i++) Go(0.1f);
  EXPECT_GT(PendingDamage(prey), 0);
  EXPECT_LT(PendingDamage(prey), 6);  // 10 a second
}

// A box far from the hero doesn't break. A disc that went on at it would be lost to him.
TEST_F(SpellObjectsTest, ADiscLeavesABoxThatStaysWhole) {
  Use<ContainerDestroySystem, ArcaneDiscActivationSystem>();
  Learn(ARCANEDISC, 1);
  const E& enemy = AddClose(3);
  E& box = Add({12, 0, 0});
  box.isContainer(true);
  box.AddDistanceToPlayerSqr(144);
  Go(0.1f);
  Go(0.1f);
  E& disc = *Objects(ARCANEDISC).at(0);
  disc.ReplaceTargetEntity(box.id().value);
  disc.rigidbody().value->SetPosition({12, 0});
  Go(0.3f);
  Go(0.01f);
  EXPECT_FALSE(box.gettingDestroyed());
  EXPECT_EQ(disc.targetEntity().id, enemy.id().value);
}

const SpellObject kFlame{.kind = FIERYBOOTS, .speed = kNone, .duration = Fixed(5)};

Form Burnado() {
  return {
      .skill = BURNADO,
      .object = {
          .kind = TORNADO, .source = 1, .duration = Times(1), .appear = Targets::EnterFromLeft, .move = [](E& tornado) {
            Ways::Trail(tornado, 3.5f, kFlame);
          }}};
}

TEST_F(SpellObjectsTest, SomeLeaveATrail) {
  Use<FieryBootsActivationSystem, Casting<&Burnado>>();
  GameEntity &boots = Learn(FIERYBOOTS, 3), &tornado = Learn(TORNADO, 1);
  for (const float way : {1.0f, 2.0f, 3.0f, 3.2f, 4.0f}) {
    hero.ReplacePosition({way, 0, 0});
    Go(0.1f);
  }
  EXPECT_EQ(Objects(FIERYBOOTS).size() + Objects(FIERYBOOTS, false).size(), 2);  // after 2 and after 4 units
  for (E* flame : game.GetGroup(GameMatcher::Projectile).Copy()) flame->Destroy();
  Fuse(BURNADO, boots, tornado);
  Go(1);
  Go(0.1f);
  Go(0.1f);
  E& burning = *Objects(TORNADO).at(0);
  const Vec2 start = PlaceOf(burning);
  burning.rigidbody().value->SetPosition(start + Vec2(8, 0));
  Go(0.1f);
  Go(0.1f);
  const std::vector<E*> flames = Objects(FIERYBOOTS);
  ASSERT_EQ(flames.size(), 2);
  EXPECT_NEAR(flames[1]->position().value.x, start.x + 7, 0.01f);
  EXPECT_EQ(flames[1]->rotation().value, Vec3(1, 0, 0));  // the body lies along the way, like the look
}

int novas = 0;
Form ChainNova() {
  return {.skill = CHAINNOVA,
          .object = {.hasBody = false, .onSeen = [](E& chain) { Ways::Chain(chain, 3, [](E&) { novas++; }); }},
          .when = Targets::IsAnyNear,
          .count = Exactly(1),
          .onCast = Targets::PutAtWeapon,
          .heard = Everywhere};
}
TEST_F(SpellObjectsTest, LightningHurtsWithoutABody) {
  Use<Casting<&ChainNova>, ChannelLightningActivationSystem>();
  GameEntity &chain = Learn(CHAINLIGHTNING, 1), &nova = Learn(FROSTNOVA, 1);
  Fuse(CHAINNOVA, chain, nova);
  const auto draw = [](E& object) {
    auto* line = object.visual().gameObject->Add<engine::LineRenderer>();
    object.AddLineRenderer(engine::List<engine::Ref<engine::LineRenderer>>{line});
    return line;
  };
  const auto all = [](std::vector<E*> enemies) {
    double sum = 0;
    for (const E* each : enemies) sum += PendingDamage(*each);
    return sum;
  };
  const std::vector<E*> enemies{&AddClose(2), &AddClose(3), &AddClose(4), &AddClose(5)};
  novas = 0;
  Go(1);
  PassAt(11.1f);
  E& leaping = *Objects(CHAINLIGHTNING).at(0);
  GiveBody(leaping);
  const engine::LineRenderer* line = draw(leaping);
  Pass();
  EXPECT_EQ(line->Count(), 4);
  EXPECT_EQ(novas, 3);
  EXPECT_EQ(all(enemies), 30);
  EXPECT_TRUE(leaping.gettingDestroyed());

  for (E* each : enemies) each->ReplaceDamaged(0, false);
  chain.isDead(true);
  Learn(CHANNELLIGHTNING, 1);
  PassAt(12);
  PassAt(12.1f);
  E& channel = *Objects(CHANNELLIGHTNING).at(0);
  GiveBody(channel);
  const engine::LineRenderer* beam = draw(channel);
  engine::SceneObject* const sparks = engine::SceneObject::Make("sparks");
  channel.AddHitEffectObject(sparks);
  for (int i = 0; i <= 14; i++) PassAt(12.2f + 0.1f * static_cast<float>(i));
  EXPECT_NEAR(all(enemies), 10, 2.1);  // 10 a second, after the first fifth of one
  EXPECT_EQ(beam->Count(), 2);
  const GameEntity* hurt = GetEntityWithId(game, channel.targetEntity().id);
  EXPECT_LT(glm::distance(Vec2(sparks->Position()), Vec2(hurt->position().value)), 0.1f);
  EXPECT_EQ(Objects(CHANNELLIGHTNING).size(), 1);
  for (E* each : enemies) each->gettingDestroyed(true);
  ForgetClose();
  Pass();
  EXPECT_TRUE(channel.gettingDestroyed());
}

// A channel goes from enemy to enemy, in a crowd for minutes. What the hero gains meanwhile is in it at once.
TEST_F(SpellObjectsTest, AChannelGrowsWithItsSkillAndTheHero) {
  Use<UpdateSkillDamagesSystem, ChannelLightningActivationSystem>();
  GameEntity& skill = Learn(CHANNELLIGHTNING, 2);
  AddClose(3);
  AddClose(4);
  GoWithChannels(4, 0.1f);
  const std::vector<E*> before = Objects(CHANNELLIGHTNING);
  ASSERT_EQ(before.size(), 2);
  hero.ReplaceDamageMultiplier(2);
  Pass();
  EXPECT_EQ(before[0]->damage().value, 20);

  skill.ReplaceLevel(1);
  Pass();
  for (const E* channel : before) EXPECT_TRUE(channel->gettingDestroyed());
  GoWithChannels(4, 0.1f);
  const std::vector<E*> after = Objects(CHANNELLIGHTNING);
  ASSERT_EQ(after.size(), 2);
  for (const E* channel : after) EXPECT_EQ(channel->dpsMeterId().value, skill.dpsMeterId().value);
}

TEST_F(SpellObjectsTest, WhatFliesOrFallsKeepsTheDamageOfItsCast) {
  Use<UpdateSkillDamagesSystem, MeteorActivationSystem, TornadoActivationSystem>();
  for (const SkillType kind : {METEOR, TORNADO}) {
    SCOPED_TRACE(engine::EnumName(kind));
    const GameEntity& skill = Learn(kind, 3);
    PassAt(12);
    PassAt(12.1f);
    ASSERT_EQ(CountShown(kind), 1);
    ASSERT_EQ(CountWaiting(kind), 2);
    hero.ReplaceDamageMultiplier(2 * hero.damageMultiplier().value);
    Pass();
    EXPECT_EQ(skill.damage().value, 10 * hero.damageMultiplier().value);
    for (const bool isShown : {true, false}) {
      for (const E* each : Objects(kind, isShown)) EXPECT_EQ(each->damage().value, skill.damage().value / 2);
    }
  }
}

// Only some casts bring a ring of bridges, and only then enemies hit by the last one can be hit again.
Form ElectroBridge() {
  return {.skill = ELECTROBRIDGE, .forgetsHits = false, .onCast = [](const Spell& spell, const SpellObjects& orbs) {
            Targets::Fan(0, 60)(spell, orbs);
            if (orbs.size() == 6) ForgetHits(spell.Caster());
          }};
}

TEST_F(SpellObjectsTest, AFormMaySayWhenHitsAreForgotten) {
  Use<Casting<&ElectroBridge>>();
  GameEntity& bridge = Learn(ELECTROBRIDGE, 1);
  E& enemy = AddEnemy({3, 0, 0});
  enemy.isElectroBridgeImmunity(true);
  PassAt(11);
  EXPECT_TRUE(enemy.isElectroBridgeImmunity());
  bridge.ReplaceProjectileCount(6);
  PassAt(14);
  EXPECT_FALSE(enemy.isElectroBridgeImmunity());
}

// Fireballs that a ring releases look for a target, though they have a direction already.
TEST_F(SpellObjectsTest, ARingMayAim) {
  static const SpellObject kBall{.appear = Targets::ShootAt(AttackStrategy::CLOSEST), .waits = true};
  GameEntity& skill = Learn(FIREBALL, 1);
  Targets::Spread(Spell(skill).Send(kBall, 4), Vec3(0), {0, 1, 0}, 90, 2);
  Go(0.1f);
  EXPECT_EQ(Objects(FIREBALL).size(), 0);
  AddClose(8);
  Go(0.1f);
  ASSERT_EQ(Objects(FIREBALL).size(), 4);
  for (const E* ball : Objects(FIREBALL)) EXPECT_GT(ball->direction().value.x, 0.9f);
}

// ---- On slow and fast devices

class SpellRatesTest : public SpellObjectsTest, public testing::WithParamInterface<int> {
 protected:
  void Live(float seconds, const std::function<void()>& frame) {
    const float begin = state.time().value;
    for (int i = 1; i <= std::lround(seconds * static_cast<float>(GetParam())); i++) {
      SetTime(begin + static_cast<float>(i) / static_cast<float>(GetParam()));
      Step(1, 1.0 / GetParam());
      frame();
    }
  }
  E& AddObject() {
    E& object = Spell(Learn(ARCANEDISC, 1)).Put({.speed = Fixed(10)}, Vec3(0));
    GiveBody(object);
    return object;
  }
};

TEST_P(SpellRatesTest, WhatComesAgainAndAgainComesAsOften) {
  E& object = AddObject();
  int count = 0;
  Live(10, [&] { count += Ways::IsTime(object, 0.2f); });
  EXPECT_NEAR(count, 50, 1);
}

// The beam begins in its final direction and then follows the hero.
TEST_P(SpellRatesTest, ABeamTurnsAsFast) {
  E& beam = AddObject();
  Ways::Point(beam, {1, 0, 0});
  Step(1, 0.001);
  EXPECT_NEAR(beam.rigidbody().value->Angle(), 270, 0.1f);
  Live(0.5f, [&] { Ways::Point(beam, {0, 1, 0}); });
  EXPECT_NEAR(beam.rigidbody().value->Angle(), 335, 3);
}

TEST_P(SpellRatesTest, AHunterStaysWithItsPrey) {
  E &disc = AddObject(), &enemy = AddClose(7);
  enemy.isCloseToPlayer(true);
  Live(5, [&] { Ways::Hunt(disc, AttackStrategy::DISC); });
  EXPECT_NEAR(PendingDamage(enemy), 50, 4);  // 10 a second
}

INSTANTIATE_TEST_SUITE_P(FramesASecond, SpellRatesTest, testing::Values(20, 60, 144));

// What swells is small from the first picture on, and touches nobody who is farther away.
TEST_F(RunGame, ARingBeginsSmall) {
  static const SpellObject kRing{.duration = Fixed(1), .move = [](E& ring) { Ways::Swell(ring, 3); }};
  Play();
  Step(60);
  E& ring = Spell(SpellTrial::Arm(FROSTBOLT, 0)).Put(kRing, hero().position().value);
  while (!ring.hasVisual()) Step();
  EXPECT_LT(ring.visual().gameObject->LocalScale().x, 0.5f);
  EXPECT_LT(ring.physicsGO().gameObject->LocalScale().x, 0.5f);
}

// ---- Faults

// If one object throws, the others and the spell go on.
TEST_F(SpellObjectsTest, AFaultyObjectSilencesNothing) {
  const engine::Log::Capture log;
  static int asked;
  asked = 0;
  static const auto faulty = +[]() -> Form {
    return {.skill = FIREBALL,
            .object = {.appear =
                           [](E& ball) {
                             if (++asked == 1) throw std::logic_error("a faulty spell");
                             ball.AddPosition(Vec3(0));
                             return true;
                           },
                       .move = [](E&) { throw std::logic_error("a faulty way"); }}};
  };
  struct Faulty final : CastingSystem {
    explicit Faulty(Contexts& contexts) : CastingSystem(contexts, faulty()) {}
  };
  Use<Faulty>();
  Learn(FIREBALL, 3);
  Go(1);
  Go(0.1f);
  EXPECT_EQ(Objects(FIREBALL).size(), 2);
  EXPECT_EQ(Objects(FIREBALL, false).size(), 0);
  Go(0.1f);
  Go(3);
  Go(0.1f);
  EXPECT_EQ(Objects(FIREBALL).size(), 5);
}

// A cast is heard once, unless its form says otherwise.
TEST_F(SpellObjectsTest, ACastIsHeardOnce) {
  static CastingSystem::Heard heard;
  struct Nova final : CastingSystem {
    explicit Nova(Contexts& contexts)
        : CastingSystem(contexts, {.skill = FROSTNOVA, .onCast = Targets::PutAtHero, .heard = heard}) {}
  };
  GameEntity& skill = Learn(FROSTNOVA, 5);
  for (const auto& [how, count] : {std::pair(Once, 1), {Each, 5}, {Never, 0}}) {
    heard = how;
    Nova nova(Contexts::sharedInstance());
    skill.ReplaceLastActiveTime(0);
    nova.Execute();
    EXPECT_EQ(game.GetGroup(GameMatcher::SkillCastSound).Count(), count);
    for (E* each : game.GetGroup(GameMatcher::Projectile).Copy()) each->Destroy();
  }
}

// `onHit` hears of the enemy, also when he was the last one for what doesn't pierce.
TEST_F(SpellObjectsTest, AHitIsToldBeforeTheEnd) {
  static std::string told;
  told = "";
  static const SpellObject kBolt{.pierceCount = Fixed(0),
                                 .onHit = [](E&, E& enemy) { told += enemy.isBoss() ? "boss " : "enemy "; },
                                 .onEnd = [](E&) { told += "end"; }};
  Use<ProjectileHitSystem>();
  GameEntity& skill = Learn(LIGHTNINGBOLT, 1);
  E &bolt = Spell(skill).Put(kBolt, {1, 0, 0}), &boss = AddEnemy({1, 0, 0});
  boss.isBoss(true);
  GiveBody(boss);
  Go(0.1f);
  Touch(boss, bolt, &E::isTriggerEnter);
  Pass();
  EXPECT_EQ(told, "boss end");
}

}  // namespace
