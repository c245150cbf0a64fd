#include "run/spells/SkillUpdates.h"

#include "engine/core/SceneObject.h"
#include "run/spells/SkillStatistics.h"

using M = GameMatcher;

namespace {

// Objects that stay with the hero for the rest of the run: orbs, discs and channels, and the whirlwinds, rocks and
// globes that evolved spells put on them. Objects that fly or fall by themselves soon end.
struct Lasting {
  M::Each kind, spell;
};
constexpr Lasting kLasting[] = {
    {M::FrostOrbs, M::FrostOrbs}, {M::ArcaneDisc, M::ArcaneDisc}, {M::ChannelLightning, M::ChannelLightning},
    {M::Tornado, M::Discnado},    {M::Meteor, M::Meteorite},      {M::LightningAura, M::MassChannel}};

template <class Update>
void ForEachLasting(GameContext& game, const GameEntity& skill, Update update) {
  for (const auto& [kind, spell] : kLasting) {
    if (!skill.HasComponent(kind.index)) continue;
    for (GameEntity* object : game.GetGroup(M::AllOf({kind, spell, M::Projectile})).All()) update(*object);
  }
}

}  // namespace

SkillUpdateSystem::SkillUpdateSystem(Contexts& contexts, M::Each his, M::Each theirs)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Player, his}))),
      game(contexts.game),
      skills(game.GetGroup(M::AllOf({M::Active, theirs}).AnyOf({M::Skill, M::InitialSkill}))),
      his(his) {}

void UpdateSkillCooldownsSystem::React(const std::vector<GameEntity*>& heroes) {
  for (GameEntity* skill : skills.All()) skill->ReplaceCooldown(SkillStatistics::Cooldown(*skill));
  const auto ulti = game.ultiEntity();
  if (ulti) ulti->ReplaceCooldown(ulti->baseCooldown().value * (1 - heroes[0]->cooldownReduction().value));
}

void UpdateSkillDamagesSystem::React(const std::vector<GameEntity*>&) {
  for (GameEntity* skill : skills.All()) {
    const double before = skill->damage().value, damage = SkillStatistics::Damage(*skill);
    skill->ReplaceDamage(damage);
    // An evolved spell's objects may be stronger or weaker than the skill, and keep that ratio.
    ForEachLasting(game, *skill,
                   [=](GameEntity& object) { object.ReplaceDamage(object.damage().value * damage / before); });
  }
}

void UpdateSkillCritChancesSystem::React(const std::vector<GameEntity*>& heroes) {
  for (GameEntity* skill : skills.All()) {
    const float chance = SkillStatistics::CritChance(*skill);
    skill->ReplaceCritChance(chance);
    ForEachLasting(game, *skill, [chance](GameEntity& object) { object.ReplaceCritChance(chance); });
  }
  const auto ulti = game.ultiEntity();
  if (ulti) ulti->ReplaceCritChance(ulti->baseCritChance().value + heroes[0]->critChance().value);
}

UpdateLootRadiusSystem::UpdateLootRadiusSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Player, M::LootRadius}))),
      gems(contexts.game.GetGroup(M::AllOf({M::Xp, M::PhysicsGO}))) {}

void UpdateLootRadiusSystem::React(const std::vector<GameEntity*>& heroes) {
  const engine::Vec3 size(1 + heroes[0]->lootRadius().value / 100);
  for (GameEntity* gem : gems.All()) gem->physicsGO().gameObject->SetLocalScale(size);
}
