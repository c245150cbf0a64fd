#pragma once
#include <memory>
#include <string>

#include "engine/core/Error.h"
#include "player/skills/SkillData.h"

class GameEntity;

// All skills that a run can have, by the id in the `Name` of their entities.
struct GameConfigData {
  template <class T>
  using SkillsById = engine::Map<std::string, std::shared_ptr<const T>>;

  SkillsById<ActiveSkillData> activeSkillDatas = SkillsById<ActiveSkillData>::New();
  SkillsById<PassiveSkillData> passiveSkillDatas = SkillsById<PassiveSkillData>::New();
  SkillsById<EvolveSkillData> evolveSkillDatas = SkillsById<EvolveSkillData>::New();

  template <class T>
  static const T& Get(const SkillsById<T>& skills, const std::string& id) {
    const auto* skill = skills.Find(id);
    if (!skill) throw engine::Error("the skill " + id + " has no definition");
    return **skill;
  }
  const SkillData& GetLearned(const std::string& id) const {  // a skill of any kind
    if (const auto* active = activeSkillDatas.Find(id)) return **active;
    if (const auto* evolved = evolveSkillDatas.Find(id)) return **evolved;
    return Get(passiveSkillDatas, id);
  }
  static const SkillData& Of(const GameEntity& skill);  // the skill's data in the present run
};
