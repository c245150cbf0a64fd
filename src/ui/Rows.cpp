#include "ui/Rows.h"

#include "engine/content/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Entrance.h"

using namespace engine;

namespace {

// On each button of a row: what the row's last filling wants to hear from it.
class RowAnswers final : public Component {
 public:
  Event<> answers;
  void Tell() { answers.RaiseSafely("row"); }
  RECORD(RowAnswers)
};
COMPONENT(RowAnswers);

}  // namespace

void Rows::Answer(SceneObject& row, const std::function<void()>& fill) {
  std::vector<std::pair<Ref<Button>, Event<>>> own;
  for (Button* button : row.GetAllInChildren<Button>(true)) {
    if (!button->Get<RowAnswers>()) button->clicked.Add(button->Object().Add<RowAnswers>(), &RowAnswers::Tell);
    own.emplace_back(button, std::exchange(button->clicked, Event<>()));
  }
  fill();
  for (auto& [button, heard] : own) {
    if (!button) continue;
    button->Get<RowAnswers>()->answers = std::move(button->clicked);
    button->clicked = std::move(heard);
  }
}

void Rows::Take(SceneObject& layout, const AssetRef& row, int count) {
  const auto original = Assets::Load<Template>(row);
  const bool wasEmpty = layout.ChildCount() == 0 || !layout.Child(0)->IsActive();
  while (layout.ChildCount() < count) original->Copy(&layout);
  for (int i = 0; i < layout.ChildCount(); i++) layout.Child(i)->SetActive(i < count);
  if (!wasEmpty) return;
  Entrance* entrance = layout.Get<Entrance>();
  (entrance ? entrance : layout.Add<Entrance>())->Play();
}
