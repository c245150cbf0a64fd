#include "audio/game/PopupAudio.h"

#include "audio/game/GlobalAudioHandler.h"

COMPONENT(PopupAudio);

namespace {

using Snapshots = AudioEvents::Snapshots;

void Sound(bool isOn, const std::string& eventName, Snapshots snapshot) {
  if (isOn) quellon::audio::Core::PostEvent(eventName);
  if (snapshot != Snapshots::None) (*AudioEvents::SetSnapshot)(snapshot);
}

}  // namespace

void PopupAudio::OnEnable() {
  if (const GlobalAudioHandler* const handler = GlobalAudioHandler::Instance()) {
    snapshotOnClose = handler->activeSnapshot;
  }
  Sound(playPopupOpenSound, popupOpenSound, snapshotOnOpen);
}

// What has left the mix as it was gives nothing back: a pause or a popup may have changed it meanwhile.
void PopupAudio::OnDisable() {
  Sound(playPopupCloseSound, popupCloseSound, snapshotOnOpen == Snapshots::None ? Snapshots::None : snapshotOnClose);
}
