#include <gtest/gtest.h>

#include <string>

#include "engine/core/Services.h"

namespace engine {
namespace {

struct Speaker {
  virtual ~Speaker() = default;
  virtual std::string Speak() = 0;
};
struct Clock {
  explicit Clock(std::string& trace) : trace(trace) {}
  ~Clock() { trace += "clock "; }
  std::string& trace;
};
struct Bird : Clock, Speaker {
  using Clock::Clock;
  ~Bird() override { trace += Services::Find<Clock>() ? "bird after " : "bird alone "; }
  std::string Speak() override { return "cuckoo"; }
};

TEST(ServicesTest, AreFoundByTypeAndEndInReverseOrder) {
  std::string trace;
  EXPECT_EQ(Services::Find<Speaker>(), nullptr);
  Services::Set(std::make_shared<Clock>(trace));
  Services::Set<Speaker>(std::make_shared<Bird>(trace));
  EXPECT_EQ(Services::Find<Speaker>()->Speak(), "cuckoo");
  Services::Set(std::make_shared<Clock>(trace));  // replaces the first service
  EXPECT_EQ(trace, "clock ");
  Services::DropAll();
  Services::DropAll();
  EXPECT_EQ(trace, "clock bird after clock clock ");
}

// A service that ends may still need the previous one.
TEST(ServicesTest, TheNextOneIsFoundWhenTheLastOneEnds) {
  struct Guard {
    explicit Guard(bool& hasHeir) : hasHeir(hasHeir) {}
    ~Guard() { hasHeir = Services::Find<Guard>(); }
    bool& hasHeir;
  };
  bool hasHeir = false;
  for (int i = 0; i < 2; i++) Services::Set(std::make_shared<Guard>(hasHeir));
  EXPECT_TRUE(hasHeir);
  Services::DropAll();
}

}  // namespace
}  // namespace engine
