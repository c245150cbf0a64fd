#include "run/spells/CastingSystem.h"

#include <cmath>

#include "run/spells/CastClock.h"

using M = GameMatcher;

namespace {

M::Of CastersOf(SkillType skill) {
  M::Of flag = *EntityUtils::SkillTypeToGameMatcher(skill);
  if (EntityUtils::IsEvolved(skill)) return flag.AllOf({M::Evolved, M::EvolveSkill}).NoneOf({M::Dead});
  return flag.AllOf({M::Cooldown}).AnyOf({M::Skill, M::InitialSkill}).NoneOf({M::Evolved, M::Dead});
}

M::Of ObjectsOf(const CastingSystem::Form& form) {
  M::Of objects = *EntityUtils::SkillTypeToGameMatcher(form.skill);
  objects.AllOf({M::Projectile, M::LastActiveTime, *EntityUtils::SkillTypeToGameMatcher(form.object.kind)});
  for (const M::Of& other : form.notOf) objects.NoneOf({other});
  return objects;
}

CastingSystem::Form Completed(CastingSystem::Form form) {
  if (form.object.kind == SkillType::count) form.object.kind = form.skill;
  return form;
}

}  // namespace

CastingSystem::CastingSystem(Contexts& contexts, Form incomplete)
    : contexts(contexts),
      form(Completed(std::move(incomplete))),
      casters(contexts.game.GetGroup(CastersOf(form.skill))),
      waiting(contexts.game.GetGroup(ObjectsOf(form).NoneOf({M::Prefab}))) {
  if (form.clears) immune = contexts.game.GetGroup(form.clears->holders);
  if (form.move) moving = contexts.game.GetGroup(ObjectsOf(form).AllOf({M::Rigidbody}));
}

void CastingSystem::Execute() {
  for (GameEntity* caster : casters.All()) {
    const Spell spell(*caster);
    const bool isDue = CastClock::IsDue(*caster, spell.Source(form.object.source).cooldown().value);
    if (isDue && (!form.when || form.when())) Cast(spell);
  }
  for (GameEntity* object : waiting.All()) {
    if (object->lastActiveTime().value < contexts.gameState.time().value) Appear(*object);
  }
  if (!moving) return;
  for (GameEntity* object : moving->All()) form.move(*object);
}

void CastingSystem::Cast(const Spell& spell) {
  if (immune) {
    for (GameEntity* enemy : immune->All()) (enemy->*form.clears->flag)(false);
  }
  const GameEntity& source = spell.Source(form.object.source);
  CastClock::Restart(spell.Caster(), source.cooldown().value);
  const int count = form.count ? form.count(source) : static_cast<int>(std::ceil(source.projectileCount().value));
  const float now = contexts.gameState.time().value;
  objects.clear();
  for (int i = 0; i < count; i++) {
    objects.push_back(&spell.Create(form.object, now + form.stagger * static_cast<float>(i)));
  }
  if (form.onCast) form.onCast(spell, objects);
}

void CastingSystem::Appear(GameEntity& object) const {
  if (form.appear && !form.appear(object)) {
    if (!form.waits) object.gettingDestroyed(true);
    return;
  }
  Spell(*GetEntityWithId(contexts.game, object.linkedEntity().id)).Show(object, form.object);
  if (form.sound) return form.sound(object);
  object.AddSkillCastSound(form.object.kind);
}
