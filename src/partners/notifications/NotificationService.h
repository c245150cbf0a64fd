#pragma once
#include <memory>

#include "base/settings/FrameworkServices.h"
#include "engine/core/Event.h"
#include "engine/core/List.h"
#include "partners/notifications/IGameNotificationsPlatform.h"

namespace orvell {

// A notification that has neither appeared nor been cancelled.
struct PendingNotification {
  INotificationService::Notification Notification;
  bool Scheduled = false;  // the device has it; before that it waits here
};

// What the device is to tell the player while he is away. Dated notifications wait here until the game goes to the
// background: whoever plays needs none.
class NotificationService final : public INotificationService,
                                  public std::enable_shared_from_this<NotificationService> {
 public:
  // One that is due sooner after the game has gone to the background is dropped.
  static constexpr engine::TimeSpan MinimumNotificationTime{2 * engine::TimeSpan::kSecond};

  engine::Event<const PendingNotification&> LocalNotificationDelivered;  // raised while the player is in the game
  engine::Event<const PendingNotification&> LocalNotificationExpired;    // its time has passed while it waited here
  std::unique_ptr<IGameNotificationsPlatform> Platform;                  // none before Initialize: nothing happens
  engine::List<PendingNotification> PendingNotifications = engine::List<PendingNotification>::New();
  engine::List<PendingNotification> QueueNotifications = engine::List<PendingNotification>::New();  // with a delay

  engine::Task<> Initialize(std::unique_ptr<IGameNotificationsPlatform> platform);
  void Tick();  // call it once a frame
  void OnApplicationFocus(bool hasFocus);
  void ShowDue();  // on the device, also while no frames are made

  Notification CreateNotification() override;
  void ScheduleNotification(Notification notification) override;  // replaces one with the same tag
  void RegisterQueueNotification(Notification notification) override;
  void CancelNotification(int id) override;
  void CancelAllNotifications() override;  // cancels all but those with a delay
  engine::Task<bool> RequestAuthorization() override;

 private:
  void GoToBackground();
  void ComeBack();
  void DropWhatIsDueSoon();
  void HandOver(PendingNotification& pending);
  void OnNotificationReceived(int id);

  bool inForeground = true, isInitialized = false;
  int lastId = 0;
};

}  // namespace orvell
