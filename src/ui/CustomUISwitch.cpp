#include "ui/CustomUISwitch.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"

COMPONENT(CustomUISwitch);

void CustomUISwitch::Start() {
  UpdateSwitchState();
  AnimateButton().Complete();
}

void CustomUISwitch::UpdateSwitchState() {
  const auto& settings = Saved<SettingsSaveData>();
  switch (switchType) {
    case SwitchType::SOUND:
      switchOn = !settings.soundMuted;
      break;
    case SwitchType::MUSIC:
      switchOn = !settings.musicMuted;
      break;
    case SwitchType::HAPTIC:
      switchOn = !settings.hapticDisabled;
      break;
    case SwitchType::JOYSTICK:
      switchOn = !settings.joystickDisabled;
      break;
  }
}

void CustomUISwitch::OnSwitchButtonClicked() {
  auto& settings = Saved<SettingsSaveData>();
  switch (switchType) {
    case SwitchType::SOUND:
      settings.ToggleSound(switchOn);
      break;
    case SwitchType::MUSIC:
      settings.ToggleMusic(switchOn);
      break;
    case SwitchType::HAPTIC:
      settings.ToggleHaptic(switchOn);
      break;
    case SwitchType::JOYSTICK:
      settings.ToggleJoystick(switchOn);
      break;
  }
  settings.SetDirty();
  UpdateSwitchState();
  AnimateButton();
}

engine::Tween CustomUISwitch::AnimateButton() {
  text->Show(switchOn ? "ui_on" : "ui_off");
  if (iconOffSprite.IsValid()) icon->SetPicture(switchOn ? iconOnSprite : iconOffSprite);
  return Get<engine::Timelines>()->Play(switchOn ? "on" : "off");
}
