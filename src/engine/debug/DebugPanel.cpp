#include "engine/debug/DebugPanel.h"

#include <imgui.h>

#include <algorithm>

#include "engine/core/Guard.h"
#include "engine/core/Static.h"
#include "engine/debug/Overlay.h"

namespace engine {
namespace {

using Option = DebugOptions::Option;

struct State {
  std::vector<std::shared_ptr<const DebugOptions>> sets;
  bool isOpen = false;
};
Static<State> state;

constexpr size_t kRoomToType = 256;

constexpr ImGuiDataType KindOf(int64_t) { return ImGuiDataType_S64; }
constexpr ImGuiDataType KindOf(float) { return ImGuiDataType_Float; }
constexpr ImGuiDataType KindOf(double) { return ImGuiDataType_Double; }

void EditChoice(const Option& option, const std::string& chosen) {
  if (!ImGui::BeginCombo(option.name.c_str(), chosen.c_str())) return;
  for (const auto& [name, value] : option.names->Values()) {
    if (ImGui::Selectable(name.c_str(), name == chosen)) option.set(name);
  }
  ImGui::EndCombo();
}

void Edit(const Option& option, const Json& value) {
  const char* name = option.name.c_str();
  if (option.names) return EditChoice(option, value.AsText());
  if (value.IsBool()) {
    bool flag = value.AsBool();
    if (ImGui::Checkbox(name, &flag)) option.set(flag);
  } else if (value.IsText()) {
    std::string text = value.AsText();
    text.resize(text.size() + kRoomToType);
    if (ImGui::InputText(name, text.data(), text.size(), ImGuiInputTextFlags_EnterReturnsTrue))
      option.set(text.c_str());
  }
  value.VisitNumber([&](auto number) {
    const decltype(number) step = 1;
    if (ImGui::InputScalar(name, KindOf(number), &number, &step)) option.set(number);
  });
}

void DrawOption(const Option& option) {
  if (option.run) {
    if (ImGui::Button(option.name.c_str())) Guarded(option.name, option.run);
    return;
  }
  Json value;
  try {
    value = option.get();
  } catch (const std::exception&) {
    return ImGui::TextDisabled("%s", option.name.c_str());  // what the option belongs to isn't there now
  }
  Guarded(option.name, [&] { Edit(option, value); });
}

void DrawSet(const DebugOptions& set) {
  std::string_view category;
  bool isUnfolded = false;
  for (const Option& option : set.All()) {
    if (option.category != category) {
      category = option.category;
      isUnfolded = ImGui::CollapsingHeader(option.category.c_str());
    }
    if (isUnfolded) DrawOption(option);
  }
}

void Draw() {
  const ImVec2 screen = ImGui::GetIO().DisplaySize;
  if (!state->isOpen) {
    ImGui::SetNextWindowPos({0, screen.y * 0.25f});
    ImGui::Begin("open", nullptr, ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_AlwaysAutoResize);
    state->isOpen = ImGui::Button("Debug");
    ImGui::End();
    return;
  }
  ImGui::SetNextWindowPos({0, screen.y * 0.1f}, ImGuiCond_Once);
  ImGui::SetNextWindowSize({screen.x * 0.75f, screen.y * 0.6f}, ImGuiCond_Once);
  if (ImGui::Begin("Debug", &state->isOpen)) {
    ImGui::PushItemWidth(ImGui::GetWindowWidth() * 0.45f);
    const auto sets = state->sets;
    for (const auto& set : sets) {
      ImGui::PushID(set.get());
      DrawSet(*set);
      ImGui::PopID();
    }
    ImGui::PopItemWidth();
  }
  ImGui::End();
}

}  // namespace

void DebugPanel::Allow() { Overlay::OnDraw().Add(Draw); }

const std::vector<std::shared_ptr<const DebugOptions>>& DebugPanel::All() { return state->sets; }
void DebugPanel::Add(std::shared_ptr<const DebugOptions> options) { state->sets.push_back(std::move(options)); }
void DebugPanel::Remove(const std::shared_ptr<const DebugOptions>& options) { std::erase(state->sets, options); }

}  // namespace engine
