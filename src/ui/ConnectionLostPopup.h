#pragma once
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"
#include "ui/CustomPopup.h"

// Shown while the device has no network. "Try again" waits up to nine seconds for one.
class ConnectionLostPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Timelines> connectionLost, reconnecting;  // parts of a kit/pages, which shows one of them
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
