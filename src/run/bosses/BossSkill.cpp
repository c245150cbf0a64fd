#include "run/bosses/BossSkill.h"

#include <algorithm>

#include "engine/core/Guard.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "engine/world/Animator.h"
#include "run/enemies/EnemyData.h"
#include "run/enemies/Placement.h"
#include "run/enemies/Shots.h"
#include "run/world/PoolManager.h"

using engine::SceneObject;
using engine::Vec2;
using engine::Vec3;

namespace {

constexpr float kRing = 14;  // shots, of one who is calm

}  // namespace

void BossSkills::SetPace(GameEntity& boss, float pace) {
  boss.ReplaceSpeed(boss.enemyData().value->baseMovementSpeed * pace * boss.enrageMultiplier().value);
}

void BossSkills::End(GameEntity& skill, GameEntity& boss) {
  SetPace(boss, Placement::kSpeed);
  skill.RemoveStartTime();
  boss.isReady(true);
}

void BossSkills::WindUp(GameEntity& boss) {
  if (boss.hasAnimator()) boss.animator().value->Play("Attack");
}

void BossSkills::Recoil(GameEntity& boss) {
  if (boss.hasAnimator()) boss.animator().value->SetTrigger("Shoot");
}

void BossSkills::ShowTarget(GameEntity& skill, const engine::AssetRef& look, Vec3 place, float size) {
  const auto bind = [skill = ecs::EntityRef<GameEntity>(&skill), size](SceneObject* target) {
    if (!skill || skill->gettingDestroyed()) return (*PoolManager::instance)->DestroyObject(target, false);
    target->SetLocalScale(Vec3(size));
    skill->ReplaceSkillTargetObject(target);
    FillTarget(*skill, 0);
    target->SetActive(true);
  };
  (*PoolManager::instance)->InstantiateAsync(look, place, nullptr, {1, 0, 0, 0}, false, bind);
}

void BossSkills::FillTarget(const GameEntity& skill, float part) {
  if (!skill.hasSkillTargetObject()) return;
  skill.skillTargetObject().value->Child(0)->SetLocalScale(Vec3(std::clamp(part, 0.0f, 1.0f)));
}

void BossSkills::HideTarget(GameEntity& skill) {
  if (!skill.hasSkillTargetObject()) return;
  (*PoolManager::instance)->DestroyObject(skill.skillTargetObject().value, false);
  skill.RemoveSkillTargetObject();
}

void BossSkills::ThrowRing(const GameEntity& boss, float pace, double damage) {
  const float anger = boss.enrageMultiplier().value;
  EnemyShot shot{.damage = boss.damage().value * damage, .size = 1.5f, .speed = Vec2(6, 6.5f) * pace * anger};
  shot.mark = [](GameEntity& each) { each.isBossSkill(true); };
  Shots::ShootRing(shot, boss.rigidbody().value->Object().Position(), kRing * anger);
}

BossSkillStart::BossSkillStart(Contexts& contexts, ecs::Component<GameEntity> skill)
    : ReactiveSystem(contexts.game.CreateCollector(GameMatcher::AllOf({skill, GameMatcher::Active}))),
      game(contexts.game) {}

void BossSkillStart::React(const std::vector<GameEntity*>& skills) {
  for (GameEntity* skill : skills) {
    skill->isActive(false);
    const auto boss = GetEntityWithId(game, skill->linkedEntity().id);
    if (boss && !boss->gettingDestroyed()) engine::Guarded(*this, "Start", [&] { Start(*skill, *boss); });
  }
}

BossSkillUpdate::BossSkillUpdate(Contexts& contexts, const ecs::MatcherOf<GameEntity>& running)
    : game(contexts.game), running(contexts.game.GetGroup(running)) {}

void BossSkillUpdate::Execute() {
  for (GameEntity* skill : running.All()) {
    const auto boss = GetEntityWithId(game, skill->linkedEntity().id);
    if (boss && !boss->gettingDestroyed()) {
      Update(*skill, *boss);
    } else {
      BossIsGone(*skill);
    }
  }
}
