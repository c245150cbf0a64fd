#pragma once
#include <functional>
#include <string>

#include "audio/engine/debugger/Describer.h"

namespace quellon::audio {

// Rows of an inspector of nodes; within a window.
class AudioNodeGUI {
 public:
  static void ShowParameterDescriptionBox(const std::string& text);
  template <class Parameter>
  static void ShowDescriptionFor(Parameter parameter, AudioNode& node, const ControlModes& modes) {
    ShowParameterDescriptionBox(Describer::GetDescriptionBoxTextFor(node, modes, parameter));
  }
  static void ShowWarningTextOrButton(const std::string& text, const std::function<void()>& optionalButtonAction = {});
  static bool ShowSectionGap(bool foldValue, const std::string& titleText,
                             const std::function<void()>& addHeaderControls = {});  // whether it is open now
};

// Above the emitter of a sound that an inspector lets hear: goes when that has ended.
class AudioNodeDebugProxy final : public engine::Component {
 public:
  void Update() override;
};

}  // namespace quellon::audio
