#include "engine/ui/Filling.h"

#include <utility>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/ui/Button.h"

namespace engine {
namespace {

// On each button of a row: what the row's last filling wants to hear from it.
class FilledButton final : public Component {
 public:
  Event<> answers;
  void Tell() { answers.RaiseSafely("filled button"); }
  RECORD(FilledButton)
};
COMPONENT(FilledButton);

}  // namespace

void FillAnew(SceneObject& row, const std::function<void()>& fill) {
  struct Own {
    Ref<Button> button;
    Event<> heard;
  };
  std::vector<Own> own;
  for (Button* button : row.GetAllInChildren<Button>(true)) {
    if (!button->Get<FilledButton>()) button->clicked.Add(button->Object().Add<FilledButton>(), &FilledButton::Tell);
    own.push_back({button, std::exchange(button->clicked, {})});
  }
  const auto giveBack = [&own] {
    for (auto& [button, heard] : own) {
      if (!button) continue;
      button->Get<FilledButton>()->answers = std::move(button->clicked);
      button->clicked = std::move(heard);
    }
  };
  try {
    fill();
  } catch (...) {
    giveBack();
    throw;
  }
  giveBack();
}

}  // namespace engine
