#pragma once

namespace engine {
class SceneObject;
}

// Whether one of the rewards there is being explained. A popup that any tap closes asks when a finger comes: who only
// closes the tooltip stays.
bool HasOpenTip(const engine::SceneObject& rewards);
