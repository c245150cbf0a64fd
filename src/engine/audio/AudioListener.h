#pragma once
#include "engine/core/Component.h"

namespace engine {

// Where the player hears from. The one that was enabled last counts; without any, all sounds are as near as can be.
class AudioListener final : public Component {
 public:
  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace engine
