#include "run/spells/CastingSystem.h"

#include <cmath>

#include "base/sounds/SfxManager.h"
#include "engine/core/Error.h"
#include "engine/world/Animator.h"
#include "run/combat/ProjectileHits.h"
#include "run/spells/CastClock.h"

using M = GameMatcher;

namespace {

M::Of CastersOf(SkillType skill) {
  M::Of flag = *EntityUtils::SkillTypeToGameMatcher(skill);
  if (EntityUtils::IsEvolved(skill)) return flag.AllOf({M::Evolved, M::EvolveSkill}).NoneOf({M::Dead});
  return flag.AllOf({M::Cooldown}).AnyOf({M::Skill, M::InitialSkill}).NoneOf({M::Evolved, M::Dead});
}

// Objects of an evolved spell are of a basic kind, too, but it moves them itself.
M::Of BasicObjectsOf(SkillType kind) {
  M::Of objects = EntityUtils::SkillTypeToGameMatcher(kind)->AllOf({M::Projectile});
  for (int i = 0; i < static_cast<int>(SkillType::count); i++) {
    const auto type = static_cast<SkillType>(i);
    if (EntityUtils::IsEvolved(type)) objects.NoneOf({*EntityUtils::SkillTypeToGameMatcher(type)});
  }
  return objects;
}

M::Of ObjectsOf(const CastingSystem::Form& form) {
  if (!EntityUtils::IsEvolved(form.skill)) return BasicObjectsOf(form.object.kind);
  const M::Of kind = *EntityUtils::SkillTypeToGameMatcher(form.object.kind);
  return EntityUtils::SkillTypeToGameMatcher(form.skill)->AllOf({M::Projectile, kind});
}

M::Of SeenOf(const CastingSystem::Form& form) {
  M::Of seen = ObjectsOf(form).AllOf({M::View}).NoneOf({M::Destroyed});
  return form.object.hasBody ? seen.AllOf({M::Rigidbody}) : seen;
}

CastingSystem::Form Completed(CastingSystem::Form form) {
  if (form.object.kind != SkillType::count) return form;
  if (EntityUtils::IsEvolved(form.skill)) {
    throw engine::Error(engine::EnumName(form.skill) + ": its object names no kind, like FIREBALL");
  }
  form.object.kind = form.skill;
  return form;
}

int LevelOf(const GameEntity& caster) { return caster.hasLevel() ? caster.level().value + 1 : 1; }
bool IsWeapon(SkillType skill) { return skill >= SkillType::ELECTROBRIDGE; }

}  // namespace

CastingSystem::CastingSystem(Contexts& contexts, Form incomplete)
    : contexts(contexts),
      form(Completed(std::move(incomplete))),
      casters(contexts.game.GetGroup(CastersOf(form.skill))),
      sent(contexts.game.GetGroup(ObjectsOf(form).NoneOf({M::Destroyed}))),
      waiting(contexts.game.GetGroup(ObjectsOf(form).AllOf({M::LastActiveTime}).NoneOf({M::Prefab}))),
      moving(contexts.game.GetGroup(SeenOf(form))),
      before(contexts.game.GetGroup(BasicObjectsOf(form.object.kind))) {}

void CastingSystem::Execute() {
  for (GameEntity* caster : casters.All()) {
    const Spell spell(*caster);
    if (IsDue(spell) && (!form.when || form.when())) Cast(spell);
  }
  for (GameEntity* object : waiting.All()) {
    if (object->lastActiveTime().value < contexts.gameState.time().value) Appear(*object);
  }
  if (form.hums) Hum(moving.Count() > 0);
  if (!form.move) return;
  for (GameEntity* object : moving.All()) form.move(*object);
}

void CastingSystem::Hum(bool isHeard) {
  if (isHeard != isHumming) SfxManager::ToggleSkillLoop(form.object.kind, isHeard);
  isHumming = isHeard;
}

bool CastingSystem::IsDue(const Spell& spell) const {
  if (form.casts == Casts::OnceALevel) return lastLevel != LevelOf(spell.Caster());
  if (form.casts == Casts::OnceGone && sent.Count() > 0) return false;
  if (form.casts == Casts::OneByOne && sent.Count() >= CountOf(spell.Source(form.object.source))) return false;
  return CastClock::IsDue(spell.Caster(), PeriodOf(spell));
}

int CastingSystem::CountOf(const GameEntity& source) const {
  return form.count ? form.count(source) : static_cast<int>(std::ceil(source.projectileCount().value));
}

float CastingSystem::PeriodOf(const Spell& spell) const {
  return form.period ? form.period(spell) : spell.Source(form.object.source).cooldown().value;
}

void CastingSystem::Cast(const Spell& spell) {
  for (const int i : {0, 1}) ForgetHits(spell.Source(i));
  if (form.casts == Casts::OnceALevel) {
    lastLevel = LevelOf(spell.Caster());
    for (GameEntity* object : before.All()) object->gettingDestroyed(true);
  } else if (form.canRepeat) {
    CastClock::RestartOrRepeat(spell.Caster(), PeriodOf(spell));
  } else {
    CastClock::Restart(spell.Caster());
  }
  const int count = form.casts == Casts::OneByOne ? 1 : CountOf(spell.Source(form.object.source));
  const float now = contexts.gameState.time().value;
  objects.clear();
  for (int i = 0; i < count; i++) {
    objects.push_back(&spell.Create(form.object, now + form.stagger * static_cast<float>(i)));
  }
  if (form.onCast) form.onCast(spell, objects);
  if (IsWeapon(form.skill)) Swing();
  if (form.casts != Casts::OnceALevel) return;
  for (GameEntity* object : objects) Appear(*object);
}

void CastingSystem::Swing() {
  const auto hero = Contexts::sharedInstance().game.playerEntity();
  if (hero->hasAnimator()) hero->animator().value->SetTrigger("attack");
}

void CastingSystem::Appear(GameEntity& object) const {
  if (form.appear && !form.appear(object)) {
    if (!form.waits) object.gettingDestroyed(true);
    return;
  }
  Spell(*GetEntityWithId(contexts.game, object.linkedEntity().id)).Show(object, form.object);
  if (form.hums) return;
  if (form.sound) return form.sound(object);
  if (IsWeapon(form.skill)) {
    return SfxManager::PlayOnWeapon(EntityUtils::GetWeaponTypeFromEntity(object), OnWhen::DEFAULT);
  }
  object.AddSkillCastSound(form.object.kind);
}
