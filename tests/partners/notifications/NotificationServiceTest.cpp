/*
 * These tests drive a NotificationService with focus changes, ticks and cancellations, and read
 * the outcome from text kept by a fake phone. The fixture hands the phone to the service, and each
 * test then schedules, leaves or returns and drains the phone's text, so an expectation sees just
 * what was said since the last drain. Two tests use the desktop platform directly, without the
 * service. The last plays 150 random steps through the framework's static calls and compares the
 * transcript with a golden file.
 */
#include <set>

#include "Golden.h"
#include "base/settings/OrvellFramework.h"
#include "engine/core/Random.h"
#include "partners/PartnersTest.h"
#include "partners/analytics/EventFile.h"
#include "partners/notifications/DesktopNotificationsPlatform.h"
#include "partners/notifications/NotificationService.h"

using namespace engine;
using namespace orvell;

namespace {

// Notes each call: "title badge", or "-title" for a cancelled notification.
struct Phone final : IGameNotificationsPlatform {
  void ScheduleNotification(const IGameNotification& notification) override {
    // The title is kept under the id because a cancellation brings the id alone, and the notes
    // should show a name.
    titles[*notification.Id] = notification.Title;
    // A missing badge is written as 0, so an unnumbered "now" gives "now0 ".
    asked += notification.Title + std::to_string(notification.BadgeNumber.value_or(0)) + " ";
  }
  void CancelNotification(int id) override { asked += "-" + titles[id] + " "; }
  void CancelAllNotifications() override { asked += "-all "; }
  void ShowDue() override { timesAsked++; }
  std::string Take() { return std::exchange(asked, ""); }
  std::map<int, std::string> titles;
  std::string asked;
  int timesAsked = 0;  // how often it was asked to show what is due
};

class NotificationServiceTest : public PartnersTest {
 protected:
  // The service owns the phone from here on. The raw pointer is just for looking in, so the
  // fixture must not delete it.
  NotificationServiceTest() { service->Initialize(std::unique_ptr<IGameNotificationsPlatform>(phone)); }
  INotificationService::Notification New(const char* title, double after, const char* tag = "") const {
    const auto notification = service->CreateNotification();
    notification->Title = title;
    notification->Tag = tag;
    notification->DeliveryTime = DateTime::UtcNow() + TimeSpan::FromSeconds(after);
    return notification;
  }
  std::string Leave() {
    service->OnApplicationFocus(false);
    return phone->Take();
  }
  std::string Return() {
    service->OnApplicationFocus(true);
    return phone->Take();
  }
  Phone* phone = new Phone;
  std::shared_ptr<NotificationService> service = std::make_shared<NotificationService>();
};

TEST_F(NotificationServiceTest, DatedOnesWaitUntilThePlayerGoes) {
  service->ScheduleNotification(New("late", 30));
  service->ScheduleNotification(New("soon", 1));
  service->ScheduleNotification(New("first", 3));
  service->ScheduleNotification(New("old", 9, "same"));
  service->ScheduleNotification(New("new", 9, "same"));
  const auto queued = New("queued", 0);
  queued->AfterTime = TimeSpan::FromSeconds(5);
  service->RegisterQueueNotification(queued);
  phone->Take();  // drops the note that "old" was taken back
  // Badges follow the time of delivery, not the order of scheduling: 3, 5, 9 and 30 seconds give 1
  // to 4. The queued one counts its 5 seconds from the moment of leaving, "new" has replaced "old"
  // under their common tag, and "soon", just 1 second off, is not handed over.
  EXPECT_EQ(Leave(), "first1 queued2 new3 late4 ");
  // The phone was told 2, yet the caller's own object stays unnumbered.
  EXPECT_FALSE(queued->BadgeNumber);
  EXPECT_EQ(Return() + Leave(), "") << "the device has them already";
}

TEST_F(NotificationServiceTest, WhatWasToBringHimBackGoesWhenHeComes) {
  const auto clears = New("clears", 5), stays = New("stays", 5);
  clears->AutoClear = true;
  stays->BadgeNumber = 7;
  service->ScheduleNotification(clears);
  service->ScheduleNotification(stays);
  EXPECT_EQ(Leave(), "clears0 stays7 ") << "who numbers one numbers all";
  // Coming back cancels just the one with AutoClear; the other stays pending, hence the count of 1
  // below.
  EXPECT_EQ(Return(), "-clears ");
  EXPECT_EQ(service->PendingNotifications.Count(), 1);
  service->CancelAllNotifications();
  EXPECT_EQ(phone->Take(), "-all ");
  EXPECT_EQ(service->PendingNotifications.Count(), 0);
}

TEST_F(NotificationServiceTest, TellsWhatArrivesAndWhatExpiresWhileHePlays) {
  std::string heard;
  service->LocalNotificationDelivered.Add({}, [&](auto& each) { heard += "delivered " + each.Notification->Title; });
  service->LocalNotificationExpired.Add({}, [&](auto& each) { heard += "expired " + each.Notification->Title; });
  const auto now = New("now", 0);
  // Without a delivery time it goes to the phone at once, while the player is still there.
  now->DeliveryTime.reset();
  service->ScheduleNotification(now);
  EXPECT_EQ(phone->Take(), "now0 ");
  // The test plays the device here: it reports the id, and the service finds the notification that
  // belongs to it.
  phone->NotificationReceived(*now->Id);
  EXPECT_EQ(std::exchange(heard, ""), "delivered now");
  service->ScheduleNotification(New("dated", 2));
  // The player never leaves, so this one is not handed to the phone. After 3 seconds its 2 are
  // over, and Tick reports it as expired.
  StepSeconds(3);
  service->Tick();
  EXPECT_EQ(phone->timesAsked, 1);
  EXPECT_EQ(heard, "expired dated");
  EXPECT_EQ(service->PendingNotifications.Count(), 0);
}

// Notices are cancelled by their number, also by the next start.
TEST_F(NotificationServiceTest, NoTwoHaveTheSameNumber) {
  std::set<int> numbers;
  for (int start = 0; start < 3; start++) {
    StepSeconds(10, 0.1);
    const auto another = std::make_shared<NotificationService>();
    another->Initialize(std::make_unique<Phone>());
    for (int i = 0; i < 3; i++) {
      const auto notice = another->CreateNotification();
      another->ScheduleNotification(notice);
      // The set outlives the services, so an id repeated by a later start fails here just like one
      // repeated within the same start.
      EXPECT_TRUE(numbers.insert(*notice->Id).second) << *notice->Id;
    }
  }
}

TEST_F(NotificationServiceTest, TheDesktopTellsWhatItShows) {
  DesktopNotificationsPlatform desktop;
  int told = 0;
  desktop.NotificationReceived.Add({}, [&told](int id) { told = id; });
  // It is due already, so the first ShowDue shows it and reports its id.
  desktop.ScheduleNotification({.Id = 7, .Title = "now", .DeliveryTime = DateTime::UtcNow()});
  desktop.ShowDue();
  EXPECT_EQ(told, 7);
}

// A desktop tells nothing while the program is closed; the next start finds what was missed.
TEST_F(NotificationServiceTest, TheDesktopForgetsWhatIsTakenBack) {
  EventFile::Begin();
  // Schedules 1, 2 and 3 as due at once but never calls ShowDue, lets the plan take some back,
  // then starts the desktop anew and returns what that start reports as missed.
  const auto missed = [](auto&& plan) {
    DesktopNotificationsPlatform before;
    for (int id = 1; id <= 3; id++) {
      before.ScheduleNotification({.Id = id, .Title = std::to_string(id), .DeliveryTime = DateTime::UtcNow()});
    }
    plan(before);
    StepSeconds(1);
    EventFile::Begin();
    // Two starts in a row: the expected texts name each notice once, so the second must find
    // nothing left to report.
    const DesktopNotificationsPlatform now, again;
    std::string titles;
    // Skips the first ten characters of a line and keeps what follows up to the next colon, such
    // as "missed notice 1".
    for (const std::string& line : EventFile::Read()) titles += line.substr(10, line.find(':', 10) - 10) + ", ";
    return titles;
  };
  EXPECT_EQ(missed([](auto&) {}), "missed notice 1, missed notice 2, missed notice 3, ");
  EXPECT_EQ(missed([](auto& desktop) { desktop.CancelNotification(2); }), "missed notice 1, missed notice 3, ");
  EXPECT_EQ(missed([](auto& desktop) { desktop.CancelAllNotifications(); }), "");
}

TEST_F(NotificationServiceTest, OneThatIsTakenBackNeverComes) {
  const auto stays = New("stays", 5), goes = New("goes", 5);
  for (const auto& each : {stays, goes}) service->ScheduleNotification(each);
  EXPECT_EQ(Leave(), "stays1 goes2 ");
  service->CancelNotification(*goes->Id);
  // The phone had it already, so it must be told of the cancellation too.
  EXPECT_EQ(phone->Take(), "-goes ");
  EXPECT_EQ(service->PendingNotifications.Count(), 1);
}

// A player who comes and goes while the game asks for this and that: golden/notices.txt has what his phone is told each
// time, what the game hears, and how many are still to come.
TEST_F(NotificationServiceTest, ALongDay) {
  using F = OrvellFramework;
  // The static calls on F need this to reach the fixture's service, and so its phone.
  Services::Set<INotificationService>(service);
  std::string heard;
  service->LocalNotificationDelivered.Add({}, [&](auto& each) { heard += " delivered-" + each.Notification->Title; });
  service->LocalNotificationExpired.Add({}, [&](auto& each) { heard += " expired-" + each.Notification->Title; });
  // The fixed seed repeats the same day on each run. One draw more, or in another order, changes
  // all that follows and with it the golden file.
  RandomGenerator chance(1);
  std::vector<int> ids;
  int count = 0;
  const auto name = [&count] { return "n" + std::to_string(++count) + "/"; };  // the notification's number follows
  // Just the ids really given are kept. They are never removed, so a later step may pick one that
  // has already arrived or been cancelled.
  const auto keep = [&](std::optional<int> id) { id ? ids.push_back(*id) : void(heard += " not-sent"); };
  // The upper bound is left out, as the index draws below rely on, so this gives 1 to 39 seconds.
  const auto in = [&] { return TimeSpan::FromSeconds(chance.Range(1, 40)); };
  const auto make = [&] {
    const auto made = service->CreateNotification();
    made->Title = name();
    made->AutoClear = chance.Range(0, 2) == 0;
    if (chance.Range(0, 3) == 0) made->Tag = "same";
    if (chance.Range(0, 6) == 0) made->BadgeNumber = 9;
    return made;
  };
  // The draw picks by position, so adding or moving an entry changes the golden file. Leaving has
  // two entries against one for coming back.
  const std::pair<const char*, std::function<void()>> deeds[] = {
      {"at once", [&] { keep(F::SendNotification(name(), "text")); }},
      {"at a time", [&] { keep(F::SendNotification(name(), "text", DateTime::UtcNow() + in())); }},
      {"after he has gone", [&] { keep(F::SendNotification(name(), "text", in())); }},
      {"one with all its wishes",
       [&] {
         const auto made = make();
         made->DeliveryTime = DateTime::UtcNow() + in();
         keep(F::SendNotification(made));
       }},
      {"one for when he has gone",
       [&] {
         const auto made = make();
         made->AfterTime = in();
         keep(F::SendNotification(made));
       }},
      {"one without a time", [&] { keep(F::SendNotification(make())); }},
      {"he looks away", [&] { service->OnApplicationFocus(false); }},
      {"he looks away again", [&] { service->OnApplicationFocus(false); }},
      {"he is back", [&] { service->OnApplicationFocus(true); }},
      {"one arrives",
       [&] {
         // With no ids yet the step does nothing and makes no draw.
         if (!ids.empty())
           phone->NotificationReceived(ids[static_cast<size_t>(chance.Range(0, static_cast<int>(ids.size())))]);
       }},
      {"one is taken back",
       [&] {
         if (!ids.empty())
           F::CancelNotification(ids[static_cast<size_t>(chance.Range(0, static_cast<int>(ids.size())))]);
       }},
      {"time passes", [&] { StepSeconds(10, 0.1), service->Tick(); }}};
  std::string told;
  for (int i = 0; i < 150; i++) {
    const auto& [what, happen] = deeds[chance.Range(0, static_cast<int>(std::size(deeds)))];
    happen();
    Step();
    // Both texts are emptied as they are read, so a line holds just what its own step caused.
    told += fmt::format("{}: {}{}, {} to come\n", what, phone->Take(), std::exchange(heard, ""),
                        service->PendingNotifications.Count());
  }
  F::CancelAllNotifications();
  told += "all taken back: " + phone->Take() + std::to_string(service->PendingNotifications.Count()) + "\n";
  ExpectGolden("notices", told);
}

}  // namespace
