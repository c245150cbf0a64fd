#include "audio/engine/debugger/RuntimeDebugger.h"

#include <imgui.h>

#include "audio/engine/debugger/SummaryViewer.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Static.h"
#include "engine/debug/Overlay.h"

namespace quellon::audio {
namespace {

engine::Static<engine::Ref<RuntimeDebugger>> window;

}  // namespace

bool RuntimeDebugger::IsShown() { return *window; }

void RuntimeDebugger::ShowWindow() {
  if (*window) return;
  engine::SceneObject* const object = engine::SceneObject::Make("Runtime Audio Debugger");
  engine::Scene::KeepAlways(object);
  window = object->Add<RuntimeDebugger>();
}

void RuntimeDebugger::OnEnable() { engine::Overlay::OnDraw().Add(this, &RuntimeDebugger::Draw); }
void RuntimeDebugger::OnDisable() { engine::Overlay::OnDraw().RemoveAll(this); }

void RuntimeDebugger::Draw() {
  ImGui::SetNextWindowPos({0, 0});
  ImGui::SetNextWindowSize(ImGui::GetIO().DisplaySize);
  ImGui::PushStyleColor(ImGuiCol_WindowBg, {0.1f, 0.2f, 0.1f, 1});
  bool isOpen = true;
  constexpr int kFixed = ImGuiWindowFlags_NoMove | ImGuiWindowFlags_NoResize | ImGuiWindowFlags_NoCollapse;
  if (ImGui::Begin("Runtime Debugger", &isOpen, kFixed | ImGuiWindowFlags_HorizontalScrollbar)) {
    if (ImGui::Button("Close")) isOpen = false;
    SummaryViewer::ShowView();
  }
  ImGui::End();
  ImGui::PopStyleColor();
  if (!isOpen) Object().Destroy();
}

}  // namespace quellon::audio
