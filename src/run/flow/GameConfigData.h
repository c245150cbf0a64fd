#pragma once
#include <memory>
#include <string>

#include "player/skills/SkillData.h"

// All skills that a run can have, by the id in the `Name` of their entities.
struct GameConfigData {
  template <class T>
  using SkillsById = engine::Map<std::string, std::shared_ptr<const T>>;

  SkillsById<ActiveSkillData> activeSkillDatas = SkillsById<ActiveSkillData>::New();
  SkillsById<PassiveSkillData> passiveSkillDatas = SkillsById<PassiveSkillData>::New();
  SkillsById<EvolveSkillData> evolveSkillDatas = SkillsById<EvolveSkillData>::New();
};
