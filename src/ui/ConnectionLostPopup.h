#pragma once
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"
#include "ui/CustomPopup.h"

// Shown while the device has no network. Whoever asks to try again waits here until there is one, for nine seconds.
class ConnectionLostPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Timelines> connectionLost, reconnecting;  // kit/pages: one of them is seen
  engine::Ref<engine::Text> countdownText, reconnectText;

  void Open() override;
  void Close() override;
  void Retry();
  RECORD_OF(ConnectionLostPopup, CustomPopup, connectionLost, reconnecting, countdownText, reconnectText)
  ACTIONS_OF(ConnectionLostPopup, CustomPopup, Retry)

 private:
  void ShowDots(int count);
  engine::Task<> Reconnect();
  engine::Task<> retrying;
};
