#pragma once
#include "base/settings/FrameworkTypes.h"
#include "engine/core/Event.h"

namespace orvell {

// The device's own part in notifications: it shows them when they are due, whatever the game does then. All have ids.
class IGameNotificationsPlatform {
 public:
  virtual ~IGameNotificationsPlatform() = default;
  engine::Event<int> NotificationReceived;  // raised when the notification with this id appears

  virtual void ScheduleNotification(const IGameNotification& notification) = 0;  // without a date it appears at once
  virtual void CancelNotification(int id) = 0;                                   // also removes one that has appeared
  virtual void CancelAllNotifications() = 0;
  virtual void ShowDue() = 0;  // asked again and again, also while the game is minimised
};

}  // namespace orvell
