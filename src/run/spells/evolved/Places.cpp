#include "run/spells/evolved/Places.h"

#include <algorithm>

#include "engine/core/SceneObject.h"
#include "player/skills/SkillData.h"
#include "run/spells/DamageMeters.h"
#include "run/spells/SkillStatistics.h"
#include "run/spells/Targets.h"
#include "run/spells/Ways.h"

using engine::Vec2;
using engine::Vec3;
using E = GameEntity;
using M = GameMatcher;
using Form = CastingSystem::Form;
using enum SkillType;
using enum CastingSystem::Heard;

namespace {

constexpr float kFirst = -35, kNext = 4.6666665f;  // degrees of the first flame or shard, and from each to the next

// Seconds from cast to cast: `factor` times the cooldown of the first spell.
auto Cooldowns(float factor) {
  return [factor](const Spell& spell) { return factor * spell.Source(0).cooldown().value; };
}

// Each strike chooses again among the nearest enemies, as many as there are strikes.
bool StrikeNear(E& strike) {
  if (!Targets::IsAnyNear()) return false;
  const auto near = Contexts::sharedInstance().game.closeEnemies().list.Copy();  // a copy: the chosen enemy is removed
  const E* enemy = EnemyTargeter::SelectTarget(AttackStrategy::DECREASINGRANDOM, near, strike.count().value);
  if (enemy) strike.AddPosition(enemy->position().value);
  return enemy != nullptr;
}

}  // namespace

// ---- Ahead of the hero

// A row of blasts, and a rock that falls into each.
Form Forms::BurningBlast() {
  static const SpellObject kRock{.source = 1,
                                 .damage = 1.3f,
                                 .size = Times(1.1f),
                                 .duration = Fixed(1),
                                 .body = &IngameAssetRefs::burningBlastMeteorPhysicsObjectRef};
  return {.skill = BURNINGBLAST,
          .object = {.damage = 1.3f,
                     .speed = kNone,
                     .duration = Fixed(0.1f),
                     .onSeen =
                         [](E& blast) {  // a part of the blast's look marks the place
                           const engine::SceneObject& mark = *blast.visual().gameObject->Child(0);
                           Spell::Of(blast).Put(kRock, mark.Position());
                         }},
          .stagger = 0.1f,
          .onCast = Targets::PutAhead,
          .hums = METEOR};
}

// A row of blasts ahead of the hero, and a fan of ice behind him.
Form Forms::ColdBlast() {
  static const SpellObject kShard{.source = 1, .damage = 3.3f, .size = Fixed(1)};
  return {.skill = COLDBLAST,
          .object = {.damage = 2.6f, .speed = kNone, .duration = Fixed(0.1f)},
          .stagger = 0.1f,
          .onCast = [](const Spell& spell, const SpellObjects& blasts) {
            constexpr float kSeconds = 0.25f;  // seconds of flight for each unit of size
            Targets::PutAhead(spell, blasts);
            const Vec3 back = -blasts.front()->rotation().value;
            const SpellObjects shards = spell.Send(kShard, 15);
            Targets::Spread(shards, Targets::HeroPlace(), engine::RotateAround(back, Vec3(0), kFirst), kNext);
            for (E* shard : shards) shard->AddDuration(kSeconds * spell.Source(1).size().value);
            shards.front()->AddSkillCastSound(CONEOFCOLD);
          }};
}

// A fan of flames. Every third flame leaves burning ground behind.
Form Forms::ConeOfFire() {
  static const SpellObject kPatch{.source = 1,
                                  .damage = 0.2f,
                                  .size = Fixed(2),
                                  .speed = kNone,
                                  .pierceCount = kNone,
                                  .duration = Times(1),
                                  .bodyNumber = 2};
  return {.skill = CONEOFFIRE,
          .object = {.damage = 1.5f,
                     .size = Fixed(1),
                     .speed = Times(0.5f),
                     .move =
                         [](E& flame) {
                           if (flame.count().value % 3 == 0) Ways::Trail(flame, 3.5f, kPatch);
                         }},
          .when = Targets::IsAnyNear,
          .period = Cooldowns(2.5f),
          .onCast = [](const Spell& spell, const SpellObjects& flames) {
            constexpr float kSeconds = 0.4f;  // seconds of flight for each unit of size
            Targets::Fan(kFirst, kNext)(spell, flames);
            int count = 0;
            for (E* flame : flames) {
              flame->AddDuration(kSeconds * spell.Source(0).size().value);
              flame->AddCount(count++);
            }
            Ways::LieAlong(spell.Put(kPatch, Targets::HeroPlace()), Targets::HeroWay());
          }};
}

// ---- Around the hero

// A ring of fire around the hero, which flings out fireballs when it is largest.
Form Forms::CircleOfFireballs() {
  static const SpellObject kSun{.source = 1,
                                .speed = Times(1.5f),
                                .bodyNumber = 2,
                                .appear = [](E&) { return Targets::IsAnyNear(); },
                                .waits = true};
  return {.skill = CIRCLEOFFIREBALLS,
          .object = {.damage = 1.2f,
                     .duration = Times(1),
                     .move =
                         [](E& ring) {
                           const Spell spell = Spell::Of(ring);
                           const float size = spell.Source(0).size().value;
                           Ways::StayWithHero(ring);
                           Ways::Swell(ring, size);
                           if (ring.hasCount() || Ways::AgeOf(ring) <= ring.duration().value / 2) return;
                           ring.AddCount(static_cast<int>(2 * spell.Source(1).projectileCount().value));
                           const SpellObjects suns = spell.Send(kSun, ring.count().value);
                           Targets::Ring(suns, Targets::HeroPlace(), 1.25f * size);
                           for (E* sun : suns) Targets::ShootAt(AttackStrategy::CLOSEST)(*sun);  // or straight outwards
                           if (!suns.empty()) suns.front()->AddSkillCastSound(FIREBALL);
                         }},
          .when = Targets::IsAnyNear,
          .onCast = Targets::PutAtHero};
}

// ---- On enemies

// Each strike of lightning leaves a ring of fire, which opens and closes.
Form Forms::LightningCircle() {
  static const SpellObject kRing{.source = 1, .damage = 0.38f, .duration = Times(1), .move = [](E& ring) {
                                   Ways::Swell(ring, Spell::Of(ring).Source(1).size().value);
                                 }};
  return {.skill = LIGHTNINGCIRCLE,
          .object = {.speed = kNone,
                     .duration = Fixed(0.1f),
                     .appear = StrikeNear,
                     .waits = true,
                     .onEnd =
                         [](E& strike) {
                           Spell::Of(strike).Put(kRing, strike.position().value).AddSkillCastSound(FIRECIRCLE);
                         }},
          .when = Targets::IsAnyNear,
          .period = Cooldowns(1.5f),
          .stagger = 0.5f,
          .count = Targets::OneForEach,
          .onCast =
              [](const Spell& spell, const SpellObjects& strikes) {
                for (E* strike : strikes) strike->AddCount(static_cast<int>(strikes.size()));
                Ways::MakeFifthCritical(spell.Source(0), strikes);
              },
          .heard = Each};
}

// Rocks fall, and from each a star of missiles flies.
Form Forms::Meteorage() {
  static const SpellObject kMissile{.source = 1, .damage = 1.5f, .bodyNumber = 2, .appear = [](E& missile) {
                                      Targets::ShootAt(AttackStrategy::CLOSEST)(missile);
                                      return true;  // without a target it flies straight on
                                    }};
  return {.skill = METEORAGE,
          .object = {.damage = 1.3f,
                     .speed = kNone,
                     .duration = Times(1),
                     .onSeen =
                         [](E& rock) {
                           const Spell spell = Spell::Of(rock);
                           const SpellObjects star = spell.Send(kMissile, 8, 0.3f);
                           Targets::Ring(star, rock.position().value, 1.25f * spell.Source(0).size().value);
                           star.front()->AddSkillCastSound(ARCANEBARRAGE);
                         }},
          .when = Targets::IsAnyNear,
          .stagger = 0.3f,
          .onCast = Targets::Scatter,
          .heard = Humming};
}

// Each icicle is a lighthouse, whose beam goes round once. No beam begins while the hero lies fallen.
Form Forms::FrostBeam() {
  static const SpellObject kBeam{.source = 1,
                                 .damage = 1.4f,
                                 .size = Fixed(1),
                                 .speed = kNone,
                                 .duration = Times(1),
                                 .body = &IngameAssetRefs::frostBeamBeamPhysicsObjectRef,
                                 .move = [](E& beam) { Ways::Turn(beam, 360 / beam.duration().value); }};
  return {.skill = FROSTBEAM,
          .object = {.damage = 1.4f,
                     .duration = Fixed(0.1f),
                     .leaves = {.seconds = 2.6f},  // as long as the beam turns around the icicle
                     .appear = Targets::StrikeInSight,
                     .waits = true,
                     .onSeen =
                         [](E& icicle) {
                           const Spell spell = Spell::Of(icicle);
                           if (!spell.Caster().isDead()) spell.Put(kBeam, icicle.position().value);
                         }},
          .when = Targets::IsAnyInSight,
          .period = Cooldowns(1.5f),
          .repeatsByCooldown = true,
          .stagger = 0.05f,
          .count = Targets::HalfAsMany,
          .heard = Never,
          .hums = ARCANEBEAM};
}

// ---- Lightsicle

namespace {

void Resize(E& aura, float size) {
  const Vec3 scale(size);
  aura.ReplaceSize(size);
  if (aura.hasPhysicsGO()) aura.physicsGO().gameObject->SetLocalScale(scale);
  if (aura.hasVisual()) aura.visual().gameObject->SetLocalScale(scale);
}

float FullSize(const E& aura) { return SkillStatistics::DataOf(aura).size[aura.level().value]; }

// Each globe on its way makes the hero's own aura a little smaller.
void Share(E& aura) {
  constexpr float kPart = 0.05f, kLeast = 0.7f;
  const auto globes = Contexts::sharedInstance().game.GetGroup(
      M::AllOf({M::Projectile, M::LightningAura, M::Lightsicle}).NoneOf({M::Destroyed}));
  Resize(aura, FullSize(aura) * std::max(kLeast, 1 - kPart * static_cast<float>(globes.Count())));
}

void RunOutAndBack(E& globe) {
  constexpr float kThere = 1.5f;
  if (!globe.hasTargetPosition()) return Ways::ReturnToHero(globe);
  const Vec2 way(globe.targetPosition().value - globe.position().value);
  globe.ReplaceDirection(Vec3(engine::Normalized(way), 0));
  if (glm::length(way) <= kThere) globe.RemoveTargetPosition();
}

// The globe belongs to the aura, whose damage Lightsicle has reduced.
void SendGlobe(E& icicle) {
  E& aura = Spell::Of(icicle).Source(0);
  const SpellObject kGlobe{.kind = LIGHTNINGAURA,
                           .size = Fixed(0.5f * FullSize(aura)),
                           .speed = Fixed(15),
                           .pierceCount = kNone,
                           .look = "Lightsicle_LightningAura_",
                           .move = RunOutAndBack,
                           .onEnd = [](E& globe) { Share(Spell::Of(globe).Caster()); }};
  E& globe = Spell(aura).Put(kGlobe, Targets::HeroPlace());
  globe.isLightsicle(true);
  globe.AddTargetPosition(icicle.position().value);
  Share(aura);
}

}  // namespace

// Globes of sparks run from the hero to each icicle and back.
Form Forms::Lightsicle() {
  return {.skill = LIGHTSICLE,
          .object = {.source = 1,
                     .damage = 0.65f,
                     .duration = Fixed(0.1f),
                     .appear = Targets::StrikeInSight,
                     .waits = true,
                     .onSeen = SendGlobe},
          .when = Targets::IsAnyInSight,
          .stagger = 0.05f,
          .count = Targets::HalfAsMany,
          .heard = Never};
}

LightsicleReactiveSystem::LightsicleReactiveSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Lightsicle, M::Evolved}))), contexts(contexts) {}

void LightsicleReactiveSystem::React(const std::vector<E*>& evolved) {
  static const SpellObject kLeft{.damage = 0.37f};
  const Spell spell(*evolved.front());
  E& aura = spell.Source(0);
  aura.ReplaceDamageMultiplier(spell.DamageOf(kLeft) / aura.damage().value);
  aura.ReplaceDamage(SkillStatistics::Damage(aura));
  DamageMeters::Close(contexts, aura);
  aura.ReplaceDpsMeterId(spell.Caster().dpsMeterId().value);
}
