#include "audio/game/PopupAudio.h"

#include "audio/game/GlobalAudioHandler.h"

COMPONENT(PopupAudio);

namespace {

void Sound(bool isOn, const std::string& eventName, AudioEvents::Snapshots snapshot) {
  if (isOn) quellon::audio::Core::PostEvent(eventName);
  if (snapshot != AudioEvents::Snapshots::None) (*AudioEvents::SetSnapshot)(snapshot);
}

}  // namespace

void PopupAudio::OnEnable() {
  if (const GlobalAudioHandler* const handler = GlobalAudioHandler::Instance()) {
    snapshotOnClose = handler->activeSnapshot;
  }
  Sound(playPopupOpenSound, popupOpenSound, snapshotOnOpen);
}

void PopupAudio::OnDisable() { Sound(playPopupCloseSound, popupCloseSound, snapshotOnClose); }
