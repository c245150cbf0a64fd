#pragma once
#include <string>

#include "engine/content/AssetRef.h"
#include "engine/core/Math.h"

// Shows dust, a burst or a flash, which returns to its pool by itself.
namespace Effects {

void Show(const engine::AssetRef& look, engine::Vec3 place);
void ShowNamed(const std::string& name, engine::Vec3 place);  // `name` is a key of `visualRefs`

}  // namespace Effects
