#pragma once
#include <string>

#include "engine/content/AssetRef.h"
#include "engine/core/Math.h"

// What is seen for a moment and goes back to its pool by itself: dust, a burst, a flash.
namespace Effects {

void Show(const engine::AssetRef& look, engine::Vec3 place);
void ShowNamed(const std::string& name, engine::Vec3 place);  // of `visualRefs`

}  // namespace Effects
