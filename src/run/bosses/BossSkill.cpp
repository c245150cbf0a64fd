/*
 * The common frame for boss skills. `BossSkillStart` turns the `Active` flag into one call of
 * `Start`, and `BossSkillUpdate` calls `Update` each frame while the skill has a `StartTime` and
 * its boss lives. The helpers in `BossSkills` read the values of the boss's kind, set its pace,
 * and make shots and hazards that carry the boss's id. That id ties a skill to what it has put
 * down.
 */
#include "run/bosses/BossSkill.h"

#include "base/sounds/SfxManager.h"
#include "engine/core/Guard.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "engine/world/Animator.h"
#include "engine/world/Camera.h"
#include "player/config/GameSettings.h"
#include "run/enemies/Hazards.h"
#include "run/enemies/Placement.h"
#include "run/enemies/Shots.h"
#include "run/state/EnemyData.h"
#include "run/world/Effects.h"

const BossValues& BossSkills::ValuesOf(const EnemyValues& kind) {
  // Stands in for kinds without attacks, so callers always get a valid reference. It is static
  // because the reference outlives the call.
  static const BossValues kNone;
  return kind.attacks ? *kind.attacks : kNone;
}
const BossValues& BossSkills::ValuesOf(const GameEntity& boss) { return ValuesOf(*boss.enemyData().value); }

void BossSkills::SetPace(GameEntity& boss, float pace) {
  // Starts from the base speed of the kind, not the current speed, so repeated calls don't add up.
  // A base of 2, a pace of 0.5 and an enrage multiplier of 1.5 give 1.5.
  boss.ReplaceSpeed(boss.enemyData().value->baseMovementSpeed * pace * boss.enrageMultiplier().value);
}

void BossSkills::End(GameEntity& skill, GameEntity& boss) {
  SetPace(boss, Placement::kSpeed);
  // Without a `StartTime` the skill drops out of the `running` group, so `Update` is no longer
  // called for it.
  skill.RemoveStartTime();
  boss.isReady(true);
}

void BossSkills::Warn(const SkillValues& skill) { SfxManager::Play2D(skill.sound); }

void BossSkills::WindUp(GameEntity& boss, const SkillValues& skill) {
  Warn(skill);
  if (boss.hasAnimator()) boss.animator().value->Play("Attack");
}

void BossSkills::Recoil(GameEntity& boss) {
  if (boss.hasAnimator()) boss.animator().value->SetTrigger("Shoot");
}

void BossSkills::ShowImpact(engine::Vec3 place) {
  Effects::ShowNamed("BossLanding", place);
  if (engine::Camera::Main()) engine::Camera::Main()->Shake(0.3f, 0.8f);
}

void BossSkills::ThrowRing(const GameEntity& boss, const RingValues& ring, void (*mark)(GameEntity& shot)) {
  const float anger = boss.enrageMultiplier().value;
  const EnemyShot shot{.damage = boss.damage().value * ring.damage,
                       .size = ring.size,
                       .speed = ring.speed * anger,
                       .seconds = ring.lifetime,
                       .bounces = ring.bounces,
                       .mark = mark};
  // With a radius in `around` the ring is laid about the hero, otherwise the shots leave from the
  // boss's body.
  const engine::Vec3 centre = ring.around > 0 ? Contexts::sharedInstance().game.playerEntity()->position().value
                                              : boss.rigidbody().value->Object().Position();
  // Rage raises the number of shots as well as their speed: 12 shots at a multiplier of 1.5 become
  // 18.
  Shots::ShootRing(shot, centre, static_cast<float>(ring.shots) * anger, ring.opening, ring.around);
}

GameEntity& BossSkills::Put(const GameEntity& skill, const GameEntity& boss, engine::AssetRef IngameAssetRefs::* body,
                            engine::Vec3 place, double damage) {
  GameEntity& e = Hazards::Put(skill.name().value, body, place, boss.damage().value * damage);
  e.isBossSkill(true);
  // Links to the boss, not to the skill: `ThingsOf` compares this id with the skill's own link.
  e.AddLinkedEntity(boss.id().value);
  return e;
}

BossSkillStart::BossSkillStart(Contexts& contexts, ecs::Component<GameEntity> skill)
    : ReactiveSystem(contexts.game.CreateCollector(GameMatcher::AllOf({skill, GameMatcher::Active}))),
      game(contexts.game) {}

void BossSkillStart::React(const std::vector<GameEntity*>& skills) {
  for (GameEntity* skill : skills) {
    // Cleared before `Start`, and even if the boss is gone, so that setting the flag again later
    // counts as a new start.
    skill->isActive(false);
    const auto boss = GetEntityWithId(game, skill->linkedEntity().id);
    if (boss && !boss->gettingDestroyed()) engine::Guarded(*this, "Start", [&] { Start(*skill, *boss); });
  }
}

// Projectiles of a skill may carry its flag and have steps themselves: `running` leaves them out.
BossSkillUpdate::BossSkillUpdate(Contexts& contexts, ecs::Component<GameEntity> skill)
    : game(contexts.game),
      running(game.GetGroup(
          GameMatcher::AllOf({skill, GameMatcher::Count, GameMatcher::StartTime}).NoneOf({GameMatcher::Projectile}))),
      things(game.GetGroup(GameMatcher::AllOf({skill, GameMatcher::Projectile, GameMatcher::LinkedEntity})
                               .NoneOf({GameMatcher::Destroyed}))) {}

// Two bosses with the same skill share the `things` group, so only entities linked to this skill's
// boss are picked. Shots without the skill's flag aren't found here.
engine::FreeListVector<GameEntity*> BossSkillUpdate::ThingsOf(const GameEntity& skill) const {
  engine::FreeListVector<GameEntity*> own;
  for (GameEntity* each : things.All()) {
    if (each->linkedEntity().id == skill.linkedEntity().id) own.push_back(each);
  }
  return own;
}

void BossSkillUpdate::Clear(const GameEntity& skill) {
  for (GameEntity* each : ThingsOf(skill)) each->gettingDestroyed(true);
}

void BossSkillUpdate::Execute() {
  for (GameEntity* skill : running.All()) {
    const auto boss = GetEntityWithId(game, skill->linkedEntity().id);
    // A boss that is about to be destroyed counts as gone already, so no skill takes another step
    // for it.
    if (boss && !boss->gettingDestroyed()) {
      Update(*skill, *boss);
    } else {
      BossIsGone(*skill);
    }
  }
}
