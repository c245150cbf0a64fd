#include "partners/notifications/NotificationService.h"

#include <algorithm>
#include <climits>

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkData.h"
#include "base/settings/OrvellFrameworkSettings.h"

using engine::DateTime;
using engine::List;

namespace orvell {

namespace {

constexpr const char* kTag = "NotificationService";

auto HasId(int id) {
  return [id](const PendingNotification& each) { return each.Notification->Id == id; };
}

// Notifications without a date come last.
bool IsSooner(const PendingNotification& one, const PendingNotification& other) {
  const auto &at = one.Notification->DeliveryTime, &otherAt = other.Notification->DeliveryTime;
  return at && (!otherAt || *at < *otherAt);
}

// The game's icon tells how many have come. If the game numbers one itself, it numbers all.
bool NeedNumbers(const List<PendingNotification>& all) {
  return std::ranges::none_of(all, [](const auto& each) { return each.Notification->BadgeNumber.has_value(); });
}

void Number(const List<PendingNotification>& all) {
  int number = 0;
  for (const PendingNotification& each : all) {
    if (each.Notification->DeliveryTime && !each.Scheduled) each.Notification->BadgeNumber = ++number;
  }
}

}  // namespace

engine::Task<> NotificationService::Initialize(std::unique_ptr<IGameNotificationsPlatform> platform) {
  Platform = std::move(platform);
  Platform->NotificationReceived.Add(this, &NotificationService::OnNotificationReceived);
  lastId = static_cast<int>(DateTime::UtcNow().ToUnixSeconds() % INT_MAX);
  const OrvellFrameworkSettings& settings = OrvellFramework::Settings();
  const bool asks = settings.authorizationType == AuthorizationTypeEnum::AutoWithSession;
  if (asks && OrvellFrameworkData::SessionCount() >= settings.sessionCountToAuthorize) co_await RequestAuthorization();
  isInitialized = true;
}

engine::Task<bool> NotificationService::RequestAuthorization() { co_return true; }

// ---- Asked by the game

NotificationService::Notification NotificationService::CreateNotification() {
  return Platform ? std::make_shared<IGameNotification>() : nullptr;
}

void NotificationService::ScheduleNotification(Notification notification) {
  if (!notification || !Platform) return;
  const auto isReplaced = [&tag = notification->Tag](const PendingNotification& each) {
    return !tag.empty() && each.Notification->Tag == tag;
  };
  for (const PendingNotification& each : PendingNotifications) {
    if (isReplaced(each)) Platform->CancelNotification(*each.Notification->Id);
  }
  PendingNotifications.RemoveWhere(isReplaced);
  if (!notification->Id) notification->Id = lastId = lastId % INT_MAX + 1;
  PendingNotifications.Add({notification});
  if (!notification->DeliveryTime) HandOver(PendingNotifications.Last());
}

void NotificationService::HandOver(PendingNotification& pending) {
  Platform->ScheduleNotification(*pending.Notification);
  pending.Scheduled = true;
}

void NotificationService::RegisterQueueNotification(Notification notification) {
  if (notification) QueueNotifications.Add({notification});
}

void NotificationService::CancelNotification(int id) {
  if (!Platform) return;
  Platform->CancelNotification(id);
  PendingNotifications.RemoveWhere(HasId(id));
}

void NotificationService::CancelAllNotifications() {
  if (!Platform) return;
  Platform->CancelAllNotifications();
  PendingNotifications.Clear();
}

// ---- The player goes and comes back

void NotificationService::OnApplicationFocus(bool hasFocus) {
  if (!isInitialized) return;
  inForeground = hasFocus;
  hasFocus ? ComeBack() : GoToBackground();
}

void NotificationService::GoToBackground() {
  for (const PendingNotification& each : std::exchange(QueueNotifications, List<PendingNotification>::New())) {
    if (each.Notification->AfterTime)
      each.Notification->DeliveryTime = DateTime::UtcNow() + *each.Notification->AfterTime;
    ScheduleNotification(each.Notification);
  }
  DropWhatIsDueSoon();
  const bool areNumbered = NeedNumbers(PendingNotifications);
  std::ranges::stable_sort(PendingNotifications, IsSooner);
  if (areNumbered) Number(PendingNotifications);
  for (PendingNotification& each : PendingNotifications) {
    if (!each.Scheduled) HandOver(each);
  }
  if (!areNumbered) return;
  for (const PendingNotification& each : PendingNotifications) each.Notification->BadgeNumber.reset();
}

void NotificationService::DropWhatIsDueSoon() {
  PendingNotifications.RemoveWhere([soon = DateTime::UtcNow() + MinimumNotificationTime](const auto& each) {
    const auto& at = each.Notification->DeliveryTime;
    return !each.Scheduled && at && at->ToUtc() < soon;
  });
}

// Notifications that were to bring the player back are taken away, whether they have appeared or not.
void NotificationService::ComeBack() {
  for (const PendingNotification& each : PendingNotifications) {
    if (each.Notification->AutoClear) Platform->CancelNotification(*each.Notification->Id);
  }
  PendingNotifications.RemoveWhere([](const auto& each) { return each.Notification->AutoClear; });
}

// ---- Time passes

void NotificationService::ShowDue() {
  if (Platform) Platform->ShowDue();
}

void NotificationService::Tick() {
  ShowDue();
  for (int i = PendingNotifications.Count() - 1; i >= 0; i--) {
    if (i >= PendingNotifications.Count()) continue;  // a handler has cancelled others meanwhile
    const PendingNotification each = PendingNotifications[i];
    const auto& at = each.Notification->DeliveryTime;
    if (!at || at->ToUtc() >= DateTime::UtcNow()) continue;
    PendingNotifications.RemoveAt(i);
    LocalNotificationExpired.RaiseSafely(kTag, each);
  }
}

void NotificationService::OnNotificationReceived(int id) {
  const auto found = std::ranges::find_if(PendingNotifications, HasId(id));
  if (!inForeground || found == PendingNotifications.end()) return;
  const PendingNotification delivered = *found;
  PendingNotifications.RemoveWhere(HasId(id));
  LocalNotificationDelivered.RaiseSafely(kTag, delivered);
}

}  // namespace orvell
