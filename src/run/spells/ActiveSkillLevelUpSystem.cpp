#include "run/spells/ActiveSkillLevelUpSystem.h"

#include "engine/core/Guard.h"
#include "engine/core/SceneObject.h"
#include "player/skills/SkillData.h"
#include "run/spells/AllSkills.h"
#include "run/spells/DamageMeters.h"
#include "run/spells/SkillStatistics.h"
#include "run/spells/Spell.h"

using M = GameMatcher;

namespace {

constexpr float kHeadStart = 0.9f;      // part of the cooldown that is over at once: a new level soon shows
constexpr float kShieldOfRider = 0.5f;  // added to the shield's size if the hero rides: his mount must fit in

void SetTemplates(GameEntity& skill, const ActiveSkillData& data) {
  if (data.projectilePhysicsPrefabRef.IsValid()) skill.ReplaceProjectilePhysicsPrefab(data.projectilePhysicsPrefabRef);
  if (data.projectile2PhysicsPrefabRef.IsValid()) {
    skill.ReplaceProjectile2PhysicsPrefab(data.projectile2PhysicsPrefabRef);
  }
  if (data.projectile3PhysicsPrefabRef.IsValid()) {
    skill.ReplaceProjectile3PhysicsPrefab(data.projectile3PhysicsPrefabRef);
  }
}

}  // namespace

ActiveSkillLevelUpSystem::ActiveSkillLevelUpSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Active, M::Level}).AnyOf({M::Skill, M::InitialSkill}))),
      contexts(contexts) {}

void ActiveSkillLevelUpSystem::React(const std::vector<GameEntity*>& skills) {
  for (GameEntity* skill : skills) {  // a faulty skill doesn't keep the others from their level
    engine::Guarded(*this, "LevelUp", [&] { LevelUp(*skill); });
  }
}

void ActiveSkillLevelUpSystem::LevelUp(GameEntity& skill) {
  const ActiveSkillData& data = SkillStatistics::DataOf(skill);
  const int level = skill.level().value;
  skill.ReplaceInitialRadius(data.radius);
  skill.ReplaceDamage(SkillStatistics::Damage(skill));
  skill.ReplaceCooldown(SkillStatistics::Cooldown(skill));
  SetTemplates(skill, data);
  Spell::Describe(skill, AllSkills::ObjectOf(data.skillType));
  const bool isAroundMount = skill.isFrostShield() && contexts.game.playerEntity()->hasMountAnimator();
  skill.ReplaceSize(data.size[level] + (isAroundMount ? kShieldOfRider : 0));
  skill.ReplaceDuration(data.duration[level]);
  skill.ReplaceSpeed(data.speed[level]);
  skill.ReplaceProjectileCount(static_cast<float>(data.projectileCount[level]));
  skill.ReplacePierceCount(static_cast<float>(data.pierceCount[level]));
  skill.ReplaceCritChance(SkillStatistics::CritChance(skill));
  if (level >= data.maxLevel - 1) skill.isMaxed(true);
  if (!skill.hasKnockback()) skill.AddKnockback(data.knockback, 0);
  skill.ReplaceLastActiveTime(contexts.gameState.time().value - kHeadStart * data.cooldown[level]);
  if (skill.isLightningAura() || skill.isSpellbook()) Appear(skill);
  DamageMeters::Close(contexts, skill);
  DamageMeters::Open(contexts, skill, level);
}

// These two skills send out nothing: they have a look and a body themselves, and hit enemies with it.
void ActiveSkillLevelUpSystem::Appear(GameEntity& skill) const {
  if (!skill.hasPosition()) skill.AddPosition(contexts.game.playerEntity()->position().value);
  if (!skill.hasPrefab()) skill.AddPrefab(skill.name().value);
  if (!skill.hasPhysicsPrefab()) skill.AddPhysicsPrefab(skill.projectilePhysicsPrefab().value);
  if (skill.isMaxed() && skill.hasVisual()) skill.visual().gameObject->Child(0)->SetActive(true);
}
