#pragma once
#include "ecs/Contexts.h"
#include "engine/content/AssetRef.h"
#include "engine/core/Math.h"

// Shows where an enemy will strike: a shape on the ground that its part called "fill" fills up until then. It belongs
// to the entity that strikes (`SkillTargetObject`), and ends with it.
namespace Warnings {

void Show(GameEntity& attacker, const engine::AssetRef& look, engine::Vec3 place, float size = 1);
void Fill(const GameEntity& attacker, float part);
void Hide(GameEntity& attacker);

// What is called so in a look. Designers may put other parts before it; without it the error names the look's file.
engine::SceneObject& PartOf(const engine::SceneObject& look, std::string_view name);

}  // namespace Warnings
