#include "audio/engine/debugger/Report.h"

#include <imgui.h>

namespace quellon::audio {
namespace {

ImVec4 Of(const engine::Color& color) { return {color.r, color.g, color.b, color.a}; }

void Draw(const Report::LineItem& item) {
  ImGui::PushStyleColor(ImGuiCol_Text, Of(item.Color));
  if (item.ButtonAction) {
    if (ImGui::SmallButton(item.Text.c_str())) item.ButtonAction();
  } else {
    ImGui::TextUnformatted(item.Text.c_str());
  }
  ImGui::PopStyleColor();
  if (!item.Tooltip.empty() && ImGui::IsItemHovered()) ImGui::SetTooltip("%s", item.Tooltip.c_str());
}

}  // namespace

bool ShowFoldout(bool isOpen, const std::string& label, const engine::Color& textColor,
                 const std::function<void()>& drawBeforeEndLine) {
  ImGui::PushID(label.c_str());
  if (ImGui::ArrowButton("fold", isOpen ? ImGuiDir_Down : ImGuiDir_Right)) isOpen = !isOpen;
  ImGui::SameLine();
  ImGui::TextColored(Of(textColor), "%s", label.c_str());
  if (drawBeforeEndLine) {
    ImGui::SameLine();
    drawBeforeEndLine();
  }
  ImGui::PopID();
  return isOpen;
}

void Report::ShowLine(const std::vector<LineItem>& items) {
  for (size_t i = 0; i < items.size(); i++) {
    if (i > 0) text += '\t';
    if (!items[i].ButtonAction) text += items[i].Text;
  }
  text += '\n';
  if (!IsVisible()) return;
  float place = ImGui::GetCursorPosX();
  for (size_t i = 0; i < items.size(); i++) {
    if (i > 0) ImGui::SameLine(items[i - 1].Width ? place += *items[i - 1].Width : 0);
    ImGui::PushID(static_cast<int>(i));
    Draw(items[i]);
    ImGui::PopID();
  }
}

void Report::AddReportFoldout(bool& isOpen, const std::string& title, const engine::Color& textColor,
                              const std::function<void()>& drawBeforeEndLine) {
  text += '\n' + title + '\n';
  if (IsVisible()) isOpen = ShowFoldout(isOpen, title, textColor, drawBeforeEndLine);
  sections.push_back(isOpen);
  if (!isOpen) closedSections++;
}

void Report::EndReportFoldout() {
  if (sections.empty()) return;
  if (!sections.back()) closedSections--;
  sections.pop_back();
}

}  // namespace quellon::audio
