#include "run/bosses/BossCheck.h"

#include <fmt/format.h>

#include <algorithm>

#include "audio/game/SoundCheck.h"
#include "engine/content/Assets.h"
#include "run/state/EnemyDataSO.h"

using engine::Assets;
using engine::Json;

namespace {

using Tell = std::function<void(const std::string& what)>;

// With one of these numbers at 0 a boss would throw nothing, never stop throwing, or throw what nobody sees.
bool MustBeMoreThanZero(std::string_view name) {
  constexpr std::string_view kNames[] = {"cooldown", "shots", "size",    "speed",  "gap",
                                         "volleys",  "zones", "seconds", "flocks", "pieces"};
  return std::ranges::find(kNames, name) != std::end(kNames);
}

// A boss whose file leaves out one of these values does what most bosses do.
bool MayBeLeftOut(std::string_view name) {
  constexpr std::string_view kNames[] = {"lifetime", "opening", "around", "bounces",
                                         "times",    "beams",   "swing",  "trail"};
  return std::ranges::find(kNames, name) != std::end(kNames);
}

constexpr double kMostDamage = 3;  // the most that one attack may do, as a part of the boss's own damage

// Of two numbers the first is the smaller one.
bool IsMoreThanZero(const Json& value) {
  if (value.IsList()) return !value.AsList().empty() && IsMoreThanZero(value.AsList()[0]);
  return !value.IsNumber() || value.AsNumber() > 0;
}

// A number that is missing would silently be 0.
void CheckValues(const engine::RecordInfo& record, const Json& given, const std::string& place, const Tell& tell) {
  for (const engine::FieldInfo& field : record.Fields()) {
    const std::string name = place + "." + field.key;
    const Json* value = given.Find(field.key);
    if (!value) {
      if (!MayBeLeftOut(field.key)) tell(name + " is missing");
    } else if (field.type->record) {
      CheckValues(*field.type->record(), *value, name, tell);
    } else if (MustBeMoreThanZero(field.key) && !IsMoreThanZero(*value)) {
      tell(name + " must be more than 0");
    } else if (std::string_view(field.key) == "damage" && value->IsNumber() && value->AsNumber() > kMostDamage) {
      tell(fmt::format("{} must be at most {}, not {}", name, kMostDamage, value->AsNumber()));
    } else if (std::string_view(field.key) == "sound" && !IsAnswered(value->AsText())) {
      tell(name + ": no sound answers '" + value->AsText() + "'");
    }
  }
}

void CheckBoss(const EnemyDataSO& boss, const std::string& path, const Tell& tell) {
  const Json texts = Json::Parse(Assets::ReadText("texts/enUS"), true);
  const std::string name = "ui_boss_" + boss.nameStr;  // the name on the boss's health bar
  if (!texts.Find("texts")->Find(name)) tell("texts/enUS has no '" + name + "'");
  std::vector<std::string> names;
  if (boss.basicAttack != BasicAttack::NONE) names.push_back(engine::EnumName(boss.basicAttack));
  for (const EnemySkill skill : boss.skills) names.push_back(engine::EnumName(skill));
  const Json fields = Assets::ReadFields(path);
  const Json* attacks = fields.Find("attacks");
  for (const std::string& name : names) {
    if (!attacks || !attacks->Find(name)) tell("attacks." + name + " is missing");
  }
  if (!Json::Parse(Assets::ReadText(path), true).Find("attacks")) return;  // the boss that it copies is checked itself
  for (const auto& [name, values] : attacks->AsObject()) {
    const engine::FieldInfo* field = BossValues::Record().FindKey(name);
    if (field) CheckValues(*field->type->record(), values, "attacks." + name, tell);
  }
}

}  // namespace

std::vector<std::string> CheckBosses() {
  std::vector<std::string> faults;
  for (const std::string& path : Assets::Below("enemies/kinds")) {
    const Tell tell = [&](const std::string& what) {
      faults.push_back(Assets::Folder() + "/" + path + ".json: " + what);
    };
    try {
      const auto kind = Assets::Load<EnemyDataSO>(path);
      if (kind->type == EnemyType::BOSS) CheckBoss(*kind, path, tell);
    } catch (const engine::Error&) {
      // The check of single files reports a file that can't be read.
    }
  }
  return faults;
}
