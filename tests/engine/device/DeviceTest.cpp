/*
 * Checks what Device reports and does: language, id, links, clipboard, quality, reachability, the
 * screen saver and the opening of addresses. Where the answer depends on environment variables, an
 * Environment object sets them for one scope and puts them back after it. The tests of the screen
 * saver and of the program that opens pages run on DrawnGame, the others on TestGame.
 */
#include <SDL.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <optional>
#include <thread>

#include "DrawnGame.h"
#include "engine/data/Files.h"
#include "engine/device/Device.h"

using namespace engine;

class DeviceStateTest : public TestGame {};

// A variable of the environment, as it was before afterwards; null stands for none.
class Environment {
 public:
  Environment(const char* name, const char* value) : name(name) {
    // Copied into a string before Set runs, since changing the variable may invalidate the pointer
    // from getenv.
    if (const char* old = std::getenv(name)) before = old;
    Set(value);
  }
  ~Environment() { Set(before ? before->c_str() : nullptr); }
  Environment(const Environment&) = delete;
  Environment& operator=(const Environment&) = delete;

 private:
  void Set(const char* value) const { value ? setenv(name, value, 1) : unsetenv(name); }
  // Only the pointer is kept, so the name must outlive the object; the tests pass literals.
  const char* name;
  std::optional<std::string> before;
};

TEST_F(DeviceStateTest, SpeaksTheLanguageThatIsSetForAllOrElseTheUsualOne) {
  struct {
    const char *all, *usual, *language;
  } const cases[] = {
      {nullptr, nullptr, "en"},       {nullptr, "de_DE.UTF-8", "de"}, {"", "de_DE.UTF-8", "de"},
      {"fr_FR", "de_DE.UTF-8", "fr"}, {"C.UTF-8", "de", "en"},        {nullptr, "POSIX", "en"},
      {nullptr, "zh_CN", "zh"},       {nullptr, "zh_TW", "zh-Hant"},  {"zh_HK.UTF-8", "en", "zh-Hant"},
  };
  for (const auto& [all, usual, language] : cases) {
    const Environment one("LC_ALL", all), other("LANG", usual);
    EXPECT_EQ(Device::SystemLanguage(), language) << (all ? all : "-") << " " << (usual ? usual : "-");
  }
}

TEST_F(DeviceStateTest, IsTheSameAtEachStart) {
  const std::string id = Device::Id();
  EXPECT_GT(id.size(), 20u);
  Restart();
  EXPECT_EQ(Device::Id(), id);
}

TEST_F(DeviceStateTest, OpensNothingButWebPages) {
  for (const char* page : {"https://a.b/c", "http://a.b"}) EXPECT_TRUE(Device::OpenAddress(page)) << page;
  // The check is strict about the start of the text: even a leading space or a missing scheme is
  // refused, and so is something a program would take for an option.
  for (const char* other : {"", "file:///etc/passwd", "ftp://a.b", "--version", "a.b", " https://a.b"}) {
    EXPECT_FALSE(Device::OpenAddress(other)) << other;
  }
}

TEST_F(DeviceStateTest, ALinkIsPassedOnce) {
  EXPECT_EQ(Device::TakePassedLink(), "");
  Device::PassLink("game://a");
  Device::PassLink("game://b");
  // Links come out in the order they went in, each once, and an empty text says that none is left.
  for (const char* link : {"game://a", "game://b", ""}) EXPECT_EQ(Device::TakePassedLink(), link);
  Device::CopyText("code");
  EXPECT_EQ(Device::CopiedText(), "code");
}

TEST_F(DeviceStateTest, ALinkThatCannotBeDeletedIsTakenOnce) {
  // A folder takes the place of a file with this name. The link must still arrive, and only once.
  Files::MakeFolder(Folder() + "/links/0.link");
  Device::PassLink("game://a");
  Log::Capture log;
  EXPECT_EQ(Device::TakePassedLink(), "game://a");
  // The second call has nothing to hand over and must not add a line to the log either.
  const size_t told = log.lines.size();
  EXPECT_EQ(Device::TakePassedLink(), "");
  EXPECT_EQ(log.lines.size(), told);
}

TEST_F(DeviceStateTest, HasNoQualityBeyondItsLevels) {
  const int most = static_cast<int>(Device::QualityLevels().size()) - 1;
  // Levels count from 0, so the last one is the size less one; a wish outside the range ends at
  // the nearest level.
  for (const auto& [wanted, level] : {std::pair(-1, 0), {0, 0}, {most, most}, {most + 1, most}}) {
    Device::SetQuality(wanted);
    EXPECT_EQ(Device::Quality(), level) << wanted;
  }
}

TEST_F(DeviceStateTest, IsReachedAsSomebodySays) {
  for (const Reachability each : {Reachability::None, Reachability::Carrier, Reachability::Local}) {
    Device::SetReachability(each);
    EXPECT_EQ(Device::GetReachability(), each);
  }
}

class DrawnDeviceTest : public DrawnGame {};

TEST_F(DrawnDeviceTest, TheScreenGoesDarkUnlessItIsKeptAwake) {
  EXPECT_TRUE(SDL_IsScreenSaverEnabled());
  Device::KeepAwake(true);
  EXPECT_FALSE(SDL_IsScreenSaverEnabled());
  Device::KeepAwake(false);
  EXPECT_TRUE(SDL_IsScreenSaverEnabled());
}

TEST_F(DrawnDeviceTest, AnAddressIsOpenedAsItStandsOrReportedAsNotOpened) {
  // The address is full of characters with a meaning to a shell. It has to arrive as one argument,
  // with nothing expanded or split.
  const std::string programs = Folder() + "/programs", told = Folder() + "/told", address = "https://a.b/?c=$(d)&e f;g";
  std::filesystem::create_directories(programs);
  // The only folder on the path is still empty, so no program can be found until the script is
  // written into it.
  const Environment path("PATH", programs.c_str());
  EXPECT_FALSE(Device::OpenAddress(address)) << "nothing here opens pages";
  const std::string program = programs + "/xdg-open";
  // The script writes the number of its arguments and the first of them. The temporary stream
  // closes at the end of this statement, which matters because Linux refuses to run a file that is
  // still open for writing.
  std::ofstream(program) << "#!/bin/sh\necho \"$#:$1\" > " << told << "\n";
  std::filesystem::permissions(program, std::filesystem::perms::owner_all);
  EXPECT_TRUE(Device::OpenAddress(address));
  std::string line;
  // The script runs in a process of its own, so its file may appear later: this looks every 10 ms,
  // up to 1000 times, about ten seconds.
  for (int i = 0; i < 1000 && line.empty(); i++) {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    std::ifstream file(told);
    std::getline(file, line);
  }
  EXPECT_EQ(line, "1:" + address);
}
