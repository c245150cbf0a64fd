/*
 * Turns three constant tables into the skill entities of a run and answers questions about them.
 * Create makes the basic spells and weapons first, because an evolved spell needs the ids and
 * elements of its two sources; the passive skills come last and depend on neither. The lookups
 * read the same tables and need no entities, so they work before Create has run.
 */
#include "run/spells/AllSkills.h"

#include <algorithm>
#include <map>

#include "engine/core/Log.h"
#include "player/skills/Elements.h"
#include "player/skills/EntityUtils.h"
#include "run/spells/Auras.h"
#include "run/spells/ElectroBridge.h"
#include "run/spells/Spellbook.h"
#include "run/spells/Spells.h"
#include "run/spells/Weapons.h"
#include "run/state/GameConfigData.h"

namespace {

using enum SkillType;
using enum SkillCategory;

// A row for a spell that is cast as it is, or for a weapon. `form` is a function and not a
// finished form, so the table can be constexpr; ObjectOf calls it when it first needs the objects.
struct SpellRow {
  SkillType type;
  SkillCategory element;
  CastingSystem::Form (*form)();
  bool isWeapon = false;
};
constexpr SpellRow kSpells[] = {{FROSTBOLT, FROST, Forms::Frostbolt},
                                {FROSTORBS, FROST, Forms::FrostOrbs},
                                {METEOR, FIRE, Forms::Meteor},
                                {ARCANEBLAST, ARCANE, Forms::ArcaneBlast},
                                {FIRECIRCLE, FIRE, Forms::FireCircle},
                                {LIGHTNINGAURA, LIGHTNING, Forms::LightningAura},
                                {TORNADO, ARCANE, Forms::Tornado},
                                {CHANNELLIGHTNING, LIGHTNING, Forms::ChannelLightning},
                                {ARCANEDISC, ARCANE, Forms::ArcaneDisc},
                                {CONEOFCOLD, FROST, Forms::ConeOfCold},
                                {FIERYBOOTS, FIRE, Forms::FieryBoots},
                                {LIGHTNINGSTRIKE, LIGHTNING, Forms::LightningStrike},
                                {ARCANEBEAM, ARCANE, Forms::ArcaneBeam},
                                {ICICLERAIN, FROST, Forms::IcicleRain},
                                {CHAINLIGHTNING, LIGHTNING, Forms::ChainLightning},
                                {FIREBALL, FIRE, Forms::Fireball},
                                {FROSTNOVA, FROST, Forms::FrostNova},
                                {ARCANEBARRAGE, ARCANE, Forms::ArcaneBarrage},
                                {FROSTSHIELD, FROST, Forms::FrostShield},
                                {FIREBREATH, FIRE, Forms::FireBreath},
                                {LIGHTNINGBOLT, LIGHTNING, Forms::LightningBolt},
                                {CHAKRAM, LIGHTNING, Forms::Chakram, true},
                                {ELECTROBRIDGE, NONE, Forms::ElectroBridge, true},
                                {SWORD, FIRE, Forms::Sword, true},
                                {SPELLBOOK, ARCANE, Forms::Spellbook, true},
                                {STAFF, FROST, Forms::Staff, true}};

// The order of `x` and `y` matters: SourceOf tells them apart by index, and the evolve links keep
// the same order. Both must have a row in kSpells, or Create finds no entity for them and leaves
// the evolution out.
struct EvolutionRow {
  SkillType type, x, y;  // `x` and `y`: the two spells that fuse into `type`
};
constexpr EvolutionRow kEvolutions[] = {
    {METEORITE, ARCANEDISC, METEOR},
    {MASSCHANNEL, CHANNELLIGHTNING, LIGHTNINGAURA},
    {PULSINGORBS, FROSTORBS, FIRECIRCLE},
    {BURNINGBLAST, ARCANEBLAST, METEOR},
    {THUNDERSTORM, LIGHTNINGSTRIKE, TORNADO},
    {BEAMORBS, FROSTORBS, ARCANEBEAM},
    {FROSTBEAM, ICICLERAIN, ARCANEBEAM},
    {FROSTFIREBOLT, FIREBALL, FROSTBOLT},
    {FREEZINGBARRAGE, ARCANEBARRAGE, FROSTNOVA},
    {THUNDERBOLT, LIGHTNINGBOLT, CHAINLIGHTNING},
    {DRAGONROAR, FIREBREATH, LIGHTNINGSTRIKE},
    {FROSTFIREBOOTS, FIERYBOOTS, FROSTNOVA},
    {COLDBLAST, ARCANEBLAST, CONEOFCOLD},
    {LIGHTNINGBARRAGE, ARCANEBARRAGE, LIGHTNINGAURA},
    {FIREBEAM, ARCANEBEAM, FIREBREATH},
    {BOLTOFORBS, FROSTBOLT, FROSTORBS},
    {CIRCLEOFFIREBALLS, FIRECIRCLE, FIREBALL},
    {CONEOFFIRE, CONEOFCOLD, FIERYBOOTS},
    {DISCNADO, ARCANEDISC, TORNADO},
    {DISCOFCHANNELING, ARCANEDISC, CHANNELLIGHTNING},
    {DRAGONBOLT, FIREBREATH, LIGHTNINGBOLT},
    {LIGHTNINGCIRCLE, LIGHTNINGSTRIKE, FIRECIRCLE},
    {FROSTBARRAGE, FROSTBOLT, ARCANEBARRAGE},
    {BURNADO, FIERYBOOTS, TORNADO},
    {FIRELIGHTBALL, FIREBALL, LIGHTNINGBOLT},
    {CHAINNOVA, CHAINLIGHTNING, FROSTNOVA},
    {LIGHTSICLE, LIGHTNINGAURA, ICICLERAIN},
    {METEORAGE, METEOR, ARCANEBARRAGE},
};
// These names are keys: the definition and the action that sets up the entity are both looked up
// by them, so a changed spelling here must be changed there too.
constexpr const char* kPassives[] = {"CooldownReduction", "DamageBuff", "DamageReduction", "Dodge", "HPRegen",
                                     "LootRadius",        "MaxHP",      "MovementSpeed",   "XPGain"};

// Looks for the definition before it makes the entity, so a failure leaves nothing half made in
// the context. The null it then returns also stops each evolution that needs this spell.
GameEntity* CreateActiveSkill(Contexts& contexts, const SpellRow& row) {
  const std::string name = EntityUtils::SkillTypeToString(row.type);
  const auto* data = contexts.config.gameConfig().value->activeSkillDatas.Find(name);
  if (!data) {
    engine::Log::Error("The skill {} has no definition", name);
    return nullptr;
  }
  GameEntity* skill = contexts.game.CreateEntity();
  skill->isSkill(!row.isWeapon);
  skill->isInitialSkill(row.isWeapon);
  skill->isActive(true);
  EntityUtils::GetEntitySkillAction(row.type)(*skill);
  EntityUtils::GetSkillMagicAction(row.element)(*skill);
  skill->AddName(name);
  skill->AddRarity((*data)->rarity);
  // The creation index serves as id. Evolve links store it, so it has to be set before any
  // evolution is made from this skill.
  skill->AddId(skill->creationIndex());
  return skill;
}

// Does nothing unless both sources exist: one may not be unlocked, or may have no definition.
void CreateEvolveSkill(Contexts& contexts, SkillType skillType, const GameEntity* skillX, const GameEntity* skillY) {
  if (!skillX || !skillY) return;
  GameEntity& skill = *contexts.game.CreateEntity();
  skill.isEvolveSkill(true);
  skill.AddId(skill.creationIndex());
  skill.AddEvolveLinks({skillX->id().value, skillY->id().value});
  EntityUtils::GetEntitySkillAction(skillType)(skill);
  // An evolved spell has no element in its row and takes over those of both sources. FROSTFIREBOLT
  // comes from FIREBALL and FROSTBOLT, so it is fire and frost at once; DISCNADO has two arcane
  // sources and stays arcane alone.
  skill.isFrost(skillX->isFrost() || skillY->isFrost());
  skill.isFire(skillX->isFire() || skillY->isFire());
  skill.isArcane(skillX->isArcane() || skillY->isArcane());
  skill.isLightning(skillX->isLightning() || skillY->isLightning());
  skill.AddName(EntityUtils::SkillTypeToString(skillType));
}

// Never sets isActive, and by that StandInOffer tells passive skills from spells.
void CreatePassiveSkill(Contexts& contexts, const char* skillName) {
  const auto* data = contexts.config.gameConfig().value->passiveSkillDatas.Find(skillName);
  if (!data) return engine::Log::Error("The skill {} has no definition", skillName);
  GameEntity& skill = *contexts.game.CreateEntity();
  skill.isSkill(true);
  EntityUtils::GetPassiveSkillAction(skillName)(skill);
  skill.AddName(skillName);
  skill.AddRarity((*data)->rarity);
  skill.AddId(skill.creationIndex());
}

}  // namespace

// NONE has two meanings: the row says so, as for ELECTROBRIDGE, or there is no row, as for every
// evolved spell.
SkillCategory ElementOf(SkillType spell) {
  const auto* row = std::ranges::find(kSpells, spell, &SpellRow::type);
  return row == std::end(kSpells) ? NONE : row->element;
}

// Lists everything in the tables, unlocked or not. Weapons stand among the active names.
AllSkills::Names AllSkills::OfDefinitions() {
  Names names;
  for (const SpellRow& each : kSpells) names.active.push_back(EntityUtils::SkillTypeToString(each.type));
  for (const EvolutionRow& each : kEvolutions) names.evolved.push_back(EntityUtils::SkillTypeToString(each.type));
  names.passive.assign(std::begin(kPassives), std::end(kPassives));
  return names;
}

// Any index but 0 gives the second source: THUNDERSTORM with 1 gives TORNADO. A basic spell has no
// row here and gives `count`.
SkillType AllSkills::SourceOf(SkillType evolved, int index) {
  for (const EvolutionRow& row : kEvolutions) {
    if (row.type == evolved) return index == 0 ? row.x : row.y;
  }
  return SkillType::count;
}

const SpellObject& AllSkills::ObjectOf(SkillType spell) {
  // Built once, at the first call, and kept until the program ends, so callers may hold on to the
  // reference.
  static const std::vector<SpellObject> kAll = [] {
    // One place more than there are types, so that `count`, which SourceOf may return, is a valid
    // index too. It holds a default object, as does each type without a row in kSpells.
    std::vector<SpellObject> all(static_cast<size_t>(SkillType::count) + 1);
    for (const SpellRow& each : kSpells) all[static_cast<size_t>(each.type)] = each.form().object;
    return all;
  }();
  return kAll[static_cast<size_t>(spell)];
}

void AllSkills::Create(Contexts& contexts, const engine::List<SkillType>& unlocked) {
  // Looking up a type that isn't there adds a null, which is how CreateEvolveSkill learns that a
  // source is missing.
  std::map<SkillType, const GameEntity*> created;
  for (const SpellRow& spell : kSpells) {
    if (unlocked.Contains(spell.type)) created[spell.type] = CreateActiveSkill(contexts, spell);
  }
  for (const EvolutionRow& evolution : kEvolutions) {
    if (unlocked.Contains(evolution.type)) {
      CreateEvolveSkill(contexts, evolution.type, created[evolution.x], created[evolution.y]);
    }
  }
  // Passive skills don't depend on `unlocked`: each one with a definition is made in every run.
  for (const char* name : kPassives) CreatePassiveSkill(contexts, name);
}
