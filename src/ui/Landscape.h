#pragma once
#include "engine/content/AssetRef.h"
#include "engine/core/SceneObject.h"

// The landscape behind what a popup tells of: each season and each race has its own.
namespace Landscape {

// Puts another one in its place, which starts with the same timeline.
engine::SceneObject* Replace(engine::SceneObject& before, const engine::AssetRef& scene);

}  // namespace Landscape
