#pragma once
#include <string>

#include "audio/game/AudioEvents.h"
#include "base/sounds/SfxManager.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"

// On what comes and goes without being a CustomPopup, such as a bag that drops down: what that sounds like. It may also
// change the mix while it is there.
class PopupAudio final : public engine::Component {
 public:
  bool playPopupOpenSound = true, playPopupCloseSound = true;
  std::string popupOpenSound = SfxManager::PopUpOpenEventName, popupCloseSound = SfxManager::PopUpCloseEventName;
  AudioEvents::Snapshots snapshotOnOpen = AudioEvents::Snapshots::None;
  AudioEvents::Snapshots snapshotOnClose = AudioEvents::Snapshots::None;  // the state when the popup opened, if known

  void OnEnable() override;
  void OnDisable() override;
  RECORD(PopupAudio, playPopupOpenSound, popupOpenSound, snapshotOnOpen, playPopupCloseSound, popupCloseSound,
         snapshotOnClose)
};
