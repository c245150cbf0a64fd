#pragma once
#include "engine/core/List.h"
#include "partners/notifications/IGameNotificationsPlatform.h"

namespace orvell {

// A desktop shows a notice at once and keeps none for later. So those to come stand in a file of ours, and appear only
// while the program runs. Each is told in the event file, too: there may be no desktop that shows it.
class DesktopNotificationsPlatform final : public IGameNotificationsPlatform {
 public:
  DesktopNotificationsPlatform();  // tells which ones the player has missed since the program ended

  void ScheduleNotification(const IGameNotification& notification) override;
  void CancelNotification(int id) override;
  void CancelAllNotifications() override;
  void ShowDue() override;

  struct Notice {
    int id = 0;
    std::string title, text;
    engine::DateTime at;  // in UTC
    RECORD(Notice, id, title, text, at)
  };

 private:
  engine::List<Notice> TakeDue();
  void Save() const;

  engine::List<Notice> coming = engine::List<Notice>::New(), shown = engine::List<Notice>::New();
};

}  // namespace orvell
