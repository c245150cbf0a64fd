#include "run/spells/AllSkills.h"

#include <map>

#include "engine/core/Log.h"
#include "player/skills/EntityUtils.h"
#include "run/state/GameConfigData.h"

namespace {

using enum SkillType;
using enum SkillCategory;

struct SpellRow {
  SkillType type;
  SkillCategory element;
  bool isWeapon = false;
};
constexpr SpellRow kSpells[] = {{FROSTBOLT, FROST},
                                {FROSTORBS, FROST},
                                {METEOR, FIRE},
                                {ARCANEBLAST, ARCANE},
                                {FIRECIRCLE, FIRE},
                                {LIGHTNINGAURA, LIGHTNING},
                                {TORNADO, ARCANE},
                                {CHANNELLIGHTNING, LIGHTNING},
                                {ARCANEDISC, ARCANE},
                                {CONEOFCOLD, FROST},
                                {FIERYBOOTS, FIRE},
                                {LIGHTNINGSTRIKE, LIGHTNING},
                                {ARCANEBEAM, ARCANE},
                                {ICICLERAIN, FROST},
                                {CHAINLIGHTNING, LIGHTNING},
                                {FIREBALL, FIRE},
                                {FROSTNOVA, FROST},
                                {ARCANEBARRAGE, ARCANE},
                                {FROSTSHIELD, FROST},
                                {FIREBREATH, FIRE},
                                {LIGHTNINGBOLT, LIGHTNING},
                                {CHAKRAM, LIGHTNING, true},
                                {ELECTROBRIDGE, NONE, true},
                                {SWORD, FIRE, true},
                                {SPELLBOOK, ARCANE, true},
                                {STAFF, FROST, true}};

struct EvolutionRow {
  SkillType type, x, y;  // the two spells that it is made of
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
constexpr const char* kPassives[] = {"CooldownReduction", "DamageBuff", "DamageReduction", "Dodge", "HPRegen",
                                     "LootRadius",        "MaxHP",      "MovementSpeed",   "XPGain"};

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
  skill->AddId(skill->creationIndex());
  return skill;
}

void CreateEvolveSkill(Contexts& contexts, SkillType skillType, const GameEntity* skillX, const GameEntity* skillY) {
  if (!skillX || !skillY) return;
  GameEntity& skill = *contexts.game.CreateEntity();
  skill.isEvolveSkill(true);
  skill.AddId(skill.creationIndex());
  skill.AddEvolveLinks({skillX->id().value, skillY->id().value});
  EntityUtils::GetEntitySkillAction(skillType)(skill);
  skill.isFrost(skillX->isFrost() || skillY->isFrost());
  skill.isFire(skillX->isFire() || skillY->isFire());
  skill.isArcane(skillX->isArcane() || skillY->isArcane());
  skill.isLightning(skillX->isLightning() || skillY->isLightning());
  skill.AddName(EntityUtils::SkillTypeToString(skillType));
}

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

AllSkills::Names AllSkills::OfDefinitions() {
  Names names;
  for (const SpellRow& each : kSpells) names.active.push_back(EntityUtils::SkillTypeToString(each.type));
  for (const EvolutionRow& each : kEvolutions) names.evolved.push_back(EntityUtils::SkillTypeToString(each.type));
  names.passive.assign(std::begin(kPassives), std::end(kPassives));
  return names;
}

SkillType AllSkills::SourceOf(SkillType evolved, int index) {
  for (const EvolutionRow& row : kEvolutions) {
    if (row.type == evolved) return index == 0 ? row.x : row.y;
  }
  return SkillType::count;
}

void AllSkills::Create(Contexts& contexts, const engine::List<SkillType>& unlocked) {
  std::map<SkillType, const GameEntity*> created;
  for (const SpellRow& spell : kSpells) {
    if (unlocked.Contains(spell.type)) created[spell.type] = CreateActiveSkill(contexts, spell);
  }
  for (const EvolutionRow& evolution : kEvolutions) {
    if (unlocked.Contains(evolution.type)) {
      CreateEvolveSkill(contexts, evolution.type, created[evolution.x], created[evolution.y]);
    }
  }
  for (const char* name : kPassives) CreatePassiveSkill(contexts, name);
}
