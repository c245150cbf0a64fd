/*
 * Checks the buffer that keeps messages and the way of a report through the logger. A report is
 * added to the record of its type at once, whatever the level. If the level lets it through, it
 * also writes a log line and queues a message. The queue reaches the buffer through
 * HandleQueuedMessages, so the tests read it with the helper Messages, which calls that first.
 */
#include "TestGame.h"
#include "audio/engine/diagnostics/Information.h"
#include "audio/engine/nodes/NodeAction.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"

using namespace quellon::audio;

TEST(RingBufferTest, KeepsTheNewestInTheirOrderHoweverItIsChanged) {
  RingBuffer<int> numbers(3);
  const auto all = [&numbers] { return std::vector<int>(numbers.begin(), numbers.end()); };
  // With room for three, 4 and 5 push out 1 and 2.
  for (int i = 1; i <= 5; i++) numbers.Add(i);
  EXPECT_EQ(all(), (std::vector{3, 4, 5}));
  // The index counts after the oldest has gone: 4 and 5 remain, and 9 goes between them.
  numbers.Insert(1, 9);  // 3 makes room first
  EXPECT_EQ(all(), (std::vector{4, 9, 5}));
  numbers.RemoveAt(0);
  EXPECT_EQ(all(), (std::vector{9, 5}));
  EXPECT_TRUE(numbers.Remove(5));
  EXPECT_FALSE(numbers.Remove(5));
  numbers.ChangeCapacity(5);
  // The 9 is still in the buffer, so the fifth number pushes it out and 5 ends at index 4.
  for (int i = 1; i <= 5; i++) numbers.Add(i);
  EXPECT_EQ(numbers.IndexOf(5), 4);
  // Shrinking drops the oldest, as adding does.
  numbers.ChangeCapacity(2);
  EXPECT_EQ(all(), (std::vector{4, 5}));
  // Two numbers are left, so 2 is the first index beyond them.
  EXPECT_THROW(numbers[2], engine::Error);
  EXPECT_THROW(numbers[-1], engine::Error);
}

class DiagnosticsTest : public TestGame {
 protected:
  // Empties the queue into the buffer before handing it out, so a test need not wait for the end
  // of a frame.
  const RingBuffer<Message>& Messages() {
    Information::Instance().HandleQueuedMessages();
    return Information::Instance().Messages();
  }
  // Belongs to the fixture, so it already listens when a test's body begins.
  engine::Log::Capture log;
};

TEST_F(DiagnosticsTest, SumsUpWhatNoLevelLetsThrough) {
  NodeAction action;
  action.EventName = "gp_hit";
  // With the level unchanged these reports give no line and no message, yet the record counts
  // both.
  for (int i = 0; i < 2; i++) Logger::LogInformation(InfoType::ExecutedAudioEvent, NodeActionData(action));
  EXPECT_TRUE(log.lines.empty());
  EXPECT_EQ(Messages().Count(), 0);
  const Record& record = Information::Instance().GetRecord(InfoType::ExecutedAudioEvent);
  EXPECT_EQ(record.Count, 2);
  EXPECT_EQ(record.AffectedAudioEvents.at("gp_hit"), 2);
}

TEST_F(DiagnosticsTest, EachLevelHasItsPlace) {
  // The lowest threshold is needed here, or the debug and plain lines would not come through.
  Logger::LogLevel = LogLevel::Debug;
  using Level = engine::Log::Level;
  const std::tuple<void (*)(std::string_view, std::string_view, const char*), Level, InfoType> cases[] = {
      {&Logger::LogDebug, Level::Log, InfoType::LoggedGenericInfo},
      {&Logger::Log, Level::Log, InfoType::LoggedGenericInfo},
      {&Logger::LogWarning, Level::Warning, InfoType::LoggedGenericWarning},
      {&Logger::LogError, Level::Error, InfoType::LoggedGenericError}};
  int count = 0;
  for (const auto& [write, level, type] : cases) {
    write("words", "Somebody", "");
    // Each call must add exactly one line. The assertion also guards back() below against an empty
    // list.
    ASSERT_EQ(log.lines.size(), static_cast<size_t>(++count));
    EXPECT_EQ(log.lines.back().text, "[Audio] (Somebody) words");
    EXPECT_EQ(log.lines.back().level, level);
    ASSERT_EQ(Messages().Count(), count);
    EXPECT_EQ(Messages()[count - 1].InfoType, type);
  }
}

TEST_F(DiagnosticsTest, ARecordKnowsItsLastReport) {
  const InfoType type = InfoType::PlaybackExceededMaxRealVoices;
  for (const int number : {40, 33}) {
    // Time passes before each report, so the two differ in time and the record must hold the later
    // one.
    StepSeconds(1);
    Logger::LogInformation(type, InfoNumber(number));
  }
  const Record& record = Information::Instance().GetRecord(type);
  EXPECT_EQ(record.InfoType, type);
  EXPECT_EQ(record.LastValue, 33);
  // 40 + 33: the sum runs over all reports, while the last value is replaced.
  EXPECT_EQ(record.Sum, 73);
  EXPECT_EQ(record.LastModifiedTime, engine::Time::RealNow());
  EXPECT_EQ(Information::Instance().LastModifiedTime(), record.LastModifiedTime);
}

TEST_F(DiagnosticsTest, TellsWhatPassesInTheConsoleAndInTheMessages) {
  Logger::LogInformation(InfoType::FailedToFindAudioClip, AudioEventData("gp_hit", "hit-1"));
  Logger::LogWarning("too loud");
  ASSERT_EQ(log.lines.size(), 2u);
  EXPECT_EQ(log.lines[0].text, "[Audio] (DiagnosticsTest) FailedToFindAudioClip (hit-1)");
  EXPECT_EQ(log.lines[0].level, engine::Log::Level::Error);
  EXPECT_EQ(log.lines[1].text, "[Audio] (DiagnosticsTest) too loud");
  EXPECT_EQ(Information::Instance().Messages().Count(), 0);  // messages are kept at the frame's end
  // The time is noted when the message is queued, before the buffer has it.
  EXPECT_EQ(Information::Instance().LastMessageTime(), engine::Time::RealNow());
  ASSERT_EQ(Messages().Count(), 2);
  EXPECT_EQ(Messages()[0].Text, "hit-1");
  // This report came without a node, so a placeholder stands for its name.
  EXPECT_EQ(Messages()[0].NodeName(), "n/a");
  EXPECT_EQ(Messages()[1].InfoType, InfoType::LoggedGenericWarning);
  EXPECT_EQ(Messages()[1].SerialNumber, Messages()[0].SerialNumber + 1);
  EXPECT_EQ(Information::Instance().GetRecord(InfoType::FailedToFindAudioClip).AffectedAudioClipKeys.at("hit-1"), 1);

  // From here a warning is below the threshold and leaves both the lines and the messages as they
  // were.
  Logger::LogLevel = LogLevel::Error;
  Logger::LogWarning("too loud");
  EXPECT_EQ(log.lines.size(), 2u);
  EXPECT_EQ(Messages().Count(), 2);

  Information::Instance().ClearMessages();
  Logger::LogError("broken");
  // Clearing also starts the serial numbers again from 0.
  EXPECT_EQ(Messages()[0].SerialNumber, 0);
}
