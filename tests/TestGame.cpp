#include "TestGame.h"

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>

#include "Album.h"
#include "Differences.h"
#include "Program.h"
#include "engine/App.h"
#include "engine/content/Assets.h"
#include "engine/core/Background.h"
#include "engine/core/Random.h"
#include "engine/data/Files.h"
#include "engine/ui/Style.h"
#include "engine/world/Pointer.h"

using namespace engine;

static const Log::Capture* running = nullptr;

TestGame::TestGame() : folder(std::filesystem::temp_directory_path() / ("game" + std::to_string(getpid()))) {
  running = &*log;
  Log::SetFilter(Log::Level::Error);
  Album::Open();
  std::filesystem::remove_all(folder);  // left by a killed process with the same number
  Begin();
}

// A program may have so many files open and no more.
static void ExpectNoneOpenIn(const std::filesystem::path& folder) {
  std::error_code isGone;
  for (const auto& each : std::filesystem::directory_iterator("/proc/self/fd", isGone)) {
    const std::string file = std::filesystem::read_symlink(each, isGone).string();
    EXPECT_FALSE(file.starts_with(folder.string() + "/")) << file << " was left open";
  }
}

// The frame goes on after an exception, and so would a test that looks for something else.
static void ExpectNoException(const std::vector<Log::Line>& lines) {
  const auto thrown = std::ranges::find(lines, Log::Level::Exception, &Log::Line::level);
  if (thrown == lines.end()) return;
  const std::string file = GAME_FOLDER "/tests/golden/exceptions.txt";  // tests that are known to throw
  const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
  const std::string name = fmt::format("{}.{}\n", test.test_suite_name(), test.name());
  const std::string known = Files::Read(file).value_or("");
  if (("\n" + known).find("\n" + name) != std::string::npos) return;
  if (std::getenv("GOLDEN")) {
    Differences::Note("exceptions", {{"an exception is allowed: " + thrown->text, name.substr(0, name.size() - 1)}});
    std::ofstream(file, std::ios::app) << name;
    return;
  }
  ADD_FAILURE() << "an exception was thrown: " << thrown->text
                << "\nDoes the test want it? Then let it hold a Log::Capture meanwhile, or add to " << file << "\n"
                << name;
}

TestGame::~TestGame() {
  Program::End();
  ExpectNoneOpenIn(folder);
  std::filesystem::remove_all(folder);
  running = nullptr;
  const std::vector<Log::Line> lines = std::move(log->lines);
  log.reset();
  ExpectNoException(lines);
  if (!HasFailure()) return;
  for (const Log::Line& each : lines) Log::Write(each.level, each.text);
}

void TestGame::TellLog() {
  if (!running) return;
  for (const Log::Line& each : running->lines) std::fprintf(stderr, "%s\n", each.text.c_str());
}

void TestGame::Restart() {
  Program::End();
  Begin();
}

void TestGame::Begin() {
  Files::SetPersistentFolder(folder.string());
  Time::SetDeviceMicroseconds(1'790'000'000'000'000);  // in September 2026
  const char* luck = std::getenv("SEED");
  Random::Seed(luck ? std::atoi(luck) : 1);
  Background::SetWaiting(true);
  Assets::SetFolder(GAME_FOLDER "/assets");
  Style::Use("kit/style");
  if (hasOwnAssets) Assets::SetFolder((folder / "assets").string());
}

void TestGame::Step(int frames, double delta) {
  for (int i = 0; i < frames; i++) App::Step(delta, !Album::IsWanted());
}

void TestGame::StepSeconds(double seconds, double delta) {
  Step(static_cast<int>(seconds / delta + 0.5), delta);
  if (seconds >= 0.5) Album::Add();
}

void TestGame::Press(Vec2 place, int64_t finger) {
  Pointer::Feed({Pointer::Change::Press, finger, place});
  Step();
}
void TestGame::Move(Vec2 place, int64_t finger) {
  Pointer::Feed({Pointer::Change::Move, finger, place});
  Step();
}
void TestGame::Release(Vec2 place, int64_t finger) {
  Pointer::Feed({Pointer::Change::Release, finger, place});
  Step();
}
void TestGame::Tap(Vec2 place) {
  Press(place);
  Release(place);
}

void TestGame::CopyAssets() {
  if (hasOwnAssets) return;
  std::filesystem::copy(Assets::Folder(), folder / "assets", std::filesystem::copy_options::recursive);
}

void TestGame::ChangeAsset(const std::string& path, const std::string& from, const std::string& to) {
  CopyAssets();
  std::string text = Files::Read((folder / "assets" / path).string()).value();
  const size_t place = text.find(from);
  ASSERT_NE(place, std::string::npos) << path << " has no " << from;
  WriteAsset(path, text.replace(place, from.size(), to));
}

void TestGame::WriteAsset(const std::string& path, const std::string& text) {
  const std::filesystem::path file = folder / "assets" / path;
  std::filesystem::create_directories(file.parent_path());
  std::ofstream(file) << text;
  hasOwnAssets = true;
  Assets::SetFolder((folder / "assets").string());
}
