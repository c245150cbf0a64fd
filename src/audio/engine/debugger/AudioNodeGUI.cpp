#include "audio/engine/debugger/AudioNodeGUI.h"

#include <imgui.h>

#include "audio/engine/debugger/Report.h"
#include "audio/engine/playback/AudioEmitter.h"

namespace quellon::audio {

void AudioNodeGUI::ShowParameterDescriptionBox(const std::string& text) { ImGui::TextWrapped("%s", text.c_str()); }

void AudioNodeGUI::ShowWarningTextOrButton(const std::string& text, const std::function<void()>& optionalButtonAction) {
  Report().ShowLine({{.Text = text,
                      .Color = Palette::GetTextColor(Palette::Highlight::Warning),
                      .ButtonAction = optionalButtonAction}});
}

bool AudioNodeGUI::ShowSectionGap(bool foldValue, const std::string& titleText,
                                  const std::function<void()>& addHeaderControls) {
  ImGui::Spacing();
  ImGui::Separator();
  ImGui::Spacing();
  return ShowFoldout(foldValue, titleText, Palette::GetTextColor(Palette::Highlight::Neutral), addHeaderControls);
}

void AudioNodeDebugProxy::Update() {
  const auto* const emitter = Object().GetInChildren<AudioEmitter>();
  if (!emitter || emitter->IsStopped()) Object().Destroy();
}

}  // namespace quellon::audio
