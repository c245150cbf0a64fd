#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Math.h"
#include "engine/core/SharedText.h"
#include "player/config/IngameAssetRefs.h"

// What enemies and bosses put on the ground: it stays there and hurts a hero who stands in it.
namespace Hazards {

// `look` is one of the `visualRefs` in assets/settings/game.json, `body` one of the physics templates named in the same
// file.
GameEntity& Put(engine::SharedText look, engine::AssetRef IngameAssetRefs::* body, engine::Vec3 place, double damage);

// Some hazards warn before they hurt: a part of their look called "warning" is seen first, which one called "fill"
// fills up, then the one called "blow". Until then their collider is off.
void Fill(const GameEntity& hazard, engine::Vec3 part);
void Strike(GameEntity& hazard);

// A bomb needs no more care: it warns for two and a half seconds, and is gone after the blast (`OnDeath1System`).
GameEntity& DropBomb(engine::Vec3 place, double damage, float size = 3);

}  // namespace Hazards
