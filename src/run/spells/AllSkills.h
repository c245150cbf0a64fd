#pragma once
#include <string>
#include <vector>

#include "ecs/Contexts.h"
#include "engine/core/List.h"
#include "player/skills/SkillTypes.h"

struct SpellObject;

// Which spells, weapons and passive skills there are, the element of each, and which two spells become one: the tables
// stand at the top of the .cpp.
namespace AllSkills {

struct Names {
  std::vector<std::string> active, evolved, passive;
};
Names OfDefinitions();

// The spell that an evolved one has for its first or second source; `count` for the two that have none.
SkillType SourceOf(SkillType evolved, int index);

// What a basic spell or weapon sends out: all that is of its kind hits and goes like that. One that says nothing for
// others.
const SpellObject& ObjectOf(SkillType spell);

void Create(Contexts& contexts, const engine::List<SkillType>& unlocked);  // an entity for each that a run may have

}  // namespace AllSkills
