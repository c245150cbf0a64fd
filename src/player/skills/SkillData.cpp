/*
 * Turns the few numbers that designers write for a skill into lists with a value per level, and
 * builds the texts of cards from them. On loading, an active skill first has its critical-hit
 * lists and upgrade levels checked, then UpdateData fills the other lists, which GetDamage and
 * Describe read. Lists count levels from 0 and upgrades count from 1, so code that goes from one
 * to the other shifts by one. Passive skills keep their list as written, as running totals, and
 * their texts show the differences.
 */
#include "player/skills/SkillData.h"

#include <algorithm>
#include <cmath>

#include "base/content/CustomResourceManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/texts/CalcUtils.h"
#include "base/texts/LanguageManager.h"
#include "engine/content/Assets.h"
#include "engine/data/Numbers.h"
#include "engine/draw/Sprite.h"
#include "player/skills/EntityUtils.h"
#include "player/skills/LevelTexts.h"

using engine::Error;
using engine::FillIn;
using engine::List;

ASSET(ActiveSkillData);
ASSET(PassiveSkillData);
ASSET(EvolveSkillData);

namespace {

std::string TextOf(const std::string& key) { return LanguageManager::GetString(key); }

template <class T>
List<T> EachLevel(int levels, T value) {
  List<T> table = List<T>::New(levels);
  std::fill(table.begin(), table.end(), value);
  return table;
}

// Raises the values from `level` on to that of the level before plus `by`.
template <class T>
void Raise(const List<T>& table, int level, T by) {
  // Entry level - 1 belongs to the upgrade's own level and level - 2 to the one before, so level
  // must be at least 2. Later entries are overwritten, so upgrades of one type have to come in
  // rising order: a base of 10 with 5 more at level 3 gives 10, 10, 15, 15.
  const T value = table[level - 2] + by;
  for (int i = level - 1; i < table.Count(); i++) table[i] = value;
}

void RaiseByPart(const List<float>& table, const SkillUpgradeData& upgrade) {
  // The part is taken from the first level, so percentages add up and don't compound: a size of 2
  // with 50 at levels 2 and 3 gives 2, 3, 4.
  Raise(table, upgrade.level, table[0] * upgrade.value / 100);
}

// Throws unless each of these lists has a value for each level.
template <class... Lists>
void CheckLevels(const SkillData& skill, const Lists&... lists) {
  // With a maxLevel of 0 empty lists would pass the next check, but other code reads entry 0.
  if (skill.maxLevel < 1) throw Error("maxLevel: there must be a level");
  if (std::min({lists.Count()...}) < skill.maxLevel) throw Error("there must be a value for each level up to maxLevel");
}

}  // namespace

std::string SkillData::GetName() const { return TextOf("skillName_" + id); }
std::string SkillData::GetDesc(int) const { return ""; }

// ---- Active skills

void ActiveSkillData::OnLoaded() {
  // The other lists need no check, since UpdateData makes them with maxLevel entries.
  CheckLevels(*this, critChance, critDamageMultiplier);
  for (const SkillUpgradeData& upgrade : upgrades) {
    // Level 1 would make Raise read the entry before the first one.
    if (upgrade.level < 2 || upgrade.level > maxLevel) {
      throw Error(FillIn("upgrades: there is no level {0} to reach", upgrade.level));
    }
  }
  UpdateData();
}

float ActiveSkillData::GetDamage(int level) const {
  if (!isInitialSkill) return damage[level];
  const auto& settings = orvell::OrvellFramework::Settings();
  // Reaches 1 at level 5 and stays there. The cast matters, as whole numbers would give 0 below
  // level 5. With settings of 100 and 200, a damage of 20 at level 2 becomes 20 * 1.4 = 28.
  const float part = std::clamp(static_cast<float>(level) / 5, 0.0f, 1.0f);
  return damage[level] * (settings.weaponSkillDamageMultiplier / 100) *
         (1 + part * (settings.evolveDamageMultiplier / 100 - 1));
}

// Needs an entry 0 in each list. Upgrades start at level 2 and leave that entry alone, so a call
// after UpdateData gives the same base values again.
void ActiveSkillData::GetData() {
  baseDamage = damage[0];
  baseCooldown = cooldown[0];
  baseSize = size[0];
  baseDuration = duration[0];
  baseSpeed = speed[0];
  baseProjectileCount = projectileCount[0];
  basePierceCount = pierceCount[0];
}

void ActiveSkillData::UpdateData() {
  // Fresh lists each time keep a second call from adding the upgrades twice.
  damage = EachLevel(maxLevel, baseDamage);
  cooldown = EachLevel(maxLevel, baseCooldown);
  size = EachLevel(maxLevel, baseSize);
  duration = EachLevel(maxLevel, baseDuration);
  speed = EachLevel(maxLevel, baseSpeed);
  projectileCount = EachLevel(maxLevel, baseProjectileCount);
  pierceCount = EachLevel(maxLevel, basePierceCount);
  for (const SkillUpgradeData& upgrade : upgrades) {
    using enum SkillUpgradeType;
    switch (upgrade.type) {
      case Damage:
        Raise(damage, upgrade.level, upgrade.value);
        break;
      case Cooldown:
        // The minus makes an upgrade shorten the wait: 20 percent of a first cooldown of 10 takes
        // 2 away.
        Raise(cooldown, upgrade.level, -cooldown[0] * upgrade.value / 100);
        break;
      case Size:
        RaiseByPart(size, upgrade);
        break;
      case Duration:
        RaiseByPart(duration, upgrade);
        break;
      case Speed:
        RaiseByPart(speed, upgrade);
        break;
      case ProjectileCount:
        // Raise needs a value of the list's own type, here a whole number.
        Raise(projectileCount, upgrade.level, engine::ToInt(upgrade.value));
        break;
      case PierceCount:
        Raise(pierceCount, upgrade.level, engine::ToInt(upgrade.value));
        break;
      case CritChance:
      case CritDamage:
        break;  // designers write these two as lists, not as upgrades
    }
  }
}

std::string ActiveSkillData::GetDesc(int level) const {
  if (level == 0) return TextOf("skillDesc_" + id);
  std::string lines;
  for (const SkillUpgradeData& upgrade : upgrades) {
    // Card level 1 is the second level, which upgrades call 2. Several upgrades of one level get a
    // line each, and a level without any gives an empty text.
    if (upgrade.level == level + 1) lines += (lines.empty() ? "" : "\n") + Describe(upgrade);
  }
  return lines;
}

std::string ActiveSkillData::Describe(const SkillUpgradeData& upgrade) const {
  const std::string type = engine::EnumName(upgrade.type), own = TextOf("skillDesc_" + id + "_" + type);
  const std::string text = own.empty() ? TextOf("skillDesc_" + type) : own;  // a skill may have its own words
  const int now = upgrade.level - 1, before = now - 1;
  switch (upgrade.type) {
    case SkillUpgradeType::Damage: {
      // Damage upgrades are written as amounts but shown as growth over the level before: from 10
      // to 15 is 50. An old damage of 0 has no percentage and shows 0.
      const float old = damage[before];
      return FillIn(text, old == 0 ? 0 : engine::ToInt((damage[now] - old) / old * 100));
    }
    case SkillUpgradeType::ProjectileCount:
      return FillIn(text, projectileCount[now] - projectileCount[before]);
    case SkillUpgradeType::PierceCount:
    case SkillUpgradeType::CritChance:
    case SkillUpgradeType::CritDamage:
      return FillIn(text, 0);
    default:
      return FillIn(text, upgrade.value);
  }
}

// ---- Passive skills and evolutions

void PassiveSkillData::OnLoaded() { CheckLevels(*this, value); }

std::string PassiveSkillData::GetDesc(int level) const { return DescribeLevels(*this, level, level); }

std::string DescribeLevels(const PassiveSkillData& skill, int first, int last) {
  float all = 0;
  for (int level = first; level <= last; level++) {
    // With totals of 5, 8 and 12, levels 1 to 2 add 3 + 4 = 7; level 0 has nothing before it and
    // counts whole.
    const float added = level == 0 ? skill.value[0] : skill.value[level] - skill.value[level - 1];
    // Rounding happens for each level before adding up. The small subtraction keeps a product just
    // over 1 from becoming 2.
    all += skill.id == "HPRegen" ? std::ceil(added * 10 - 0.001f) : added;  // 0.3 - 0.2 is a little more than 0.1
  }
  return FillIn(TextOf(skill.id == "MaxHP" ? "item_hp" : "skillDesc_" + skill.id), CalcUtils::FormatNumber(all));
}

float PassiveSkillData::GetPreviousAmount(int level, bool multiplier, bool isFirstLevel) const {
  if (level == 0 || isFirstLevel) return multiplier ? 1 : 0;
  // A total of 20 is the factor 1.2 where bonuses multiply, and plain 20 where they add up.
  return multiplier ? value[level - 1] / 100 + 1 : value[level - 1];
}

std::string EvolveSkillData::GetDesc(int) const { return FillIn(TextOf("skillDesc_" + id)); }

// ---- All skills

void SkillSettings::GetSkillIcon(SkillType type,
                                 const std::function<void(std::shared_ptr<const engine::Sprite>)>& action) const {
  // Runs once the definition is there and then asks for its sprite. It holds its own copy of the
  // action, and serves both kinds of skill because signRef is in their common base.
  const auto load = [action](const auto& skill) {
    CustomResourceManager::LoadAsset<engine::Sprite>(skill->signRef, action);
  };
  const engine::AssetRef& definition = skillsDictionary.Get(type);
  if (EntityUtils::IsEvolved(type)) {
    CustomResourceManager::LoadAsset<EvolveSkillData>(definition, load);
  } else {
    CustomResourceManager::LoadAsset<ActiveSkillData>(definition, load);
  }
}
