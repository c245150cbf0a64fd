#include "run/spells/Spell.h"

#include <cmath>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "player/config/GameSettings.h"
#include "player/skills/EntityUtils.h"
#include "run/spells/AllSkills.h"
#include "run/spells/SentObjects.h"
#include "run/state/GameConfigData.h"

using E = GameEntity;

namespace {

template <class Component>
void Write(const Stat& stat, const E& source, Component& (E::*get)() const, E& object, void (E::*add)(float)) {
  if (stat.origin == Stat::Source) (object.*add)((source.*get)().value * stat.value);
  if (stat.origin == Stat::Own) (object.*add)(stat.value);
}

}  // namespace

Spell::Spell(E& caster) : caster(caster), sources{&caster, &caster} {
  if (!caster.isEvolveSkill()) return;
  GameContext& game = Contexts::sharedInstance().game;
  const engine::IVec2 links = caster.evolveLinks().value;
  sources = {&*GetEntityWithId(game, links.x), &*GetEntityWithId(game, links.y)};
}

Spell Spell::Of(E& object) {
  const auto caster =
      object.hasLinkedEntity() ? GetEntityWithId(Contexts::sharedInstance().game, object.linkedEntity().id) : nullptr;
  return Spell(caster ? *caster : object);
}

int Spell::Count(int index) const { return static_cast<int>(std::ceil(Source(index).projectileCount().value)); }

double Spell::DamageOf(const SpellObject& object) const {
  const double damage = Source(object.source).damage().value * static_cast<double>(object.damage);
  if (!caster.isEvolveSkill()) return damage;
  const auto& all = Contexts::sharedInstance().config.gameConfig().value->evolveSkillDatas;
  const EvolveSkillData& data = GameConfigData::Get(all, caster.name().value);
  const float strength = data.strength * (object.source == 1 ? data.secondStrength : 1);
  return damage * strength * (orvell::OrvellFramework::Settings().evolveDamageMultiplier / 100);
}

E& Spell::Create(const SpellObject& object, float due) const {
  const E& source = Source(object.source);
  E& created = *Contexts::sharedInstance().game.CreateEntity();
  created.isProjectile(true);
  const SkillType kind = KindOf(object);
  if (const auto mark = EntityUtils::GetEntitySkillAction(kind)) mark(created);
  if (caster.isEvolveSkill()) EntityUtils::GetEntitySkillAction(EntityUtils::GetSkillTypeFromEntity(caster))(created);
  created.AddId(created.creationIndex());
  // An object may end before the one that it leaves behind: that one belongs to the spell instead.
  if (caster.isProjectile() && caster.hasLinkedEntity()) {
    created.AddLinkedEntity(caster.linkedEntity().id);
  } else if (caster.hasId()) {
    created.AddLinkedEntity(caster.id().value);
  }
  created.AddLastActiveTime(due);
  created.AddDamage(DamageOf(object));
  created.AddKnockback(source.hasKnockback() ? source.knockback().xValue : 0, 0);
  Write(object.size, source, &E::size, created, &E::AddSize);
  Write(object.speed, source, &E::speed, created, &E::AddSpeed);
  Write(object.pierceCount, source, &E::pierceCount, created, &E::AddPierceCount);
  Write(object.critChance, source, &E::critChance, created, &E::AddCritChance);
  Describe(created, object);
  Describe(created, AllSkills::ObjectOf(kind));
  SentObjects::Add(created, object);
  return created;
}

SpellObjects Spell::Send(const SpellObject& object, int count, float delay) const {
  SpellObjects sent;
  const float due = Contexts::sharedInstance().gameState.time().value + delay;
  for (int i = 0; i < count; i++) sent.push_back(&Create(object, due));
  return sent;
}

void Spell::Show(E& created, const SpellObject& object) const {
  const E& source = Source(object.source);
  if (object.hasBody) created.AddPhysicsPrefab(BodyOf(object));  // first: it throws if a definition names no body
  Write(object.duration, source, &E::duration, created, &E::AddDuration);
  if (caster.hasDpsMeterId()) created.AddDpsMeterId(caster.dpsMeterId().value);
  created.AddPrefab(LookOf(object));
}

E& Spell::Put(const SpellObject& object, engine::Vec3 place) const {
  E& created = Create(object, Contexts::sharedInstance().gameState.time().value);
  created.AddPosition(place);
  Show(created, object);
  return created;
}

void Spell::Describe(E& attack, const SpellObject& object) {
  if (object.again && !attack.hasAgain()) attack.AddAgain(object.again);
  if ((object.strikes || object.fliesOn) && !attack.hasImpact()) attack.AddImpact(object.strikes, object.fliesOn);
  if (object.sparks && !attack.hasSparks()) attack.AddSparks(object.sparks);
  const auto& [how, seconds, way, isThrownAway, isUnscaled, livesUnseen] = object.leaves;
  if ((seconds > 0 || livesUnseen) && !attack.hasLeaves()) {
    attack.AddLeaves(how, seconds, way, isThrownAway, isUnscaled, livesUnseen);
  }
}

// A weapon at its last level has a better look.
engine::SharedText Spell::LookOf(const SpellObject& object) const {
  static std::string text;  // static, so that a new object allocates nothing
  const std::string_view name = *object.look ? object.look : std::string_view(Source(object.source).name().value);
  if (caster.isInitialSkill() && caster.isMaxed()) return text.assign("Evolved").append(name);
  if (!caster.isEvolveSkill() || *object.look) return name;
  return text.assign(caster.name().value).append("_").append(name).append("_");
}

const engine::AssetRef& Spell::BodyOf(const SpellObject& object) const {
  if (object.body) return SaveLoadManager::Refs().ingameAssetRefs.*object.body;
  const E& source = Source(object.source);
  if (object.bodyNumber == 2) return source.projectile2PhysicsPrefab().value;
  return object.bodyNumber == 3 ? source.projectile3PhysicsPrefab().value : source.projectilePhysicsPrefab().value;
}

// Only skills have names. An object that another object leaves behind is of no basic kind, nor is one with a look of
// its own.
SkillType Spell::KindOf(const SpellObject& object) const {
  const E& source = Source(object.source);
  if (object.kind != SkillType::count || !source.hasName() || *object.look) return object.kind;
  return EntityUtils::StringToSkillType(source.name().value);
}
