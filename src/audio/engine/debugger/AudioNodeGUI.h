#pragma once
#include <functional>
#include <string>

#include "audio/engine/debugger/Describer.h"

namespace quellon::audio {

// Draws rows about nodes into an open debug window.
class AudioNodeGUI {
 public:
  static void ShowParameterDescriptionBox(const std::string& text);
  template <class Parameter>
  static void ShowDescriptionFor(Parameter parameter, AudioNode& node, const ControlModes& modes) {
    ShowParameterDescriptionBox(Describer::GetDescriptionBoxTextFor(node, modes, parameter));
  }
  static void ShowWarningTextOrButton(const std::string& text, const std::function<void()>& optionalButtonAction = {});
  static bool ShowSectionGap(bool foldValue, const std::string& titleText,
                             const std::function<void()>& addHeaderControls = {});  // true while the row is unfolded
};

// Parent of a sound that is played from a debug window; destroyed when the sound has ended.
class AudioNodeDebugProxy final : public engine::Component {
 public:
  void Update() override;
};

}  // namespace quellon::audio
