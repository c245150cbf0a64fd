#include <gtest/gtest.h>

#include "engine/App.h"
#include "engine/core/Event.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"

namespace engine {
namespace {

struct Listener : Component {
  void Hear(int value) { heard.push_back(value); }
  std::vector<int> heard;
};

TEST(Event, CallsInOrderOverASnapshot) {
  Event<int> event;
  std::string order;
  struct Changer : Component {
    Event<int>* event;
    std::string* order;
    void First(int) {
      *order += "1";
      event->Remove(this, &Changer::Second);
      event->Add(this, &Changer::First);
    }
    void Second(int) { *order += "2"; }
  };
  auto* changer = SceneObject::Make("changer")->Add<Changer>();
  changer->event = &event;
  changer->order = &order;
  event.Remove(changer, &Changer::Second);
  event.Add(changer, &Changer::First);
  event.Add(changer, &Changer::Second);
  event(0);
  EXPECT_EQ(order, "12");
  order.clear();
  event(0);
  EXPECT_EQ(order, "11");
  Scene::UnloadAll();
}

TEST(Event, SkipsDestroyedOwnersEvenInTheSameRaise) {
  Event<int> event;
  auto* first = SceneObject::Make("first")->Add<Listener>();
  auto* second = SceneObject::Make("second")->Add<Listener>();
  event.Add(first, &Listener::Hear);
  event.Add(first, [second](int) { second->Object().Destroy(); });
  event.Add(second, &Listener::Hear);
  event(7);
  EXPECT_EQ(first->heard, std::vector{7});
  EXPECT_TRUE(second->heard.empty());
  Scene::UnloadAll();
  event(8);  // all handlers are gone
}

TEST(Event, AChildSavedFromItsDoomedParentStillHears) {
  Event<int> event;
  SceneObject* chest = SceneObject::Make("chest");
  auto* gem = SceneObject::Make("gem", chest)->Add<Listener>();
  event.Add(gem, &Listener::Hear);
  chest->Destroy();
  event.Add({}, [](int) {});
  gem->Object().SetParent(nullptr);
  App::Step(0.01);
  event(7);
  EXPECT_EQ(gem->heard, std::vector{7});
  Scene::UnloadAll();
}

TEST(Event, KeepsSharedOwnersAliveUntilTheRaiseIsOver) {
  struct Quest : std::enable_shared_from_this<Quest> {
    void Hear() { (*heard)++; }
    int* heard = nullptr;
  };
  Event<> event;
  int heard = 0;
  auto quest = std::make_shared<Quest>();
  quest->heard = &heard;
  event.Add({}, [&quest] { quest = nullptr; });
  event.Add(quest.get(), &Quest::Hear);
  event();
  EXPECT_EQ(heard, 1);
  event();
  EXPECT_EQ(heard, 1);
}

TEST(Event, AnErrorReachesTheRaiserUnlessRaisedSafely) {
  Event<> event;
  int heard = 0;
  event.Add({}, [] { throw std::runtime_error("broken"); });
  event.Add({}, [&heard] { heard++; });
  EXPECT_THROW(event(), std::runtime_error);
  EXPECT_EQ(heard, 0);
  Log::Capture log;
  event.RaiseSafely("test");
  EXPECT_EQ(heard, 1);
  EXPECT_TRUE(log.Contains("test: broken"));
}

struct Quest : std::enable_shared_from_this<Quest> {
  Quest() = default;
  explicit Quest(Event<>& tick) { tick.Add(this, &Quest::Hear); }
  void Hear() { heard++; }
  int heard = 0;
  Event<> done;
};

TEST(Event, RefusesARecordThatNobodyHoldsYet) {
  Event<> event;
  EXPECT_THROW(std::make_shared<Quest>(event), Error);
  event();
  EXPECT_TRUE(event.IsEmpty());
}

TEST(Event, ForgetsDeadRecordsWithTheNextOne) {
  Event<> event;
  std::weak_ptr<int> first;
  for (int i = 0; i < 3; i++) {
    const auto quest = std::make_shared<Quest>();
    const auto kept = std::make_shared<int>();
    event.Add(quest.get(), [kept] {});
    if (i == 0) first = kept;
  }
  EXPECT_TRUE(first.expired());
}

TEST(Event, ACopiedRecordHasNoHandlersYet) {
  const auto listener = std::make_shared<Quest>(), original = std::make_shared<Quest>();
  original->done.Add(listener.get(), &Quest::Hear);
  Quest copy = *original;
  copy.done();
  EXPECT_EQ(listener->heard, 0);
  *original = copy;  // keeps its own handlers
  original->done();
  EXPECT_EQ(listener->heard, 1);
}

int told = 0;
void Tell(int by) { told += by; }

TEST(Event, AFunctionIsRemovedByItsName) {
  Event<int> event;
  event.Add(&Tell);
  event(1);
  event.Remove(&Tell);
  event(1);
  EXPECT_EQ(told, 1);
}

struct Walking {
  virtual ~Walking() = default;
  void Step(int) { steps++; }
  int steps = 0;
};
struct Walker : Component, Walking {};

TEST(Event, RemovesThroughWhateverBaseClass) {
  Event<int> event;
  auto* walker = SceneObject::Make("walker")->Add<Walker>();
  const Component* base = walker;
  event.Add(walker, &Walker::Step);
  event.Add(walker, [walker](int) { walker->Step(0); });
  event.Remove(base, &Walking::Step);
  event(1);
  EXPECT_EQ(walker->steps, 1);
  event.RemoveAll(base);
  event(1);
  EXPECT_EQ(walker->steps, 1);
  Scene::UnloadAll();
}

}  // namespace
}  // namespace engine
