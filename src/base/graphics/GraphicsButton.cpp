#include "base/graphics/GraphicsButton.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"

COMPONENT(GraphicsButton);

void GraphicsButton::Toggle() {
  Saved<SettingsSaveData>().ToggleGraphics();
  Refresh();
}

void GraphicsButton::Refresh() {
  constexpr const char* kKeys[] = {"ui_settings_auto", "ui_settings_low", "ui_settings_high"};
  text->SetKey(kKeys[Saved<SettingsSaveData>().graphics]);
}
