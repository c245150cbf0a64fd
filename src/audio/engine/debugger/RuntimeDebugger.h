#pragma once
#include "engine/core/Component.h"

namespace quellon::audio {

// A window over the whole screen that shows what the audio engine does. Core::ShowRuntimeDebugger opens it; in the game
// that is an option of the debug panel.
class RuntimeDebugger final : public engine::Component {
 public:
  static void ShowWindow();
  static bool IsShown();

  void OnEnable() override;
  void OnDisable() override;

 private:
  void Draw();
};

}  // namespace quellon::audio
