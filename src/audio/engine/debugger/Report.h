#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "audio/engine/debugger/Palette.h"

namespace quellon::audio {

// Lines that are drawn, and written at the same time for whoever copies them. What stands in a closed section is only
// written. Drawing belongs into a receiver of engine::Overlay::OnDraw.
class Report {
 public:
  struct LineItem {
    std::string Text, Tooltip;
    engine::Color Color = Palette::GetTextColor(Palette::Highlight::Neutral);
    std::function<void()> ButtonAction;  // makes the entry a button; text copies leave it out
    std::optional<float> Width;          // distance from here to the row's next entry
  };

  explicit Report(bool isDrawn = true) : isDrawn(isDrawn) {}

  const std::string& Text() const { return text; }
  void AddTextWithoutDrawing(std::string_view added) { text += added; }
  void ShowLine(const std::vector<LineItem>& items);
  void ShowLine(const std::string& line) { ShowLine({LineItem{.Text = line}}); }
  void AddReportFoldout(bool& isOpen, const std::string& title, const engine::Color& textColor,
                        const std::function<void()>& drawBeforeEndLine = {});
  void EndReportFoldout();
  void AddReportSectionGap() { ShowLine(""); }

 private:
  bool IsVisible() const { return isDrawn && closedSections == 0; }

  std::string text;
  bool isDrawn;
  std::vector<bool> sections;
  int closedSections = 0;
};

// One row with an arrow. Returns whether it is open now.
bool ShowFoldout(bool isOpen, const std::string& label, const engine::Color& textColor,
                 const std::function<void()>& drawBeforeEndLine = {});

}  // namespace quellon::audio
