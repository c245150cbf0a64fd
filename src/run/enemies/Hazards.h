#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Math.h"
#include "engine/core/SharedText.h"
#include "player/config/IngameAssetRefs.h"

// What enemies and bosses put on the ground: it hurts whoever is in it, and stays.
namespace Hazards {

GameEntity& Put(engine::SharedText look, engine::AssetRef IngameAssetRefs::* body, engine::Vec3 place, double damage);

// Some tell of themselves first: the first child of their look warns, the second one is what then comes. Until that
// moment their collider is off.
void Strike(GameEntity& hazard);

}  // namespace Hazards
