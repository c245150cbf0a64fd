#include "player/skills/EntityUtils.h"

#include <array>
#include <iterator>
#include <stdexcept>

#include "ecs/Entities.h"
#include "ecs/Matchers.h"

namespace {

struct Skill {
  std::string_view id;
  ecs::Component<GameEntity> flag;
  EntityUtils::Mark mark;
};

#define FLAGGED(id, Flag) {id, GameMatcher::Flag, [](GameEntity& entity) { entity.is##Flag(true); }}
#define SKILL(Id) FLAGGED(#Id, Id)

const Skill kSkills[] = {
    // Spells, in the order of SkillType.
    SKILL(LightningAura), SKILL(Boomerang), SKILL(ChaosBolt), SKILL(LightningStrike), SKILL(MagicArrow),
    SKILL(Frostbolt), SKILL(ArcaneBlast), SKILL(Meteor), SKILL(FrostOrbs), SKILL(Unmake), SKILL(Tornado),
    SKILL(FireCircle), SKILL(FrostNova), SKILL(Fireball), SKILL(ChannelLightning), SKILL(ArcaneBarrage),
    SKILL(ArcaneBeam), SKILL(ChainLightning), SKILL(FieryBoots), SKILL(FrostShield), SKILL(ConeOfCold),
    SKILL(ArcaneDisc), SKILL(IcicleRain), SKILL(FireBreath), SKILL(LightningBolt),
    // Evolved spells.
    SKILL(Meteorite), SKILL(MassChannel), SKILL(PulsingOrbs), SKILL(BurningBlast), SKILL(Thunderstorm),
    FLAGGED("BeamOrbs", Beamorbs), SKILL(FrostBeam), SKILL(FrostfireBolt), SKILL(FreezingBarrage), SKILL(Thunderbolt),
    SKILL(FrostfireBoots), SKILL(DragonRoar), SKILL(ColdBlast), SKILL(LightningBarrage), SKILL(FireBeam),
    SKILL(BoltOfOrbs), SKILL(CircleOfFireballs), SKILL(ConeOfFire), SKILL(Discnado), SKILL(DiscOfChanneling),
    SKILL(DragonBolt), SKILL(Chainsicles), SKILL(LightningCircle), SKILL(FrostBarrage), SKILL(Burnado),
    SKILL(FirelightBall), SKILL(ChainNova), SKILL(Lightsicle), SKILL(Meteorage), SKILL(ShieldBlast),
    // Weapons.
    SKILL(ElectroBridge), SKILL(Sword), SKILL(Chakram), SKILL(Spellbook), SKILL(Staff)};
static_assert(std::size(kSkills) == static_cast<size_t>(SkillType::count));

const Skill kPassiveSkills[] = {FLAGGED("CooldownReduction", CooldownReductionSkill),
                                FLAGGED("DamageBuff", DamageBuffSkill),
                                FLAGGED("DamageReduction", DamageReductionSkill),
                                FLAGGED("Dodge", DodgeSkill),
                                FLAGGED("HPRegen", HPRegenSkill),
                                FLAGGED("LootRadius", LootRadiusSkill),
                                FLAGGED("MaxHP", MaxHPSkill),
                                FLAGGED("MovementSpeed", MovementSpeedSkill),
                                FLAGGED("XPGain", XPGainSkill)};

// What evolved skills send out may carry flags of the skills they came from as well: the first one here decides.
constexpr auto kHitOrder = [] {
  using enum SkillType;
  return std::to_array({BOLTOFORBS,       METEOR,          UNMAKE,
                        TORNADO,          BEAMORBS,        FIREBALL,
                        BOOMERANG,        CHAOSBOLT,       COLDBLAST,
                        FROSTBEAM,        FROSTBOLT,       FROSTNOVA,
                        FROSTORBS,        METEORITE,       ARCANEBEAM,
                        ARCANEDISC,       CONEOFCOLD,      DRAGONROAR,
                        FIERYBOOTS,       FIREBREATH,      FIRECIRCLE,
                        ICICLERAIN,       MAGICARROW,      ARCANEBLAST,
                        FROSTSHIELD,      MASSCHANNEL,     PULSINGORBS,
                        THUNDERBOLT,      BURNINGBLAST,    THUNDERSTORM,
                        ARCANEBARRAGE,    FROSTFIREBOLT,   LIGHTNINGAURA,
                        LIGHTNINGBOLT,    CHAINLIGHTNING,  FROSTFIREBOOTS,
                        FREEZINGBARRAGE,  LIGHTNINGSTRIKE, CHANNELLIGHTNING,
                        LIGHTNINGBARRAGE, FIREBEAM,        CIRCLEOFFIREBALLS,
                        CONEOFFIRE,       DISCNADO,        DISCOFCHANNELING,
                        DRAGONBOLT,       CHAINSICLES,     LIGHTNINGCIRCLE,
                        FROSTBARRAGE,     BURNADO,         FIRELIGHTBALL,
                        CHAINNOVA,        LIGHTSICLE,      METEORAGE,
                        SHIELDBLAST,      ELECTROBRIDGE,   SWORD,
                        CHAKRAM,          SPELLBOOK,       STAFF});
}();
static_assert(std::size(kHitOrder) == std::size(kSkills));

const Skill* Find(SkillType type) {
  const auto index = static_cast<size_t>(type);
  return index < std::size(kSkills) ? &kSkills[index] : nullptr;
}

template <size_t N>
const Skill* Find(const Skill (&skills)[N], std::string_view id) {
  const Skill* found = std::find_if(skills, skills + N, [&](const Skill& each) { return each.id == id; });
  return found == skills + N ? nullptr : found;
}

}  // namespace

namespace EntityUtils {

std::string SkillTypeToString(SkillType skillType) {
  const Skill* skill = Find(skillType);
  return skill ? std::string(skill->id) : "";
}

SkillType StringToSkillType(std::string_view skillName) {
  const Skill* skill = Find(kSkills, skillName);
  return skill ? static_cast<SkillType>(skill - kSkills) : SkillType::count;
}

std::optional<ecs::MatcherOf<GameEntity>> SkillTypeToGameMatcher(SkillType skillType) {
  const Skill* skill = Find(skillType);
  return skill ? std::optional<ecs::MatcherOf<GameEntity>>(skill->flag) : std::nullopt;
}

std::optional<ecs::MatcherOf<GameEntity>> SkillNameToGameMatcher(std::string_view skillName) {
  const Skill* skill = Find(kSkills, skillName);
  if (!skill) skill = Find(kPassiveSkills, skillName);
  return skill ? std::optional<ecs::MatcherOf<GameEntity>>(skill->flag) : std::nullopt;
}

bool IsEvolved(SkillType skillType) { return skillType >= SkillType::METEORITE && skillType <= SkillType::SHIELDBLAST; }

Mark GetEntitySkillAction(SkillType skillType) {
  const Skill* skill = Find(skillType);
  return skill ? skill->mark : nullptr;
}

Mark GetSkillMagicAction(SkillCategory skillCategory) {
  switch (skillCategory) {
    case SkillCategory::ARCANE:
      return [](GameEntity& entity) { entity.isArcane(true); };
    case SkillCategory::FIRE:
      return [](GameEntity& entity) { entity.isFire(true); };
    case SkillCategory::FROST:
      return [](GameEntity& entity) { entity.isFrost(true); };
    case SkillCategory::LIGHTNING:
      return [](GameEntity& entity) { entity.isLightning(true); };
    case SkillCategory::NONE:
      return [](GameEntity&) {};
  }
  return nullptr;
}

Mark GetPassiveSkillAction(std::string_view skillName) {
  const Skill* skill = Find(kPassiveSkills, skillName);
  if (!skill) throw std::out_of_range("skillName: there is no passive skill \"" + std::string(skillName) + "\"");
  return skill->mark;
}

SkillType GetSkillTypeFromEntity(const GameEntity& entity) {
  for (const SkillType each : kHitOrder) {
    if (entity.HasComponent(Find(each)->flag.index)) return each;
  }
  return SkillType::count;
}

WeaponType GetWeaponTypeFromEntity(const GameEntity& entity) {
  if (entity.isSpellbook()) return WeaponType::SPELLBOOK;
  if (entity.isElectroBridge()) return WeaponType::ELECTROBRIDGE;
  if (entity.isChakram()) return WeaponType::CHAKRAM;
  if (entity.isStaff()) return WeaponType::STAFF;
  if (entity.isSword()) return WeaponType::SWORD;
  return WeaponType::count;
}

void AddPermaDamage(GameEntity& hero, float value) {
  const float old = hero.permaDamage().value;
  hero.ReplaceBonusDamageMultiplier(hero.bonusDamageMultiplier().value * (old + value) / old);
  hero.ReplacePermaDamage(old + value);
}
void AddPermaSpeed(GameEntity& hero, float value) {
  const float old = hero.permaSpeed().value;
  hero.ReplaceBonusMovementSpeed(hero.bonusMovementSpeed().value * (old + value) / old);
  hero.ReplacePermaSpeed(old + value);
}

}  // namespace EntityUtils
