#include "run/spells/evolved/Bolts.h"

#include <cmath>

#include "engine/core/Random.h"
#include "run/spells/Targets.h"
#include "run/spells/Ways.h"

using engine::Random;
using engine::Vec3;
using E = GameEntity;
using Form = CastingSystem::Form;
using enum SkillType;
using enum CastingSystem::Heard;

namespace {

float Now() { return Contexts::sharedInstance().gameState.time().value; }

// ---- Frostfire Bolt

// A comet loses a fifth of its force at each enemy. A weak one ends: it would fill a crowd with zeros.
void Melt(E& comet, E&) {
  constexpr double kKept = 0.8, kLeast = 0.2;  // of its force at a hit; least part of a Frostbolt's damage
  const double damage = comet.damage().value * kKept;
  comet.ReplaceDamage(damage);
  if (damage < kLeast * Spell::Of(comet).Source(1).damage().value) comet.gettingDestroyed(true);
}

// ---- Thunderbolt

constexpr LeavesComponent kFlash{.seconds = 0.25f};  // a Thunderbolt strikes at once, and must be visible for a moment

// A web of lightning from the enemy that was struck, which the web may strike again.
const SpellObject kWeb{.source = 1, .damage = 0.8f, .hasBody = false, .leaves = kFlash, .move = [](E& web) {
                         Ways::Chain(web, Spell::Of(web).Count(1));
                       }};

// The bolt begins at the hero's weapon, but its place is its middle. Its body is as long as its look, and points along.
bool Reach(E& bolt) {
  constexpr float kHalf = 2.5f;  // half its length, for each unit of size
  if (!Targets::ShootAt(AttackStrategy::SECONDCLOSESTBOLT)(bolt)) return false;
  const Vec3 way = bolt.direction().value;
  bolt.ReplacePosition(bolt.position().value + way * kHalf * bolt.size().value);
  bolt.AddRotation(way);
  return true;
}

void SpinWeb(E& bolt, E& enemy) {
  E& web = Spell::Of(bolt).Put(kWeb, enemy.position().value);
  web.AddTargetEntity(enemy.id().value);
  web.AddSkillCastSound(CHAINLIGHTNING);
}

// ---- Firelight Ball

// The sparks have the damage of fireballs, but hit like lightning bolts: each fireball would explode in turn.
const SpellObject kSpark{.kind = LIGHTNINGBOLT, .damage = 0.5f};

void BurstIntoRing(E& ball) {
  constexpr float kDistance = 1.25f;  // units from the ball's middle, for each unit of its size
  const Spell spell = Spell::Of(ball);
  const auto count = static_cast<int>(spell.Source(0).projectileCount().value);
  Targets::Ring(spell.Send(kSpark, count), ball.position().value, kDistance * ball.size().value,
                Random::Range(-45, 45));
}

// ---- Freezing Barrage

const SpellObject kFlower{.source = 1, .damage = 1.05f, .speed = kNone, .duration = Fixed(0.1f)};

constexpr int kMissilesToFlower = 3;

// How many missiles the spell has sent out in this run, including the new one.
int CountOnCaster(E& caster) {
  caster.ReplaceCount(caster.hasCount() ? caster.count().value + 1 : 1);
  return caster.count().value;
}

// Missiles that find no target count, too.
void Number(const Spell& spell, const SpellObjects& missiles) {
  for (E* missile : missiles) missile->AddCount(CountOnCaster(spell.Caster()));
}

void BloomIfThird(E& missile) {
  if (missile.count().value % kMissilesToFlower != 0) return;
  Spell::Of(missile).Put(kFlower, missile.position().value).AddSkillCastSound(FROSTNOVA);
}

// ---- Lightning Barrage

const SpellObject kFlyingAura{
    .source = 1, .damage = 1.2f, .speed = kNone, .pierceCount = kNone, .move = [](E& aura) { Ways::Ride(aura); }};

// The aura appears together with its missile: many missiles don't fly far.
bool ShootWithAura(E& missile) {
  if (!Targets::ShootAt(AttackStrategy::SECONDCLOSESTBOLT)(missile)) return false;
  Ways::Carry(missile, kFlyingAura).isPermanent(true);
  return true;
}

// ---- Frost Barrage

constexpr float kPatience = 5;  // seconds until the object ends, whether it has shown or not

void Limit(const Spell&, const SpellObjects& objects) {
  for (E* object : objects) object->AddDuration(kPatience);
}

const SpellObject kSideShot{.source = 1, .damage = 1.6f};

float SecondsToBroadside() { return 1.2f + 0.25f * Random::Range(-1.0f, 1.0f); }

// In the middle of a boss both shots hit it: fired from outside they would miss.
void HitGreatOne(E& iceberg, E& enemy) {
  constexpr float kSecondsToHisMidst = 0.3f;
  if (enemy.isBoss()) iceberg.ReplaceLastFiredTime(Now() + kSecondsToHisMidst);
}

// While the hero lies fallen an iceberg only sails on.
void FireToBothSides(E& iceberg) {
  if (iceberg.lastFiredTime().value >= Now()) return;
  iceberg.ReplaceLastFiredTime(Now() + SecondsToBroadside());
  if (Spell::Of(iceberg).Caster().isDead()) return;
  const Vec3 way = iceberg.direction().value;
  for (const float side : {1.0f, -1.0f}) {
    Spell::Of(iceberg).Put(kSideShot, iceberg.position().value).AddDirection({-side * way.y, side * way.x, 0});
  }
}

// ---- Dragon Bolt

constexpr float kFromHero = 1.5f;

// Dragons fly to all sides; every second cast sends them between the directions of the last one.
void FlyApart(const Spell& spell, const SpellObjects& dragons) {
  Limit(spell, dragons);
  const float step = 360 / spell.Source(1).projectileCount().value;  // may be two and a half dragons
  float turn = CountOnCaster(spell.Caster()) % 2 == 1 ? 0 : step / 2;
  for (E* dragon : dragons) {
    dragon->AddDirection(engine::RotateAround({0, 1, 0}, Vec3(0), turn));
    turn += step;
  }
}

bool LeaveHero(E& dragon) {
  if (!Targets::IsAnyNear()) return false;
  dragon.AddPosition(Targets::HeroPlace() + kFromHero * dragon.direction().value);
  return true;
}

// All breaths sweep from side to side and back together, in 1.6 seconds.
void Sweep(E& breath) {
  constexpr float kSwing = 40, kSpeed = 2.5f;  // degrees to each side; 4 / kSpeed seconds there and back
  const E* dragon = Ways::Ride(breath);
  if (!dragon) return;
  const float part = 1 - std::abs(std::fmod(kSpeed * Now(), 4.0f) - 2);
  Ways::Point(breath, engine::RotateAround(dragon->direction().value, Vec3(0), kSwing * part), 0);
}

const SpellObject kBreath{.damage = 2, .speed = kNone, .bodyNumber = 2, .move = Sweep};

}  // namespace

// Comets of ice and fire, five in a row. They fly on through enemies, but each hit melts them a little: with their full
// force they would be far too strong in a crowd.
Form Forms::FrostfireBolt() {
  return {.skill = FROSTFIREBOLT,
          .object = {.kind = FROSTBOLT,
                     .damage = 1.05f,
                     .size = Fixed(1),
                     .pierceCount = Fixed(1),
                     .look = "FrostfireBolt_",
                     .appear = Targets::ShootAt(AttackStrategy::FROSTBOLT),
                     .onHit = Melt},
          .when = Targets::IsAnyNear,
          .period = Exactly(1.0f),
          .repeatsByCooldown = true,
          .stagger = 0.15f,
          .count = Exactly(5)};
}

// A bolt as long as a third of the screen is wide, with a web of lightning where it strikes.
Form Forms::Thunderbolt() {
  return {.skill = THUNDERBOLT,
          .object = {.damage = 4.5f,
                     .pierceCount = Fixed(0),
                     .bodyNumber = 2,
                     .leaves = kFlash,
                     .appear = Reach,
                     .onHit = SpinWeb},
          .when = Targets::IsAnyNear,
          .period = Exactly(1.0f),
          .repeatsByCooldown = true,
          .count = Exactly(1)};
}

// Fireworks: each ball ends in a ring of new ones.
Form Forms::FirelightBall() {
  return {
      .skill = FIRELIGHTBALL,
      .object = {.appear = Targets::ShootAt(AttackStrategy::SECONDCLOSESTBOLT), .waits = true, .onEnd = BurstIntoRing},
      .when = Targets::IsAnyNear,
      .stagger = 0.25f};
}

// Two missiles a cast. Each third missile ends in a flower of ice.
Form Forms::FreezingBarrage() {
  return {.skill = FREEZINGBARRAGE,
          .object = {.damage = 1.75f,
                     .pierceCount = Fixed(0),
                     .bodyNumber = 2,
                     .appear = Targets::ShootAt(AttackStrategy::SECONDCLOSESTBOLT),
                     .onEnd = BloomIfThird},
          .when = Targets::IsAnyNear,
          .stagger = 0.15f,
          .count = Exactly(2),
          .onCast = Number};
}

// Ball lightning: each missile carries an aura like the hero's.
Form Forms::LightningBarrage() {
  return {.skill = LIGHTNINGBARRAGE,
          .object = {.damage = 1.2f, .pierceCount = Fixed(0), .bodyNumber = 2, .appear = ShootWithAura},
          .when = Targets::IsAnyNear,
          .stagger = 0.15f,
          .heard = Each};
}

// Icebergs sail through the crowd and fire to both sides.
Form Forms::FrostBarrage() {
  return {.skill = FROSTBARRAGE,
          .object = {.damage = 3.9f,
                     .speed = Times(0.5f),
                     .bodyNumber = 2,
                     .appear = Targets::ShootAt(AttackStrategy::FROSTBOLT),
                     .waits = true,
                     .onSeen = [](E& iceberg) { iceberg.AddLastFiredTime(Now() + SecondsToBroadside()); },
                     .move = FireToBothSides,
                     .onHit = HitGreatOne},
          .when = Targets::IsAnyNear,
          .period = [](const Spell& spell) { return 3 * spell.Source(0).cooldown().value; },
          .stagger = 0.25f,
          .onCast = Limit};
}

// A star of small dragons that breathe fire as they fly.
Form Forms::DragonBolt() {
  return {.skill = DRAGONBOLT,
          .object = {.source = 1,
                     .damage = 1.6f,
                     .speed = Times(1 / 3.0f),
                     .bodyNumber = 3,
                     .appear = LeaveHero,
                     .waits = true,
                     .onSeen = [](E& dragon) { Ways::Carry(dragon, kBreath); }},
          .onCast = FlyApart,
          .hums = FIREBREATH};
}
