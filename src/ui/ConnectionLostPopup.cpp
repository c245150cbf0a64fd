#include "ui/ConnectionLostPopup.h"

#include "base/settings/OrvellFramework.h"
#include "base/texts/LanguageManager.h"
#include "engine/core/SceneObject.h"

using orvell::OrvellFramework;

COMPONENT(ConnectionLostPopup);

namespace {

constexpr int kSeconds = 9;

}  // namespace

void ConnectionLostPopup::Open() {
  retrying.Cancel();
  reconnecting->Object().SetActive(false);
  connectionLost->Play("fromLeft").Complete();
  CustomPopup::Open();
}

void ConnectionLostPopup::Close() {
  CustomPopup::Close();
  retrying.Cancel();
}

void ConnectionLostPopup::Retry() {
  if (OrvellFramework::HasInternetReachability()) return Close();
  connectionLost->Play("toLeft");
  reconnecting->Play("fromRight");
  retrying = Reconnect();
}

// Always lays out three dots and hides some, or the text would jump.
void ConnectionLostPopup::ShowDots(int count) {
  reconnectText->SetText(LanguageManager::GetString("ui_try_reconnect") + "...");
  reconnectText->visible = reconnectText->CharacterCount() - 3 + count;
}

engine::Task<> ConnectionLostPopup::Reconnect() {
  for (int countdown = kSeconds; countdown > 0; countdown--) {
    countdownText->SetText("00:0" + std::to_string(countdown));
    countdownText->Need<engine::Timelines>()->Play("beat");
    ShowDots((kSeconds - countdown) % 3 + 1);
    co_await engine::WaitSecondsUnscaled(1);
    if (OrvellFramework::HasInternetReachability()) co_return Close();
  }
  reconnecting->Play("toRight");
  connectionLost->Play("fromLeft");
}
