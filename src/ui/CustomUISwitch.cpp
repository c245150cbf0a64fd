#include "ui/CustomUISwitch.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"

COMPONENT(CustomUISwitch);

namespace {

struct Setting {
  bool SettingsSaveData::* isOff;
  void (SettingsSaveData::*turnOff)(bool);
};
constexpr Setting kSettings[] = {  // by SwitchType
    {&SettingsSaveData::soundMuted, &SettingsSaveData::ToggleSound},
    {&SettingsSaveData::musicMuted, &SettingsSaveData::ToggleMusic},
    {&SettingsSaveData::hapticDisabled, &SettingsSaveData::ToggleHaptic},
    {&SettingsSaveData::joystickDisabled, &SettingsSaveData::ToggleJoystick}};

const Setting& SettingOf(SwitchType type) { return kSettings[static_cast<size_t>(type)]; }

}  // namespace

void CustomUISwitch::Start() {
  UpdateSwitchState();
  AnimateButton().Complete();
}

void CustomUISwitch::UpdateSwitchState() { switchOn = !(Saved<SettingsSaveData>().*SettingOf(switchType).isOff); }

void CustomUISwitch::OnSwitchButtonClicked() {
  (Saved<SettingsSaveData>().*SettingOf(switchType).turnOff)(switchOn);
  UpdateSwitchState();
  AnimateButton();
}

engine::Tween CustomUISwitch::AnimateButton() {
  text->Show(switchOn ? "ui_on" : "ui_off");
  if (iconOffSprite.IsValid()) icon->SetPicture(switchOn ? iconOnSprite : iconOffSprite);
  return Get<engine::Timelines>()->Play(switchOn ? "on" : "off");
}
