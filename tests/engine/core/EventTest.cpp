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
  struct Owner {
    Event<int>* event;
    std::string* order;
    void First(int) {
      *order += "1";
      event->Remove(this, &Owner::Second);
      event->Add(this, &Owner::First);
    }
    void Second(int) { *order += "2"; }
  } owner{&event, &order};
  event.Remove(&owner, &Owner::Second);
  event.Add(&owner, &Owner::First);
  event.Add(&owner, &Owner::Second);
  event(0);
  EXPECT_EQ(order, "12");
  order.clear();
  event(0);
  EXPECT_EQ(order, "11");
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
  event(8);  // nobody left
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
  event.Add(&event, [&quest] { quest = nullptr; });
  event.Add(quest.get(), &Quest::Hear);
  event();
  EXPECT_EQ(heard, 1);
  event();
  EXPECT_EQ(heard, 1);
}

TEST(Event, AnErrorReachesTheRaiserUnlessRaisedSafely) {
  Event<> event;
  int heard = 0;
  event.Add(&heard, [] { throw std::runtime_error("broken"); });
  event.Add(&heard, [&heard] { heard++; });
  EXPECT_THROW(event(), std::runtime_error);
  EXPECT_EQ(heard, 0);
  Log::Capture log;
  event.RaiseSafely("test");
  EXPECT_EQ(heard, 1);
  EXPECT_TRUE(log.Contains("test: broken"));
}

}  // namespace
}  // namespace engine
