#include "partners/notifications/DesktopNotificationsPlatform.h"

#include "engine/core/Guard.h"
#include "engine/data/Files.h"
#include "engine/data/ToJson.h"
#include "engine/device/DesktopNotices.h"
#include "partners/analytics/EventFile.h"

using engine::DateTime;
using engine::DesktopNotices;
using engine::Files;
using engine::List;

namespace orvell {

namespace {

using Notice = DesktopNotificationsPlatform::Notice;

std::string File() { return Files::PersistentFolder() + "/notices.json"; }

void Tell(const char* kind, const Notice& notice) {
  EventFile::Write("device", kind, notice.title, {}, {{"text", notice.text}, {"at", notice.at.ToIso()}});
}

}  // namespace

DesktopNotificationsPlatform::DesktopNotificationsPlatform() {
  engine::Guarded(File(), [this] {
    const auto text = Files::Read(File());
    if (text) coming = engine::FromJson<List<Notice>>(engine::Json::Parse(*text));
  });
  for (const Notice& each : TakeDue()) Tell("missed notice", each);
}

List<Notice> DesktopNotificationsPlatform::TakeDue() {
  const auto isDue = [now = DateTime::UtcNow()](const Notice& each) { return each.at <= now; };
  List<Notice> due = List<Notice>::New();
  for (const Notice& each : coming) {
    if (isDue(each)) due.Add(each);
  }
  if (due.Count() == 0) return due;
  coming.RemoveWhere(isDue);
  Save();
  return due;
}

void DesktopNotificationsPlatform::Save() const {
  engine::Guarded(File(), [this] { Files::Write(File(), engine::ToJson(coming).ToText()); });
}

void DesktopNotificationsPlatform::ScheduleNotification(const IGameNotification& notification) {
  const DateTime at = notification.DeliveryTime ? notification.DeliveryTime->ToUtc() : DateTime::UtcNow();
  coming.Add({notification.Id.value(), notification.Title, notification.Body, at});
  Save();
}

void DesktopNotificationsPlatform::ShowDue() {
  if (coming.Count() == 0) return;
  for (const Notice& each : TakeDue()) {
    DesktopNotices::Show(each.id, each.title, each.text);
    Tell("notice", each);
    shown.Add(each);
    NotificationReceived.RaiseSafely("a notification", each.id);
  }
}

void DesktopNotificationsPlatform::CancelNotification(int id) {
  const auto isIt = [id](const Notice& each) { return each.id == id; };
  if (shown.RemoveWhere(isIt) > 0) DesktopNotices::Close(id);
  if (coming.RemoveWhere(isIt) > 0) Save();
}

void DesktopNotificationsPlatform::CancelAllNotifications() {
  for (const Notice& each : shown) DesktopNotices::Close(each.id);
  shown.Clear();
  if (coming.Count() == 0) return;
  coming.Clear();
  Save();
}

}  // namespace orvell
