#pragma once
#include <string>

#include "audio/game/AudioEvents.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"

// On a popup's top object: what its coming and going sounds like.
class PopupAudio final : public engine::Component {
 public:
  bool playPopupOpenSound = true, playPopupCloseSound = true;
  std::string popupOpenSound = "ui_gen_popup_open", popupCloseSound = "ui_gen_popup_close";
  AudioEvents::Snapshots snapshotOnOpen = AudioEvents::Snapshots::None;
  AudioEvents::Snapshots snapshotOnClose = AudioEvents::Snapshots::None;  // the state when the popup opened, if known

  void OnEnable() override;
  void OnDisable() override;
  RECORD(PopupAudio, playPopupOpenSound, popupOpenSound, snapshotOnOpen, playPopupCloseSound, popupCloseSound,
         snapshotOnClose)
};
