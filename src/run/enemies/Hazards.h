#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Math.h"
#include "engine/core/SharedText.h"
#include "player/config/IngameAssetRefs.h"

// What enemies and bosses put on the ground: it hurts whoever is in it, and stays.
namespace Hazards {

// What it looks like is one of the `visualRefs` in assets/settings/game.json, its body another thing that is named
// there.
GameEntity& Put(engine::SharedText look, engine::AssetRef IngameAssetRefs::* body, engine::Vec3 place, double damage);

// Some tell of themselves first: the first child of their look warns, and its own first child fills it up. The second
// one is what then comes. Until that moment their collider is off.
void Fill(const GameEntity& hazard, engine::Vec3 part);
void Strike(GameEntity& hazard);

// One that does so by itself: it warns for two and a half seconds, and is gone after the blast (`OnDeath1System`).
GameEntity& DropBomb(engine::Vec3 place, double damage, float size = 3);

}  // namespace Hazards
