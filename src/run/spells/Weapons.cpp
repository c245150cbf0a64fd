#include "run/spells/Weapons.h"

#include <algorithm>

#include "base/sounds/SfxManager.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "run/combat/Hits.h"
#include "run/spells/Targets.h"
#include "run/spells/Ways.h"

using engine::Vec3;
using E = GameEntity;
using Form = CastingSystem::Form;
using enum SkillType;
using enum CastingSystem::Casts;
using enum CastingSystem::Heard;

namespace {

GameContext& Game() { return Contexts::sharedInstance().game; }

// ---- Sword

constexpr int kBladesOfGreatSwing = 8;

// The blades of a great swing hit each enemy only once between them, and no other blades do until the next swing.
const Again kBlade{ONCE_A_CAST(SwordImmunity), {.isMarked = false}, Again::kFreely};
const Again kGreatSwing{ONCE_A_CAST(SwordImmunity), {}, Again::kFreely};

bool HitGreatOnesHarder(Impact& impact) {
  const E& enemy = impact.target;
  const bool isGreat = enemy.isBoss() || enemy.isElite() || enemy.isGuardian();
  if (isGreat && !impact.isLasting && Game().hasWeapon3_1()) impact.force *= 4;
  return true;
}

int NextSwing(const E& sword) { return (sword.hasCount() ? sword.count().value : 0) + 1; }
bool IsThird(int swing) { return swing % 3 == 0; }
bool IsGreat(int swing) { return IsThird(swing) && Game().hasWeapon3_2(); }

int CountBlades(const E& sword) {
  return IsGreat(NextSwing(sword)) ? kBladesOfGreatSwing : static_cast<int>(sword.projectileCount().value);
}

// Sends blades to all sides, clockwise from where the hero faces.
void SwingAround(const Spell& sword, const SpellObjects& blades) {
  constexpr float kNext = 0.01875f, kStronger = 1.6f, kFaster = 2;  // seconds between blades; factors: damage and speed
  float due = blades.front()->lastActiveTime().value, turn = 0;
  for (E* blade : blades) {
    blade->isExploding(true);
    blade->ReplaceAgain(&kGreatSwing);
    blade->ReplaceLastActiveTime(due);
    blade->ReplaceSpeed(blade->speed().value * kFaster);
    blade->ReplaceDamage(blade->damage().value * static_cast<double>(kStronger) * sword.Count());
    blade->AddDirection(engine::RotateAround(Targets::HeroWay(), Vec3(0), turn));
    due += kNext;
    turn -= 360.0f / kBladesOfGreatSwing;
  }
}

void SwingSword(const Spell& sword, const SpellObjects& blades) {
  const int swing = NextSwing(sword.Caster());
  sword.Caster().ReplaceCount(swing);
  CastingSystem::Swing(IsThird(swing) ? "specialAttack1" : "attack");
  SfxManager::PlayOnWeapon(WeaponType::SWORD, IsGreat(swing) ? OnWhen::SPECIAL1 : OnWhen::DEFAULT);
  if (IsGreat(swing)) SwingAround(sword, blades);
}

bool BeginAhead(E& blade) {
  constexpr float kDistance = 2, kScatter = 0.5f;
  Vec3 way = Targets::HeroWay();
  if (blade.hasDirection()) {
    way = blade.direction().value;
  } else {
    way.x += engine::Random::Range(-kScatter, kScatter);
    way.y += engine::Random::Range(-kScatter, kScatter);
    way = engine::Normalized(way);
  }
  blade.ReplaceDirection(way);
  blade.AddRotation(way);
  blade.AddPosition(Targets::HeroPlace() + way * (Game().playerEntity()->extraRadius().value + kDistance));
  return true;
}

// ---- Chakram

const Again kChakram{ONCE_IN(0.5f, chakramImmunity, ChakramImmunity), Again::kFreely, {0.5}};

bool HitElitesCritically(Impact& impact) {
  const E& enemy = impact.target;
  impact.isCritical = impact.isLasting && (enemy.isElite() || (enemy.isBoss() && Game().hasWeapon4_2()));
  return true;
}

// The farther the chakram flies the higher it rises, and the larger it looks from above.
void Grow(E& chakram) {
  constexpr float kDistance = 18, kMost = 2;
  const float distance = glm::distance(chakram.position().value, Targets::HeroPlace());
  chakram.visual().gameObject->SetLocalScale(Vec3(chakram.size().value * std::min(1 + distance / kDistance, kMost)));
}

// With the perk for it blades whirl around the hero's hand when he catches the chakram.
void BurstInHand(E& chakram) {
  static const SpellObject kBurst{.damage = 0.25f,
                                  .size = Times(1.5f),
                                  .speed = kNone,
                                  .pierceCount = Fixed(100),
                                  .duration = Fixed(0.1f),
                                  .look = "Chakram_Explosion",
                                  .bodyNumber = 2,
                                  .leaves = {.seconds = 1.5f}};
  Spell::Of(chakram).Put(kBurst, Targets::HeroPlace()).isChakramExplosion(true);
  SfxManager::PlayOnWeapon(WeaponType::CHAKRAM, OnWhen::SPECIAL1);
}

void Fly(E& chakram) {
  constexpr float kOut = 1.2f;  // seconds until it turns back
  Ways::OutAndBack(chakram, kOut);
  Grow(chakram);
  if (chakram.gettingDestroyed() && Game().hasWeapon4_1()) BurstInHand(chakram);
}

// ---- Staff

bool SlowWithStaff(Impact& impact) {
  if (!impact.isLasting && Game().hasWeapon1_1()) Hits::Slow(impact.target);
  return true;
}

// With the perk for it every third bolt that hits explodes.
bool WillExplode(E& bolt) {
  if (!Game().hasWeapon1_2() || bolt.hasCount()) return false;
  const auto staff = GetEntityWithId(Game(), bolt.linkedEntity().id);
  const int count = (staff->hasCount() ? staff->count().value : 0) + 1;
  staff->ReplaceCount(count);
  bolt.ReplaceCount(count);
  if (count % 3 != 0) return false;
  bolt.isExploding(true);
  return true;
}

// A bolt that kills keeps half of the damage that wasn't needed, and flies on.
bool FlyOnAfterKill(Impact& impact) {
  E &bolt = impact.attack, &enemy = impact.target;
  if (WillExplode(bolt)) return false;
  bolt.ReplaceCritChance(0);
  const double pending = enemy.hasDamaged() ? enemy.damaged().value : 0;
  const double left = (impact.damage - std::max(0.0, enemy.health().value - pending)) * 0.5;
  if (left > 0) bolt.ReplaceDamage(left);
  return left > 0;
}

bool HitByExplosion(Impact& impact) {
  E& seen = impact.target.hasVisual() ? impact.target : impact.attack;
  if (seen.hasVisual()) SfxManager::PlayOnWeapon(WeaponType::STAFF, OnWhen::HIT2, seen.visual().gameObject);
  return SlowWithStaff(impact);
}

void Explode(E& bolt) {
  static const SpellObject kExplosion{.damage = 0.3f,
                                      .speed = kNone,
                                      .pierceCount = Fixed(100),
                                      .duration = Fixed(0.1f),
                                      .look = "StaffExplosion",
                                      .body = &IngameAssetRefs::staffExplosionPhysicsObjectRef,
                                      .strikes = HitByExplosion,
                                      .sparks = "HitFrost",
                                      .leaves = {.seconds = 1.5f}};
  if (bolt.isExploding()) Spell::Of(bolt).Put(kExplosion, bolt.position().value).isStaffExplosion(true);
}

}  // namespace

// The hero swings his sword even if no enemy is near. With the perk for it each third swing is a ring of blades.
Form Forms::Sword() {
  return {.skill = SWORD,
          .object = {.duration = Times(1),
                     .again = &kBlade,
                     .strikes = HitGreatOnesHarder,
                     .fliesOn = Hits::KeepForce,
                     .sparks = "HitFire",
                     .leaves = {.how = Exit::StopParticles, .seconds = 1, .isThrownAway = true, .isUnscaled = true},
                     .appear = BeginAhead},
          .stagger = 0.15f,
          .count = CountBlades,
          .onCast = SwingSword,
          .heard = Never};
}

// The chakram flies out, returns and is caught. No more of them are in the air than the weapon has.
Form Forms::Chakram() {
  return {.skill = CHAKRAM,
          .object = {.again = &kChakram,
                     .strikes = HitElitesCritically,
                     .sparks = "HitLightning",
                     .appear = Targets::ShootAt(AttackStrategy::CHAKRAM),
                     .move = Fly},
          .casts = OneByOne,
          .when = Targets::IsAnyNear,
          .onCast =
              [](const Spell&, const SpellObjects&) {
                CastingSystem::Swing();
                SfxManager::PlayOnWeapon(WeaponType::CHAKRAM, OnWhen::DEFAULT);
              },
          .heard = Never};
}

// A bolt that kills flies on with what is left of its force. With the perk for it, every third bolt that hits explodes.
Form Forms::Staff() {
  return {.skill = STAFF,
          .object = {.strikes = SlowWithStaff,
                     .fliesOn = FlyOnAfterKill,
                     .sparks = "HitFrost",
                     .appear = Targets::ShootAt(AttackStrategy::FROSTBOLT),
                     .onSeen = [](E&) { SfxManager::PlayOnWeapon(WeaponType::STAFF, OnWhen::DEFAULT); },
                     .onEnd = Explode},
          .when = Targets::IsAnyNear,
          .stagger = 0.25f,
          .onCast = [](const Spell&, const SpellObjects&) { CastingSystem::Swing(); },
          .heard = Never};
}
