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

// One that does so by itself: it warns for two and a half seconds, and is gone after the blast (`OnDeath1System`).
GameEntity& DropBomb(engine::Vec3 place, double damage, float size = 3);

}  // namespace Hazards
