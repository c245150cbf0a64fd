#pragma once
#include "engine/content/Action.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"

ENUM(SwitchType, SOUND, MUSIC, HAPTIC, JOYSTICK)

// On a kit/switch: one of the player's settings. The template's "on" and "off" move the knob.
class CustomUISwitch final : public engine::Component {
 public:
  SwitchType switchType = SwitchType::SOUND;
  engine::Ref<engine::Text> text;  // says ON or OFF
  engine::Ref<engine::Image> icon;
  engine::AssetRef iconOnSprite, iconOffSprite;  // empty: the icon doesn't change

  bool switchOn = true;
  void OnSwitchButtonClicked();
  void UpdateSwitchState();  // shows the present setting
  void Start() override;
  RECORD(CustomUISwitch, switchType, text, icon, iconOnSprite, iconOffSprite)
  ACTIONS(CustomUISwitch, OnSwitchButtonClicked)

 private:
  engine::Tween AnimateButton();
};
