#pragma once
#include "base/save/Savable.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/data/Record.h"

// The player's options.
class SettingsSaveData : public Savable {
 public:
  bool hapticDisabled = true;
  bool musicMuted = false;
  bool joystickDisabled = false;
  bool soundMuted = false;
  int graphics = 0;                   // 0 automatic, 1 low, 2 high
  int sorting = 0;                    // of the inventory: 0 by rarity, 1 by level, 2 by slot
  int lastSavedQualitySettings = -1;  // the engine's level, as the frame-rate control left it

  // Raised before a switch changes, with its new value.
  static inline engine::Static<engine::Event<bool>> OnToggleSound, OnToggleMusic;

  void ToggleSound(bool mute);
  void ToggleMusic(bool mute);
  void ToggleHaptic(bool disable) { hapticDisabled = disable, SetDirty(); }
  void ToggleJoystick(bool disable) { joystickDisabled = disable, SetDirty(); }
  void ToggleGraphics();  // selects the next graphics quality
  void ToggleSorting();

  void OnFirstLoad() override;
  void OnEveryLoad() override;
  void OnPreSave() override;

  RECORD(SettingsSaveData, hapticDisabled, musicMuted, joystickDisabled, soundMuted, graphics, sorting,
         lastSavedQualitySettings)
};
