#include <gtest/gtest.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "Differences.h"
#include "TestGame.h"
#include "engine/audio/AudioClip.h"
#include "engine/content/Assets.h"
#include "engine/draw/Sprite.h"

// Graphics drivers stay loaded: what they keep to their end would else be taken for leaks of the game.
extern "C" int dlclose(void*) { return 0; }

// Otherwise a crash wouldn't name its test, and the log would be lost.
static void NameTest(int signal) {
  if (const testing::TestInfo* test = testing::UnitTest::GetInstance()->current_test_info()) {
    std::fprintf(stderr, "%s.%s ends the program: %s\n", test->test_suite_name(), test->name(), strsignal(signal));
  }
  TestGame::TellLog();
  std::signal(signal, SIG_DFL);
  std::raise(signal);
}

#if __has_feature(address_sanitizer)  // the sanitizer tells more itself, but not of this signal
extern "C" void __sanitizer_set_death_callback(void (*call)());
[[maybe_unused]] static const bool areNamed = [] {
  __sanitizer_set_death_callback(&TestGame::TellLog);
  std::signal(SIGABRT, NameTest);
  return true;
}();
#else
[[maybe_unused]] static const bool areNamed = [] {
  for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) std::signal(signal, NameTest);
  return true;
}();
#endif

int main(int count, char** arguments) {
  if (count == 2 && std::strcmp(arguments[1], "--differences") == 0) {  // prints what the tests' processes have noted
    std::fputs(Differences::Tell(Differences::Noted()).c_str(), stdout);
    return 0;
  }
  testing::InitGoogleTest(&count, arguments);
  engine::Assets::AddSource(engine::Sprites::Find);
  engine::Assets::AddSource(engine::AudioClips::Find);
  const int result = RUN_ALL_TESTS();
  if (!std::getenv("DIFFERENCES")) std::fputs(Differences::Tell(Differences::Noted()).c_str(), stdout);
  const testing::UnitTest& tests = *testing::UnitTest::GetInstance();
  std::printf("%d passed, %d failed\n", tests.successful_test_count(), tests.failed_test_count());
  return result;
}
