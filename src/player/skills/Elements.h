#pragma once
#include "engine/content/AssetRef.h"
#include "player/skills/SkillTypes.h"

// What a run knows of its spells, for menus: it is written there.
SkillCategory ElementOf(SkillType spell);
engine::AssetRef TileOf(SkillType spell);  // behind its picture on cards, in the colour of its element
