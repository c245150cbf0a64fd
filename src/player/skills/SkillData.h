#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/content/AssetRef.h"
#include "engine/data/Record.h"
#include "player/skills/SkillTypes.h"

namespace engine {
struct Sprite;
}

// A skill as designers define it. Lists have an entry for each level, from 0 on.
struct SkillData {
  SkillType skillType = SkillType::count;
  engine::AssetRef iconRef, signRef;  // in its colours, and white for coloured tiles
  bool isEvolve = false, isPassive = false;
  std::string id;  // by which configuration, texts and entities know it
  int maxLevel = 0;
  int rarity = 0;  // rarity of the skill's card
  float radius = 0;

  virtual ~SkillData() = default;
  std::string GetName() const;
  virtual std::string GetDesc(int level) const;  // what a card says that offers this level

  RECORD(SkillData, skillType, iconRef, signRef, isEvolve, isPassive, id, maxLevel, rarity, radius)
};

ENUM(SkillUpgradeType, Damage, Cooldown, Size, Duration, Speed, ProjectileCount, PierceCount, CritChance, CritDamage);
struct SkillUpgradeData {
  int level = 0;  // as players count, from 1 on: the first that can bring something new is 2
  SkillUpgradeType type = SkillUpgradeType::Damage;
  float value = 0;  // percent of the first level's value; damage and counts as they are
  RECORD(SkillUpgradeData, level, type, value)
};

// A spell or a weapon. Designers write the values of the first level and what upgrades change; the lists are made from
// them when the asset is loaded, but for those of critical hits, which they write as well.
struct ActiveSkillData : SkillData {
  float knockback = 0;
  bool isSingleTarget = false, isAOE = false;
  bool isInitialSkill = false;  // true for weapons
  engine::List<float> damage, cooldown, size, duration, speed;
  engine::List<int> critChance;  // percentage points
  engine::List<float> critDamageMultiplier;
  engine::List<int> projectileCount, pierceCount;
  float baseDamage = 0, baseCooldown = 0, baseSize = 0, baseDuration = 0, baseSpeed = 0;
  int baseProjectileCount = 0, basePierceCount = 0;
  engine::List<SkillUpgradeData> upgrades;
  engine::AssetRef projectilePhysicsPrefabRef, projectile2PhysicsPrefabRef, projectile3PhysicsPrefabRef;

  void OnLoaded();
  float GetDamage(int level) const;
  void GetData();     // the first level's values from the lists
  void UpdateData();  // the lists from the first level's values and the upgrades
  std::string GetDesc(int level) const override;

 private:
  std::string Describe(const SkillUpgradeData& upgrade) const;

  RECORD_OF(ActiveSkillData, SkillData, knockback, isSingleTarget, isAOE, isInitialSkill, damage, cooldown, size,
            duration, speed, critChance, critDamageMultiplier, projectileCount, pierceCount, baseDamage, baseCooldown,
            baseSize, baseDuration, baseSpeed, baseProjectileCount, basePierceCount, upgrades,
            projectilePhysicsPrefabRef, projectile2PhysicsPrefabRef, projectile3PhysicsPrefabRef)
};

// A skill that makes the hero himself better.
struct PassiveSkillData : SkillData {
  engine::List<float> value;  // in all, not what a level adds

  void OnLoaded();
  std::string GetDesc(int level) const override;
  // What the level before had added to the hero's bonus, which a new level takes back first. Nothing at the first level
  // that he gets: 1 where bonuses multiply, 0 where they add up.
  float GetPreviousAmount(int level, bool multiplier, bool isFirstLevel) const;

  RECORD_OF(PassiveSkillData, SkillData, value)
};

// A fusion of two spells, whose values come from both.
struct EvolveSkillData : SkillData {
  float strength = 1;        // times the damage that its objects would do
  float secondStrength = 1;  // another factor for values that come from the second spell

  std::string GetDesc(int level) const override;

  RECORD_OF(EvolveSkillData, SkillData, strength, secondStrength)
};

// All skills by type, for menus.
struct SkillSettings {
  engine::Map<SkillType, engine::AssetRef> skillsDictionary;
  engine::AssetRef evolveBgSpriteRef, activeBgSpriteRef;

  void GetSkillIcon(SkillType type, const std::function<void(std::shared_ptr<const engine::Sprite>)>& action) const;

  RECORD(SkillSettings, skillsDictionary, evolveBgSpriteRef, activeBgSpriteRef)
};
