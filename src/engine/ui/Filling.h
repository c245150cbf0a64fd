#pragma once
#include <functional>

namespace engine {

class SceneObject;

// Fills a row or cell that may have been filled before. What `fill` adds to the `clicked` of its buttons counts until
// the next time; what its own components listen to stays.
void FillAnew(SceneObject& row, const std::function<void()>& fill);

}  // namespace engine
