#pragma once
#include <string>
#include <vector>

#include "ecs/Contexts.h"
#include "engine/core/List.h"
#include "player/skills/SkillTypes.h"

struct SpellObject;

// All spells, weapons and passive skills, the element of each, and which two spells fuse into which: see the tables at
// the top of the .cpp.
namespace AllSkills {

struct Names {
  std::vector<std::string> active, evolved, passive;
};
Names OfDefinitions();

// The first or second of the two spells that fuse into an evolved one; `count` for two evolved spells that have none.
SkillType SourceOf(SkillType evolved, int index);

// What a basic spell or weapon sends out. Everything of its kind hits and leaves the screen like that, also if an
// evolved spell sends it, unless it says otherwise itself.
const SpellObject& ObjectOf(SkillType spell);

void Create(Contexts& contexts, const engine::List<SkillType>& unlocked);  // an entity for each skill of the run

}  // namespace AllSkills
