#include "base/graphics/GraphicsButton.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"

COMPONENT(GraphicsButton);

namespace {

constexpr float kSlide = 0.2f;  // seconds

}  // namespace

void GraphicsButton::Choose(int choice) {
  auto& settings = Saved<SettingsSaveData>();
  for (int i = 0; i < choices.Count() && settings.graphics != choice; i++) settings.ToggleGraphics();
  Refresh(kSlide);
}

void GraphicsButton::Toggle() {
  Saved<SettingsSaveData>().ToggleGraphics();
  Refresh(kSlide);
}

void GraphicsButton::Refresh(float seconds) {
  const int chosen = Saved<SettingsSaveData>().graphics;
  for (int i = 0; i < choices.Count(); i++) choices[i]->color = i == chosen ? engine::Color() : quiet;
  const engine::Vec2 place = choices[chosen]->GetRect().AnchoredPosition();
  engine::MoveAnchored(light, {place.x, light->AnchoredPosition().y}, seconds).Unscaled();
}
