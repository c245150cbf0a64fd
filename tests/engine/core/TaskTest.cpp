#include <gtest/gtest.h>

#include "TestGame.h"
#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Task.h"

namespace engine {
namespace {

class TaskTest : public TestGame {
 protected:
  static void Frames(int count) { Step(count, 0.05); }
  std::string trace;
};

TEST_F(TaskTest, RunsAtOnceUpToItsFirstRealWait) {
  bool ready = true;
  const auto work = [](std::string& trace, bool& ready) -> Task<int> {
    trace += "a";
    co_await WaitUntil([&] { return ready; });
    trace += "b";
    ready = false;
    co_await WaitUntil([&] { return ready; });
    trace += "c";
    co_return 7;
  };
  Task<int> task = work(trace, ready);
  EXPECT_EQ(trace, "ab");
  Frames(3);
  ready = true;
  EXPECT_FALSE(task.IsDone());
  Frames(1);
  EXPECT_EQ(trace, "abc");
  EXPECT_EQ(task.Result(), 7);
}

TEST_F(TaskTest, WaitsForTimeFramesAndTheFramesEnd) {
  const auto seconds = [](std::string& trace) -> Task<> {
    co_await WaitSeconds(0.1f);
    trace += "s";
  };
  const auto unscaled = [](std::string& trace) -> Task<> {
    co_await WaitSecondsUnscaled(0.1f);
    trace += "u";
  };
  const auto frames = [](std::string& trace) -> Task<> {
    co_await WaitFrames(2);
    trace += "f";
  };
  const auto ends = [](std::string& trace) -> Task<> {
    for (int i = 0; i < 10; i++) {
      co_await WaitEndOfFrame();
      trace += "e";
    }
  };
  Time::SetScale(0);
  seconds(trace), unscaled(trace), frames(trace), ends(trace);
  Frames(1);
  EXPECT_EQ(trace, "e");
  Frames(2);
  EXPECT_EQ(trace, "eufee");
  Time::SetScale(1);
  Frames(3);
  EXPECT_EQ(trace, "eufeeesee");
}

TEST_F(TaskTest, WhoAwaitsGoesOnInsideTheCallThatFinishes) {
  Completion<int> completion;
  const auto inner = [](Completion<int> wait) -> Task<int> { co_return co_await wait + 1; };
  const auto outer = [](Task<int> wait, std::string& trace) -> Task<> { trace += std::to_string(co_await wait); };
  outer(inner(completion), trace);
  EXPECT_EQ(trace, "");
  completion.Set(4);
  EXPECT_EQ(trace, "5");
  completion.Set(9);
  completion.Fail("too late");
  outer(inner(completion), trace);  // a late waiter goes on at once
  EXPECT_EQ(trace, "55");
}

TEST_F(TaskTest, ErrorsReachWhoAwaitsOrElseTheLog) {
  Log::Capture log;
  const auto broken = []() -> Task<> {
    co_await WaitFrames(1);
    throw std::runtime_error("broken");
  };
  const auto careful = [](Task<> work, std::string& trace) -> Task<> {
    try {
      co_await work;
    } catch (const std::exception& e) {
      trace += e.what();
    }
  };
  careful(broken(), trace);
  Frames(2);
  EXPECT_EQ(trace, "broken");
  EXPECT_TRUE(log.lines.empty());
  broken();
  Frames(2);
  EXPECT_TRUE(log.Contains("broken"));
}

struct Guard {
  ~Guard() { *trace += "released"; }
  std::string* trace;
};

struct Worker : Component {
  Task<> Work(std::string& trace) {
    const Guard guard{&trace};
    co_await WaitUntil([this] { return ready; });
    trace += "done";
  }
  bool ready = false;
};

TEST_F(TaskTest, EndsWithItsObjectAndReleasesItsLocals) {
  auto* worker = SceneObject::Make("worker")->Add<Worker>();
  Task<> task = worker->Work(trace);
  worker->Object().SetActive(false);
  Frames(2);
  EXPECT_EQ(trace, "");
  worker->ready = true;
  worker->Object().Destroy();
  Frames(1);
  EXPECT_EQ(trace, "released");
  EXPECT_TRUE(task.IsDone());
}

TEST_F(TaskTest, CanBeCancelledEvenByItself) {
  Log::Capture log;
  auto* worker = SceneObject::Make("worker")->Add<Worker>();
  const auto waiting = [](Task<> work, std::string& trace) -> Task<> {
    co_await work;
    trace += "never";
  };
  Task<> task = worker->Work(trace);
  Task<> outer = waiting(task, trace);
  task.Cancel();
  EXPECT_EQ(trace, "released");
  EXPECT_TRUE(outer.IsDone());

  static Task<> own;
  own = [](std::string& trace) -> Task<> {
    co_await WaitFrames(1);
    own.Cancel();
    trace += "!";
    co_await WaitFrames(5);
    trace += "never";
  }(trace);
  Frames(9);
  EXPECT_EQ(trace, "released!");
  own = {};
  EXPECT_TRUE(log.lines.empty());
}

TEST_F(TaskTest, ALimitStandsStillInAPauseAndLeavesTheWorkAlone) {
  Completion<int> completion;
  const auto limited = [](Task<int> work, std::string& trace) -> Task<> {
    try {
      trace += std::to_string(co_await WithTimeout(work, 0.1f));
    } catch (const TimedOut&) {
      trace += "late";
    }
  };
  limited(completion, trace);
  Time::SetScale(0);
  Frames(10);
  EXPECT_EQ(trace, "");
  Time::SetScale(1);
  Frames(4);
  EXPECT_EQ(trace, "late");
  completion.Set(3);
  limited(completion, trace);
  EXPECT_EQ(trace, "late3");
}

TEST_F(TaskTest, AllTogetherEndWithTheLastOrTheFirstError) {
  EXPECT_TRUE(WhenAll(std::vector<Task<>>{}).IsDone());
  Completion<> first, second;
  Task<> all = WhenAll(std::vector<Task<>>{first, second});
  second.Set();
  EXPECT_FALSE(all.IsDone());
  first.Set();
  EXPECT_TRUE(all.IsDone());

  Completion<> never, bad;
  Task<> failed = WhenAll(std::vector<Task<>>{never, bad});
  bad.Fail("bad");
  ASSERT_TRUE(failed.IsDone());
  const auto see = [](Task<> work) -> Task<bool> {
    try {
      co_await work;
      co_return false;
    } catch (const Error&) {
      co_return true;
    }
  };
  EXPECT_TRUE(see(failed).Result());
}

}  // namespace
}  // namespace engine
