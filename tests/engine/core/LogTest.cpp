#include <gtest/gtest.h>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Task.h"

namespace engine {
namespace {

// Crash reports contain exceptions.
TEST(LogTest, AnExceptionIsKeptWhateverIsFilteredOut) {
  const Log::Level before = Log::Filter();
  Log::SetFilter(Log::Level::Error);
  Log::TakeFaults();
  {
    const Log::Capture capture;
    Log::Warning("seen while it lasts");
    EXPECT_TRUE(capture.Contains("lasts"));
  }
  {
    const Log::Capture capture;
    Log::SetFilter(Log::Level::Warning);
    Log::Warning("worth a line");
    Log::SetFilter(Log::Level::Error);
    Log::Warning("not worth a line");
    EXPECT_TRUE(capture.Contains("worth a line"));
    EXPECT_FALSE(capture.Contains("not worth"));
  }
  {
    const Log::Capture quiet;
    Log::Exception("a lid", std::make_exception_ptr(Error("it is stuck")));
  }
  const std::vector<Log::Line> faults = Log::TakeFaults();
  ASSERT_EQ(faults.size(), 1u);
  EXPECT_EQ(faults[0].text, "a lid: it is stuck");
  EXPECT_TRUE(Log::TakeFaults().empty());
  Log::SetFilter(before);
}

TEST(LogTest, TellsWhatWasThrownWhateverItIs) {
  EXPECT_EQ(Log::MessageOf(std::make_exception_ptr(Error("it is stuck"))), "it is stuck");
  EXPECT_EQ(Log::MessageOf(std::make_exception_ptr(Cancelled())), "cancelled");
  EXPECT_EQ(Log::MessageOf(std::make_exception_ptr(5)), "an exception of an unknown type");
}

}  // namespace
}  // namespace engine
