#pragma once
#include "ecs/Contexts.h"
#include "engine/content/AssetRef.h"
#include "engine/core/Math.h"

// Shows where an enemy will strike: a shape on the ground that its first child fills up until then. It belongs to the
// entity that strikes (`SkillTargetObject`), and ends with it.
namespace Warnings {

void Show(GameEntity& attacker, const engine::AssetRef& look, engine::Vec3 place, float size = 1);
void Fill(const GameEntity& attacker, float part);
void Hide(GameEntity& attacker);

}  // namespace Warnings
