#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <stdlib.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <set>
#include <string>
#include <utility>

#include "engine/data/FolderLock.h"

namespace {

// The program itself, as somebody starts it, without a display or loudspeakers.
class ProgramTest : public testing::Test {
 protected:
  ProgramTest() {
    char name[] = "/tmp/programXXXXXX";
    folder = mkdtemp(name);
  }
  ~ProgramTest() override { std::filesystem::remove_all(folder); }

  // Under the sanitizers, what the graphics driver still holds when SDL unloads it would count as lost.
  std::string Command(const std::string& options) const {
    return "exec env LSAN_OPTIONS=detect_leaks=0 TMPDIR=" + folder +
           " SDL_VIDEODRIVER=offscreen SDL_AUDIODRIVER=dummy " GAME " " + options;
  }
  // The first line that has these words; then the program is ended.
  std::string ReadLine(const std::string& options, const std::string& words) const {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return "";
    const pid_t child = fork();
    if (child == 0) {
      dup2(ends[1], STDOUT_FILENO);
      dup2(ends[1], STDERR_FILENO);
      execl("/bin/sh", "sh", "-c", Command(options).c_str(), nullptr);
      _exit(1);
    }
    close(ends[1]);
    FILE* const output = fdopen(ends[0], "r");
    std::string line;
    const auto isFound = [&] { return line.find(words) != std::string::npos; };
    for (char part[1000]; !isFound() && std::fgets(part, sizeof(part), output);) line = part;
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    std::fclose(output);
    return isFound() ? line : "";
  }
  std::string Run(const std::string& options) const {
    FILE* const output = popen(Command(options).c_str(), "r");
    std::string text;
    for (char part[1000]; std::fgets(part, sizeof(part), output);) text += part;
    EXPECT_EQ(pclose(output), 0) << options;
    return text;
  }
  std::string Draw(const std::string& options) const {
    Run(options + " --size 180x320 --picture " + folder + "/picture.png");
    std::ifstream file(folder + "/picture.png", std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }

  std::string folder;
};

TEST_F(ProgramTest, EachStartHasLuckOfItsOwn) {
  const auto luck = [this] { return ReadLine("--log --save " + folder + "/player", "random numbers go on from"); };
  const std::string first = luck(), second = luck();
  EXPECT_FALSE(first.empty());
  EXPECT_NE(first, second);
}

TEST_F(ProgramTest, ALinkOpensTheGame) {
  EXPECT_NE(ReadLine("--log --frames 100 --save " + folder + "/player --link 'grimwick://gift?a=1'", "Deeplink Data"),
            "");
}

// Two games can't use one folder: the second start only tells the first game which link it was opened with.
TEST_F(ProgramTest, ALinkReachesTheGameThatIsOpen) {
  const std::string player = folder + "/player";
  std::filesystem::create_directory(player);
  engine::FolderLock open;
  ASSERT_TRUE(open.Take(player + "/lock"));
  for (const char* link : {"grimwick://gift?a=1", "grimwick://b"}) {
    Run("--frames 5 --save " + player + " --link '" + link + "'");
  }
  std::set<std::string> links;
  for (const auto& each : std::filesystem::directory_iterator(player + "/links")) {
    std::ifstream file(each.path());
    links.emplace(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
  }
  EXPECT_EQ(links, (std::set<std::string>{"grimwick://b", "grimwick://gift?a=1"}));
}

// The events of a game can be read after it, and its last frame is drawn.
TEST_F(ProgramTest, ARunIsTheOneThatWasAskedFor) {
  const std::string picture = folder + "/end.png", player = " --frames 150 --save " + folder + "/player";
  const std::pair<std::string, const char*> runs[] = {
      {"--stage 2 --scene scenes/GameScene", "stage_start: stage_index 1, stage_attempt 1, game_mode replay"},
      {"--stage 3 --boss-rush extreme", "stage_start: stage_index 2, stage_attempt 1, game_mode dailyModeExtreme"}};
  for (const auto& [options, told] : runs) {
    Run(options + player + " --size 180x320 --picture " + picture);
    EXPECT_TRUE(std::filesystem::remove(picture)) << options;
    const std::string events = Run("--events" + player);
    EXPECT_NE(events.find(told), std::string::npos) << options << "\n" << events;
  }
}

// Sets the language as if the device spoke it.
TEST_F(ProgramTest, ALanguageCanBeAskedFor) {
  const std::string settings = "--draw popups/settings unused", english = Draw(settings);
  EXPECT_FALSE(english.empty());
  EXPECT_FALSE(Draw(settings + " --language de") == english);
}

TEST_F(ProgramTest, WhatIsRecordedOrDrawnRepeats) {
  const std::string input = folder + "/input", recorded = Run("--frames 20 --record " + input);
  EXPECT_FALSE(recorded.empty());
  EXPECT_EQ(Run("--replay " + input), recorded);
  const std::string run = "--stage 1 --trial 'goblin*9' --at 0.5", picture = Draw(run);
  EXPECT_FALSE(picture.empty());
  EXPECT_TRUE(Draw(run) == picture);
  for (const auto& left : std::filesystem::directory_iterator(folder)) {
    EXPECT_FALSE(left.is_directory()) << left.path() << ": saves of a game that nobody will go on with";
  }
}

}  // namespace
