/*
 * Runs the casting systems through chosen moments and checks which objects a spell sends out, when
 * they appear, where and with what numbers. Most tests learn a skill at 10 seconds, start its cast
 * with a pass at 11 and pass again a little later, when waiting objects get their prefab and are
 * shown. The expected counts therefore depend on the exact times and on the order of the passes.
 * Systems for special casts are declared inside their tests and join the fixture's systems through
 * Use. A spell that needs a target finds it among the enemies from AddClose, so these must come
 * before the pass that casts.
 */
#include "engine/core/Error.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "player/skills/EntityUtils.h"
#include "run/spells/Evolutions.h"
#include "run/spells/SpellTest.h"
#include "run/spells/Spells.h"
#include "run/spells/Targets.h"
#include "run/spells/Ways.h"
#include "run/state/GameConfigData.h"
#include "run/world/Cleanups.h"

using engine::Vec3;
using enum SkillType;

namespace {

class SpellsTest : public SpellTest {
 protected:
  SpellsTest() {
    // The hero looks straight up. Arcane blasts without the perk and the cone of cold take their
    // direction from this.
    hero.AddRotation({0, 1, 0});
    // The level-up system comes first, so that a skill already has its numbers when the activation
    // systems look at it in the same pass.
    Use<ActiveSkillLevelUpSystem, FrostboltActivationSystem, LightningStrikeActivationSystem, TornadoActivationSystem,
        FireballActivationSystem, FireballExplosionSystem, LightningBoltActivationSystem, FrostNovaActivationSystem,
        ArcaneBlastActivationSystem, ArcaneBarrageActivationSystem>();
  }
};

// What a cast of three does at 11, 11.3 and 12 seconds, and when its enemies go after the first one.
TEST_F(SpellsTest, ObjectsOfACastAppearOneAfterAnother) {
  struct Case {
    SkillType spell;
    size_t soon, later;         // objects shown by 11.15 s and by 11.6 s
    size_t left, stillWaiting;  // objects that are left when all enemies went at 11.05 s
    bool needsEnemy;
  };
  // When the enemies go, there are three outcomes. Fireballs lose the two objects that had not
  // appeared yet (1 shown, 0 waiting), lightning strikes keep them waiting (1 and 2), and
  // tornadoes need nobody, so the whole cast appears (3 and 0).
  const Case cases[] = {{FIREBALL, 1, 3, 1, 0, true},        {FROSTBOLT, 1, 3, 1, 0, true},
                        {LIGHTNINGBOLT, 1, 3, 1, 0, true},   {ARCANEBARRAGE, 1, 3, 1, 0, true},
                        {LIGHTNINGSTRIKE, 2, 3, 1, 2, true}, {TORNADO, 1, 3, 3, 0, false},
                        {FROSTNOVA, 1, 3, 3, 0, false},      {ARCANEBLAST, 2, 3, 3, 0, false}};
  for (const Case& each : cases) {
    SCOPED_TRACE(engine::EnumName(each.spell));
    for (const bool go : {false, true}) {
      for (GameEntity* old : game.GetGroup(GameMatcher::AnyOf({GameMatcher::Projectile, GameMatcher::Enemy})).Copy()) {
        old->Destroy();
      }
      // The list holds pointers to the enemies that were just destroyed, so it has to be emptied
      // with them.
      ForgetClose();
      GameEntity& skill = Learn(each.spell, 3);
      PassAt(11);
      EXPECT_EQ(CountWaiting(each.spell), each.needsEnemy ? 0 : 3);
      if (each.needsEnemy) EXPECT_LT(skill.lastActiveTime().value, 11);
      // With a cooldown of 2 seconds, 8 means ready since 10. A spell that had no enemy can now
      // cast in the second pass at 11. The others have cast already and get no second pass here,
      // so their 8 stays.
      skill.ReplaceLastActiveTime(8);
      for (int i = 1; i <= 4; i++) AddClose(static_cast<float>(i));
      if (each.needsEnemy) PassAt(11);
      EXPECT_EQ(skill.lastActiveTime().value, each.needsEnemy ? 11 : 8);
      EXPECT_EQ(CountWaiting(each.spell), 3);
      EXPECT_EQ(CountShown(each.spell), 0);
      // Brings both kinds to the same state. A spell still at 8 would cast again at 11.05 and
      // spoil the counts.
      skill.ReplaceLastActiveTime(11);
      PassAt(11.05f);
      EXPECT_EQ(CountShown(each.spell), 1);
      // The enemies go after the first object has appeared and before the second is due.
      if (go) ForgetClose();
      PassAt(11.15f);
      if (!go) EXPECT_EQ(CountShown(each.spell), each.soon);
      PassAt(11.6f);
      EXPECT_EQ(CountShown(each.spell), go ? each.left : each.later);
      EXPECT_EQ(CountWaiting(each.spell), go ? each.stillWaiting : 0);
      skill.Destroy();
    }
  }
}

// They are of the same kind, but fly at other times and in other directions.
TEST_F(SpellsTest, EvolvedSpellsReleaseTheirOwnObjects) {
  // An object appears once this function returns true. Since it never does, the evolved spell's
  // object keeps waiting while the basic spell's object appears in the same pass.
  static const auto findNobody = [](GameEntity&) { return false; };
  for (int i = 1; i <= 4; i++) AddClose(static_cast<float>(i));
  for (const SkillType type : {FIREBALL, FROSTBOLT, LIGHTNINGBOLT, LIGHTNINGSTRIKE, TORNADO}) {
    SCOPED_TRACE(engine::EnumName(type));
    GameEntity& skill = Learn(type, 1);
    PassAt(11);
    const std::vector<GameEntity*> own = Objects(type, false);
    GameEntity& evolved = Fuse(FROSTFIREBOLT, skill, skill);
    GameEntity& other = Spell(evolved).Create({.kind = type, .appear = findNobody, .waits = true}, 11);
    PassAt(12);
    // Showing an object changes it in place, so the pointers taken while it waited must be the
    // ones that are shown now.
    EXPECT_EQ(Objects(type), own);
    EXPECT_EQ(Objects(type, false), std::vector{&other});
    evolved.Destroy();
    skill.Destroy();
  }
}

// After a tenth of its cooldown, or at once if the hero casts that much faster.
TEST_F(SpellsTest, ANewSpellIsSoonSeen) {
  AddClose(3);
  Learn(FIREBALL, 1);
  EXPECT_EQ(CountWaiting(FIREBALL), 0);
  // A tenth of the 2 seconds is 0.2, so a spell learned at 10 is due at 10.2.
  PassAt(10.21f);
  EXPECT_EQ(CountWaiting(FIREBALL), 1);
  // Just more than the tenth that a new spell has to wait, so nothing of the wait is left.
  hero.ReplaceCooldownReduction(0.11f);
  // Learn sets the clock back to 10, so this cast happens without any time going by.
  Learn(FROSTBOLT, 1);
  EXPECT_EQ(CountWaiting(FROSTBOLT), 1);
}

TEST_F(SpellsTest, ABoltFliesFromTheWeaponToItsTarget) {
  GameEntity& skill = Learn(FROSTBOLT, 1);
  AddClose(3, 5);
  PassAt(11);
  skill.ReplaceDamage(99);  // too late for the cast under way
  PassAt(11.1f);
  const std::vector<GameEntity*> bolts = Objects(FROSTBOLT);
  ASSERT_EQ(bolts.size(), 1);
  const GameEntity& bolt = *bolts[0];
  EXPECT_EQ(bolt.position().value, Vec3(0, 1, -2));
  // From the staff at (0, 1) to the enemy at (3, 5) it is (3, 4), which has length 5 and gives
  // (0.6, 0.8). The depth of the staff, -2, must not tilt the flight.
  EXPECT_NEAR(glm::distance(bolt.direction().value, Vec3(0.6f, 0.8f, 0)), 0, 1e-6);
  EXPECT_EQ(bolt.damage().value, 10);
  EXPECT_EQ(bolt.knockback().xValue, 3);
  EXPECT_EQ(bolt.speed().value, 12);
  EXPECT_EQ(bolt.prefab().name, "Frostbolt");
  EXPECT_EQ(bolt.physicsPrefab().value.Path(), "run/physics/shot");
  EXPECT_EQ(bolt.dpsMeterId().value, skill.dpsMeterId().value);
  EXPECT_EQ(bolt.skillCastSound().SkillType, FROSTBOLT);
  EXPECT_FALSE(bolt.hasDuration());
}

// The third frostbolt finds no enemy of its own.
TEST_F(SpellsTest, FrostboltsFlyAtDifferentEnemies) {
  Learn(FROSTBOLT, 3);
  const GameEntity& first = AddClose(3, 1);  // at the height of his hand
  GameEntity& other = Add(Vec3(0));          // belongs to another spell, whose targets don't matter here
  other.isProjectile(true);
  // The link leads to the object itself and not to the frostbolt skill. If targets of other spells
  // counted, the first bolt would have to avoid the enemy at (3, 1).
  other.AddLinkedEntity(other.id().value);
  other.AddTargetEntity(first.id().value);
  AddClose(0, 4);
  PassAt(11);
  // The first bolt takes the nearest enemy, level with the staff. The second takes the free one
  // straight above it. For the third both are taken, so it goes for the nearest again.
  for (const auto& [time, way] : {std::pair(11.1f, Vec3(1, 0, 0)), {11.3f, Vec3(0, 1, 0)}, {11.6f, Vec3(1, 0, 0)}}) {
    PassAt(time);
    // The bolt shown last stands at the end of the group, so this picks the new one at each time.
    const GameEntity& bolt = *Objects(FROSTBOLT).back();
    EXPECT_NEAR(glm::distance(bolt.direction().value, way), 0, 1e-5) << time;
  }
}

TEST_F(SpellsTest, AStrikeHitsAndATornadoEnters) {
  Learn(LIGHTNINGSTRIKE, 3);
  AddClose(2, 1);
  GameEntity& old = AddEnemy({20, 0, 0});  // an enemy that the last cast hit, far away by now
  old.isLightningStrikeImmunity(true);
  old.isTornadoImmunity(true);
  PassAt(11);
  // A new cast lifts the immunity against its own kind, even from enemies far away, and leaves the
  // one against tornadoes until a tornado is cast.
  EXPECT_FALSE(old.isLightningStrikeImmunity());
  EXPECT_TRUE(old.isTornadoImmunity());
  ASSERT_EQ(CountWaiting(LIGHTNINGSTRIKE), 1);  // one strike, since one enemy is near
  PassAt(11.05f);
  const GameEntity& strike = *Objects(LIGHTNINGSTRIKE).at(0);
  EXPECT_EQ(strike.position().value, Vec3(2, 1, 0));
  // A strike has a short life of its own and doesn't use the 4 seconds of the skill's data.
  EXPECT_EQ(strike.duration().value, 0.1f);
  EXPECT_FALSE(strike.hasSpeed());

  hero.ReplacePosition({100, 50, 0});
  Learn(TORNADO, 1);
  PassAt(11);
  EXPECT_FALSE(old.isTornadoImmunity());
  PassAt(11.05f);
  const GameEntity& tornado = *Objects(TORNADO).at(0);
  // Half of the screen's width of 10 is 5, and the tornado starts 10 further out: 85 for a hero at
  // 100.
  EXPECT_EQ(tornado.position().value.x, 100 - 5 - 10);
  EXPECT_NEAR(tornado.position().value.y, 50, 10);
  EXPECT_EQ(tornado.direction().value, Vec3(1, 0, 0));
  EXPECT_EQ(tornado.duration().value, 4);
}

// A strike that finds no target in its lifetime ends before it can hit. A cast waits for a target.
TEST_F(SpellsTest, AStrikeWithoutATargetIsLost) {
  struct Case {
    float waits;
    bool isGone;
  };
  // A strike lives 0.1 seconds. One that gets its target after 0.07 seconds can still hit, one
  // that gets it after 0.32 can't.
  for (const Case& each : {Case{0.05f, false}, Case{0.3f, true}}) {
    SCOPED_TRACE(each.waits);
    GameEntity& skill = Learn(LIGHTNINGSTRIKE, 1);
    AddClose(2);
    PassAt(11);
    ForgetClose();
    PassAt(11 + each.waits);
    EXPECT_EQ(CountWaiting(LIGHTNINGSTRIKE), 1);
    AddClose(2);
    PassAt(11 + each.waits + 0.02f);
    ASSERT_EQ(CountShown(LIGHTNINGSTRIKE), 1);
    // Both strikes are shown at first. The late one goes in this cleanup, so the count must be
    // taken again afterwards.
    StateCleanupSystems(Contexts::sharedInstance()).Cleanup();
    EXPECT_EQ(CountShown(LIGHTNINGSTRIKE), each.isGone ? 0 : 1);
    for (GameEntity* strike : game.GetGroup(GameMatcher::Projectile).Copy()) strike->Destroy();
    skill.Destroy();
  }

  // The four enemies of the loop still exist, and the last of them is even in the list of close
  // enemies. It is the flag that decides whether a cast may start.
  for (GameEntity* enemy : game.GetGroup(GameMatcher::Enemy).Copy()) enemy->isCloseToPlayer(false);
  Learn(LIGHTNINGSTRIKE, 3);
  PassAt(11);
  EXPECT_EQ(CountWaiting(LIGHTNINGSTRIKE), 0);
  AddClose(2);
  PassAt(11.1f);
  // One strike and not three, because one enemy carries the flag again.
  EXPECT_EQ(CountWaiting(LIGHTNINGSTRIKE), 1);
}

// Where the hero looks, or with the perk for it towards who is closest.
TEST_F(SpellsTest, ArcaneBlastsGoOffInARow) {
  hero.ReplacePosition({1, 2, 0});
  AddClose(-3, 2).isClosestEnemy(true);
  for (const bool hasPerk : {false, true}) {
    game.hasAmulet3_2(hasPerk);
    GameEntity& skill = Learn(ARCANEBLAST, 3);
    PassAt(11);
    PassAt(11.5f);
    const std::vector<GameEntity*> blasts = Objects(ARCANEBLAST);
    ASSERT_EQ(blasts.size(), 3);
    for (size_t i = 0; i < 3; i++) {
      const Vec3 way = hasPerk ? Vec3(-1, 0, 0) : Vec3(0, 1, 0);
      // The blasts lie 2.5, 5.1 and 7.7 away from the hero. Without the perk the first is at (1,
      // 4.5). With it the enemy at (-3, 2) is straight to the left, so the first is at (-1.5, 2).
      const Vec3 place = Vec3(1, 2, 0) + way * (2.5f + 2.6f * static_cast<float>(i));
      EXPECT_NEAR(glm::distance(blasts[i]->position().value, place), 0, 1e-5);
      EXPECT_EQ(blasts[i]->rotation().value, way);
      EXPECT_EQ(blasts[i]->duration().value, 0.1f);
      // Blasts of the first round would otherwise be counted in the second.
      blasts[i]->Destroy();
    }
    skill.Destroy();
  }
}

TEST_F(SpellsTest, AFrostNovaGoesWithTheHero) {
  Learn(FROSTNOVA, 1);
  PassAt(11);
  hero.ReplacePosition({4, 5, 0});
  PassAt(11.1f);
  GameEntity& nova = *Objects(FROSTNOVA).at(0);
  // The position component stays where it is although the hero has moved. That the nova follows
  // him shows in its body alone.
  EXPECT_EQ(nova.position().value, Vec3(0));
  // The body has to exist before the next pass, which tells it where to go. The physics step after
  // that moves it.
  GiveBody(nova);
  Pass();
  Step();
  EXPECT_EQ(nova.rigidbody().value->Position(), engine::Vec2(4, 5));
}

TEST_F(SpellsTest, AFireballExplodesUnlessItHasNoForceLeft) {
  Learn(FIREBALL, 3);
  AddClose(3);
  PassAt(11);
  PassAt(11.6f);
  const std::vector<GameEntity*> balls = Objects(FIREBALL);
  ASSERT_EQ(balls.size(), 3);
  balls[0]->ReplacePosition({4, 2, 0});
  // One ball is left as it is, one has no damage and one belongs to a fused spell. The single
  // explosion must come from the first.
  balls[1]->ReplaceDamage(0);
  balls[2]->isFrostfireBolt(true);
  for (GameEntity* ball : balls) ball->gettingDestroyed(true);
  Pass();
  const auto explosions = game.GetGroup(GameMatcher::FireballExplosion);
  ASSERT_EQ(explosions.Count(), 1);
  const GameEntity& explosion = *explosions.At(0);
  EXPECT_EQ(explosion.position().value, Vec3(4, 2, 0));
  EXPECT_EQ(explosion.size().value, 3);
  EXPECT_EQ(explosion.damage().value, 10);
  EXPECT_EQ(explosion.pierceCount().value, 100);
  EXPECT_EQ(explosion.duration().value, 0.1f);
  EXPECT_EQ(explosion.lastActiveTime().value, 11.6f);
  EXPECT_EQ(explosion.dpsMeterId().value, balls[0]->dpsMeterId().value);
  // The explosion is an object of its own kind and not another fireball, so it isn't found among
  // the fireballs.
  EXPECT_FALSE(explosion.hasCritChance() || explosion.hasSpeed() || explosion.isFireball());
}

TEST_F(SpellsTest, PerksRepeatACastAndMakeTheFifthStrikeCritical) {
  game.hasRing4_2(true);
  for (int i = 1; i <= 4; i++) AddClose(static_cast<float>(i));
  GameEntity& strike = Learn(LIGHTNINGSTRIKE, 3);
  PassAt(11);
  PassAt(13);
  std::vector<float> chances;
  for (const GameEntity* each :
       game.GetGroup(GameMatcher::AllOf({GameMatcher::Projectile, GameMatcher::LightningStrike})).Copy()) {
    chances.push_back(each->critChance().value);
  }
  // The count goes on from one cast to the next: three strikes at 11 seconds and three at 13, so
  // the fifth is the second of the later cast.
  EXPECT_EQ(chances, (std::vector<float>{0, 0, 0, 0, 100, 0}));

  game.hasAmulet3_1(true);
  int repeated = 0;
  for (int i = 0; i < 2000; i++) {
    // Makes the spell ready in each round while the clock stays at 13.
    strike.ReplaceLastActiveTime(0);
    Pass();
    // A cast without a repeat leaves the current time here.
    if (strike.lastActiveTime().value == 13) continue;
    repeated++;
    // A repeat is due 0.1 seconds later. With a cooldown of 2 the last cast is therefore dated
    // back to 11.1.
    EXPECT_FLOAT_EQ(strike.lastActiveTime().value + strike.cooldown().value, 13.1f);
  }
  // 40 of 2000 is a chance of 2 percent. The wide margin keeps bad luck from failing the test.
  EXPECT_NEAR(repeated, 40, 25);
  EXPECT_EQ(state.GetGroup(GameStateMatcher::Proc).Count(), repeated);
}

TEST_F(SpellsTest, SomeNeverCastTwice) {
  struct BeamSystem final : CastingSystem {
    explicit BeamSystem(Contexts& contexts) : CastingSystem(contexts, {.skill = ARCANEBEAM, .canRepeat = false}) {}
  };
  Use<BeamSystem>();
  game.hasAmulet3_1(true);
  GameEntity& beam = Learn(ARCANEBEAM, 1);
  PassAt(11);
  // At 2 percent about ten of 500 casts would repeat, so a system that ignored canRepeat would
  // hardly get through.
  for (int i = 0; i < 500; i++) {
    beam.ReplaceLastActiveTime(0);
    Pass();
    EXPECT_EQ(beam.lastActiveTime().value, 11);
  }
}

// Their objects are made like those of basic spells, from the statistics of the spells that they were fused from.
TEST_F(SpellsTest, EvolvedSpellsCastFromTheirSources) {
  GameEntity &ball = AddSkill(FIREBALL), &bolt = AddSkill(FROSTBOLT);
  Pass();
  // Set after the pass, because that is where the skills get the numbers of their level.
  bolt.ReplaceDamage(50);
  bolt.ReplaceSize(2);
  GameEntity& evolved = Fuse(FROSTFIREBOLT, ball, bolt);
  evolved.AddDpsMeterId(77);
  // Source 1 is the bolt with 50 damage and size 2. So the object gets 1.5 * 50 = 75 damage and
  // size 3 * 2 = 6, while Fixed ignores the source's duration.
  const SpellObject object{.kind = FROSTBOLT, .source = 1, .damage = 1.5f, .size = Times(3), .duration = Fixed(1)};
  const Spell spell(evolved);
  GameEntity& created = spell.Create(object, 12);
  // Create makes an object that waits. It has its prefab name after Show.
  spell.Show(created, object);
  EXPECT_TRUE(created.isFrostbolt() && created.isFrostfireBolt() && !created.isFireball());
  EXPECT_EQ(created.damage().value, 75);
  EXPECT_EQ(created.size().value, 6);
  EXPECT_EQ(created.duration().value, 1);
  EXPECT_EQ(created.prefab().name, "FrostfireBolt_Frostbolt_");
  EXPECT_EQ(created.dpsMeterId().value, 77);
}

// The cast of a form also serves evolved spells.
TEST_F(SpellsTest, AnEvolvedSpellCastsByItsForm) {
  struct BurningBlastSystem final : CastingSystem {
    explicit BurningBlastSystem(Contexts& contexts)
        : CastingSystem(contexts, {.skill = BURNINGBLAST,
                                   .object = {.kind = ARCANEBLAST,
                                              .damage = 1.3f,
                                              .duration = Fixed(0.1f),
                                              .appear = Targets::EnterFromLeft},
                                   .period = [](const Spell& spell) { return 1.5f * spell.Source(0).cooldown().value; },
                                   .stagger = 0.1f}) {}
  };
  Use<SetEvolvedSystem, BurningBlastSystem>();
  GameEntity &blast = Learn(ARCANEBLAST, 2), &meteor = AddSkill(METEOR);
  Pass();
  GameEntity& evolved = Fuse(BURNINGBLAST, blast, meteor);
  GameEntity& enemy = AddEnemy({20, 0, 0});
  enemy.isArcaneBlastImmunity(true);
  // The clock still stands at 10. The evolved spell casts in this pass, and its next cast is due
  // at 13.
  Pass();
  EXPECT_FALSE(enemy.isArcaneBlastImmunity());
  EXPECT_EQ(CountWaiting(BURNINGBLAST), 2);
  PassAt(11);
  const std::vector<GameEntity*> blasts = Objects(BURNINGBLAST);
  ASSERT_EQ(blasts.size(), 2);
  // Blasts of the evolved spell are of the basic kind as well, so they turn up under both types. A
  // cast by the basic spell would make this list longer.
  EXPECT_EQ(Objects(ARCANEBLAST), blasts);  // the basic spell has cast nothing
  EXPECT_NEAR(blasts[1]->damage().value, 13, 1e-5);
  EXPECT_EQ(blasts[1]->prefab().name, "BurningBlast_ArcaneBlast_");
  EXPECT_EQ(blasts[1]->dpsMeterId().value, evolved.dpsMeterId().value);
  PassAt(12.9f);
  EXPECT_EQ(CountWaiting(BURNINGBLAST), 0);
  PassAt(13);  // one and a half cooldowns later
  EXPECT_EQ(CountWaiting(BURNINGBLAST), 2);

  // The object left behind is like those of the second source, and appears at once.
  GameEntity& left = Spell(evolved).Put({.source = 1, .hasBody = false}, {3, 4, 0});
  // No kind is given, so the object takes that of its source, the meteor, besides the mark of the
  // evolved spell.
  EXPECT_TRUE(left.isMeteor() && left.isBurningBlast());
  EXPECT_EQ(left.position().value, Vec3(3, 4, 0));
  EXPECT_EQ(left.prefab().name, "BurningBlast_Meteor_");
  EXPECT_FALSE(left.hasPhysicsPrefab());
}

// Both when the slower of its spells could, and the second kind also later.
TEST_F(SpellsTest, OneCastMaySendOutTwoKinds) {
  static const SpellObject kBreath{
      .kind = FIREBREATH, .source = 1, .duration = Times(1), .appear = Targets::EnterFromLeft};
  struct FireBeamSystem final : CastingSystem {
    explicit FireBeamSystem(Contexts& contexts)
        : CastingSystem(contexts, {.skill = FIREBEAM,
                                   .object = {.kind = ARCANEBEAM, .duration = Times(1)},
                                   .period =
                                       [](const Spell& spell) {
                                         // With cooldowns of 3 and 14 seconds the pair is due at
                                         // 14. The beam alone would have been ready long before.
                                         return std::max(spell.Source(0).cooldown().value,
                                                         spell.Source(1).cooldown().value);
                                       },
                                   .onCast =
                                       [](const Spell& spell, const Objects& beams) {
                                         Targets::PutAtHero(spell, beams);
                                         // Put shows a breath at once, in the pass of the cast.
                                         // Send adds one that appears a second later.
                                         spell.Put(kBreath, {1, 0, 0});
                                         spell.Send(kBreath, 1, 1);
                                       }}) {}
  };
  Use<SetEvolvedSystem, FireBeamSystem>();
  GameEntity &beam = Learn(ARCANEBEAM, 1), &breath = Learn(FIREBREATH, 1);
  // Learn has already run the pass that gives a skill its numbers, so these cooldowns last.
  beam.ReplaceCooldown(3);
  breath.ReplaceCooldown(14);
  Fuse(FIREBEAM, beam, breath);
  PassAt(13);
  EXPECT_EQ(Objects(FIREBEAM).size() + Objects(FIREBEAM, false).size(), 0);
  PassAt(14);
  EXPECT_EQ(CountShown(FIREBREATH), 1);
  EXPECT_EQ(CountWaiting(ARCANEBEAM), 1);
  PassAt(15.1f);
  EXPECT_EQ(CountShown(FIREBREATH), 2);
  EXPECT_EQ(CountShown(ARCANEBEAM), 1);
  // The second breath enters from the left: half of the screen's width, 5, and 10 more from a hero
  // at the origin.
  EXPECT_EQ(Objects(FIREBREATH)[1]->position().value.x, -15);
}

TEST_F(SpellsTest, ASpellWithoutSourcesMustSayLikeWhoseItsObjectsAre) {
  // The constructor throws, so such a system fails when it is made and not in the middle of a run.
  EXPECT_THROW(CastingSystem(Contexts::sharedInstance(), {.skill = SHIELDBLAST}), engine::Error);
}

// Orbs circle the hero until a new level brings others.
TEST_F(SpellsTest, LastingObjectsAreThereForGood) {
  struct OrbsSystem final : CastingSystem {
    explicit OrbsSystem(Contexts& contexts)
        : CastingSystem(contexts, {.skill = FROSTORBS,
                                   .object = {.move = Ways::CircleHero},
                                   .casts = CastingSystem::Casts::OnceALevel,
                                   .onCast = Targets::PutAround}) {}
  };
  Use<OrbsSystem>();
  hero.AddExtraRadius(1);
  hero.ReplacePosition({2, 0, 0});
  GameEntity& skill = Learn(FROSTORBS, 4);
  const std::vector<GameEntity*> orbs = Objects(FROSTORBS);
  ASSERT_EQ(orbs.size(), 4);
  // The orbs are spread evenly at a distance of 3.5 from the hero at (2, 0): the first above him,
  // the second a quarter turn on at 2 - 3.5 = -1.5.
  EXPECT_NEAR(glm::distance(orbs[0]->position().value, Vec3(2, 3.5f, 0)), 0, 1e-5);
  EXPECT_NEAR(glm::distance(orbs[1]->position().value, Vec3(-1.5f, 0, 0)), 0, 1e-5);
  GiveBody(*orbs[0]);
  Step();
  orbs[0]->ReplaceSpeed(5 / engine::Time::Delta());  // a quarter turn in this frame
  PassAt(30);
  Step();
  EXPECT_NEAR(glm::distance(orbs[0]->rigidbody().value->Position(), engine::Vec2(-1.5f, 0)), 0, 1e-4);
  // The same four pointers after 20 seconds: no orb ran out of time, and no further cast has added
  // any.
  EXPECT_EQ(Objects(FROSTORBS), orbs);
  skill.ReplaceLevel(1);
  Pass();
  // The old orbs are marked as destroyed and left out here, so these four are new.
  EXPECT_EQ(Objects(FROSTORBS).size(), 4);
  EXPECT_TRUE(orbs[0]->gettingDestroyed());
}

// Some casts wait until the objects of the last one are gone, others only fill up a number.
TEST_F(SpellsTest, CastsMayDependOnWhatIsThere) {
  struct BreathSystem final : CastingSystem {
    explicit BreathSystem(Contexts& contexts)
        : CastingSystem(contexts, {.skill = FIREBREATH, .casts = Casts::OnceGone, .onCast = Targets::PutAtHero}) {}
  };
  struct ChakramSystem final : CastingSystem {
    explicit ChakramSystem(Contexts& contexts)
        : CastingSystem(contexts, {.skill = CHAKRAM, .casts = Casts::OneByOne, .onCast = Targets::PutAtHero}) {}
  };
  Use<BreathSystem, ChakramSystem>();
  Learn(FIREBREATH, 2);
  Learn(CHAKRAM, 2);
  // Breaths come two at once and then no more. Chakrams come one in each cast until there are two.
  const std::pair<size_t, size_t> counts[] = {{2, 1}, {2, 2}, {2, 2}};
  float time = 11;
  for (const auto& [breaths, chakrams] : counts) {
    PassAt(time);
    PassAt(time + 0.1f);
    EXPECT_EQ(CountShown(FIREBREATH), breaths);
    EXPECT_EQ(CountShown(CHAKRAM), chakrams);
    // Longer than the cooldown of 2 seconds, so a missing cast is due to the objects and not to
    // the time.
    time += 3;
  }
  for (const SkillType type : {FIREBREATH, CHAKRAM}) Objects(type)[0]->gettingDestroyed(true);
  PassAt(time);
  // One breath is still there, which is enough to hold back the whole cast. The chakrams fill
  // their gap at once.
  EXPECT_EQ(CountWaiting(FIREBREATH), 0);
  EXPECT_EQ(CountWaiting(CHAKRAM), 1);
  Objects(FIREBREATH)[0]->gettingDestroyed(true);
  Pass();
  EXPECT_EQ(CountWaiting(FIREBREATH), 2);
}

TEST_F(SpellsTest, IciclesFallOnDifferentEnemies) {
  Use<IcicleRainActivationSystem>();
  Learn(ICICLERAIN, 5);
  PassAt(11);
  EXPECT_EQ(CountWaiting(ICICLERAIN), 0);
  AddClose(12);  // out of reach, but in sight
  AddClose(13);
  PassAt(12);
  PassAt(12.1f);
  const std::vector<GameEntity*> icicles = Objects(ICICLERAIN);
  ASSERT_EQ(icicles.size(), 2);
  // 12 + 13. Two icicles on the same enemy would give 24 or 26.
  EXPECT_EQ(icicles[0]->position().value.x + icicles[1]->position().value.x, 25);
}

// The spells that are fused of them send half as many.
TEST_F(SpellsTest, NoMoreFallThanThereAreEnemiesInSight) {
  const GameEntity& icicles = Learn(ICICLERAIN, 5);
  ASSERT_EQ(icicles.projectileCount().value, 5);
  for (int count = 0; count < 7; count++) {
    EXPECT_EQ(Targets::OneForEach(icicles), std::min(count, 5));
    // Half of the five projectiles, rounded down, is 2. The enemies themselves aren't halved: one
    // enemy still gets one.
    EXPECT_EQ(Targets::HalfAsMany(icicles), std::min(count, 2));
    AddClose(5);
  }
}

TEST_F(SpellsTest, TornadoesEnterAnywhereAtTheSideOfTheScreen) {
  float lowest = 0, highest = 0;
  for (int i = 0; i < 30; i++) {
    GameEntity& tornado = *game.CreateEntity();
    ASSERT_TRUE(Targets::EnterFromLeft(tornado));
    lowest = std::min(lowest, tornado.position().value.y);
    highest = std::max(highest, tornado.position().value.y);
  }
  // If the places are spread evenly, 30 tries leave about one chance in 800 that none lies within
  // 4 of this edge.
  EXPECT_NEAR(lowest, -10, 4);  // the screen is 20 high
  EXPECT_NEAR(highest, 10, 4);
}

TEST_F(SpellsTest, OnlySomeHuntWhoIsInTheAir) {
  GameEntity& boss = AddClose(3);
  boss.isUntargetable(true);
  // The boss is the only enemy, so without permission to choose the untargetable there is nobody
  // left.
  EXPECT_EQ(Targets::ChoosePrey(AttackStrategy::DISC, false), nullptr);
  EXPECT_EQ(Targets::ChoosePrey(AttackStrategy::DISC, true), &boss);
}

TEST_F(SpellsTest, DesignersWeighBothPartsOfAFusedSpell) {
  const GameEntity &first = Learn(FROSTBOLT, 1), &second = Learn(FIREBALL, 1);
  GameEntity& evolved = Fuse(FROSTFIREBOLT, first, second);
  const Spell spell(evolved);
  const double before = spell.DamageOf({});
  const auto data = std::make_shared<EvolveSkillData>();
  data->strength = 2;
  data->secondStrength = 3;
  // The spell looks its weights up at each call, so the object made before this change sees the
  // new ones.
  Contexts::sharedInstance().config.gameConfig().value->evolveSkillDatas[evolved.name().value] = data;
  EXPECT_NEAR(spell.DamageOf({}) / before, 2, 1e-6);
  // The second source gets both factors, 2 * 3. Both skills have the same damage, so one value
  // from before serves for the two.
  EXPECT_NEAR(spell.DamageOf({.source = 1}) / before, 6, 1e-6);
}

TEST_F(SpellsTest, MeteorsComeDownAllAroundHim) {
  Use<MeteorActivationSystem>();
  Learn(METEOR, 4);
  PassAt(11);
  PassAt(12);
  const std::vector<GameEntity*> meteors = Objects(METEOR);
  ASSERT_EQ(meteors.size(), 4);
  for (size_t i = 0; i < 4; i++) {
    const Vec3 place = meteors[i]->position().value, next = meteors[(i + 1) % 4]->position().value;
    EXPECT_GE(glm::length(place), 1);
    EXPECT_LE(glm::length(place), 3);
    // A meteor's place turned by a quarter must lie less than 90 degrees from the next one. The
    // last is compared with the first, so the circle has no gap.
    EXPECT_GT(glm::dot(engine::RotateAround(place, Vec3(0), 90), next), 0);  // each object flies into the next quarter
  }
}

TEST_F(SpellsTest, AConeFliesAsFarAsItsSizeSays) {
  Use<ConeOfColdActivationSystem>();
  Learn(CONEOFCOLD, 1).ReplaceSize(2);
  PassAt(11);
  PassAt(11.1f);
  const std::vector<GameEntity*> shards = Objects(CONEOFCOLD);
  ASSERT_EQ(shards.size(), 15);
  EXPECT_NEAR(shards[0]->direction().value.x, std::sin(glm::radians(35.0f)), 1e-4);
  for (const GameEntity* shard : shards) {
    // The skill's size of 2 goes into the flight of the shards and doesn't make them larger.
    EXPECT_EQ(shard->size().value, 1);
    EXPECT_EQ(shard->duration().value, 0.5f);
  }
}

TEST_F(SpellsTest, AShieldComesBackSomeTimeAfterItBroke) {
  Use<FrostShieldActivationSystem, FrostShieldBreakSystem>();
  GameEntity& skill = Learn(FROSTSHIELD, 1);
  PassAt(11);
  EXPECT_EQ(hero.shield().value, skill.damage().value);
  PassAt(20);
  PassAt(20.1f);
  EXPECT_EQ(CountShown(FROSTSHIELD), 1);
  hero.RemoveShield();
  PassAt(20.2f);
  EXPECT_EQ(CountShown(FROSTSHIELD), 0);
  // The cooldown of 2 seconds starts when the break is noticed at 20.2, so the shield is due
  // between this pass and the next.
  PassAt(22.1f);
  EXPECT_FALSE(hero.hasShield());
  PassAt(22.3f);
  EXPECT_TRUE(hero.hasShield());
}

TEST_F(SpellsTest, ABarrageFallsOnTheFiveNearest) {
  std::vector<GameEntity*> enemies;
  for (int i = 0; i < 9; i++) enemies.push_back(&AddClose(5 + 0.3f * static_cast<float>(i)));
  float farthest = 0;
  for (int i = 0; i < 100; i++) {
    // Each draw starts with all nine enemies in order of distance, whatever the last one did to
    // the list.
    ForgetClose();
    for (GameEntity* each : enemies) game.closeEnemies().list.Add(each);
    GameEntity& bolt = *game.CreateEntity();
    EXPECT_TRUE(Targets::Strike(AttackStrategy::UNIQUEBOLT)(bolt));
    farthest = std::max(farthest, bolt.position().value.x);
  }
  // The fifth enemy stands at 5 + 4 * 0.3. In 100 draws it is practically certain to be hit at
  // least once.
  EXPECT_FLOAT_EQ(farthest, 6.2f);
}

TEST_F(SpellsTest, ARingSwellsAndShrinks) {
  GameEntity& ring = Add(Vec3(0));
  ring.AddDuration(4);
  ring.AddLastActiveTime(10);
  ring.AddVisual(engine::SceneObject::Make("look"));
  ring.AddPhysicsGO(engine::SceneObject::Make("body"));
  // The ring lives from 10 to 14. It grows to its full size of 3 by the middle at 12 and shrinks
  // again. After its end the size stays at 0 and doesn't become negative.
  for (const auto& [time, size] : {std::pair(11.0f, 1.5f), {12.0f, 3.0f}, {13.0f, 1.5f}, {14.1f, 0.0f}}) {
    SetTime(time);
    Ways::Swell(ring, 3);
    EXPECT_FLOAT_EQ(ring.visual().gameObject->LocalScale().x, size);
    EXPECT_FLOAT_EQ(ring.physicsGO().gameObject->LocalScale().x, size);
  }
}

TEST_F(SpellsTest, AWeaponLooksBetterAtItsLastLevel) {
  struct StaffSystem final : CastingSystem {
    explicit StaffSystem(Contexts& contexts)
        : CastingSystem(contexts, {.skill = STAFF, .object = {.appear = Targets::ShootAt(AttackStrategy::CLOSEST)}}) {}
  };
  Use<StaffSystem>();
  AddClose(3);
  GameEntity& staff = Learn(STAFF, 1);
  PassAt(11);
  PassAt(11.1f);
  EXPECT_EQ(Objects(STAFF).at(0)->prefab().name, "Staff");
  // Levels count from 0, so with a maxLevel of 6 this is the last one.
  staff.ReplaceLevel(5);
  PassAt(15);
  PassAt(16);
  PassAt(16.1f);
  // The first shot was made before the new level and still comes first in the group.
  EXPECT_EQ(Objects(STAFF).at(1)->prefab().name, "EvolvedStaff");
}

}  // namespace
