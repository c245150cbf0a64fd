#include "TestGame.h"
#include "partners/analytics/EventFile.h"

using engine::Json;

namespace {

class EventFileTest : public TestGame {
 protected:
  size_t FileCount() const {
    const std::filesystem::directory_iterator files(Folder() + "/events");
    return static_cast<size_t>(std::distance(begin(files), end(files)));
  }
};

TEST_F(EventFileTest, TellsWhatTheLastStartToldAtOnce) {
  EventFile::Write("hub", "event", "too early");
  EventFile::Begin();
  EventFile::Write("hub", "event", "before");
  EventFile::Begin();
  EventFile::Write("hub", "event", "stage_start", {}, {{"stage_index", 2}, {"game_mode", "normal"}});
  EventFile::Write("publisher", "event", "stage_start", {}, {{"up.stage_index", 2}});
  EventFile::Write("hub", "property", "device_ram", 0.5);
  EventFile::Write("device", "notice", "Two\nlines", {}, {{"text", std::string(300, 'x')}});
  const auto lines = EventFile::Read();
  ASSERT_EQ(lines.size(), 3u);
  EXPECT_EQ(lines[0].substr(8), "  stage_start: stage_index 2, game_mode normal");
  EXPECT_EQ(lines[1].substr(8), "  property device_ram = 0.5");
  EXPECT_TRUE(lines[2].starts_with(lines[0].substr(0, 10) + "notice Two lines: text xxx")) << lines[2];
  EXPECT_LT(lines[2].size(), 170u);
}

TEST_F(EventFileTest, TenStartsAreKeptUntilThePlayerIsForgotten) {
  for (int i = 0; i < 12; i++) {
    EventFile::Begin();
    EventFile::Write("hub", "event", std::to_string(i));
  }
  EXPECT_EQ(FileCount(), 10u);
  EXPECT_TRUE(EventFile::Read().back().ends_with("11"));
  EventFile::Forget();
  EventFile::Write("hub", "event", "after");
  EXPECT_EQ(FileCount(), 0u);
  EXPECT_TRUE(EventFile::Read().empty());
}

}  // namespace
