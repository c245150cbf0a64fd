#include <gtest/gtest.h>

#include <cstdio>

#include "engine/audio/AudioClip.h"
#include "engine/content/Assets.h"
#include "engine/draw/Sprite.h"

// Graphics drivers stay loaded: what they keep to their end would else be taken for leaks of the game.
extern "C" int dlclose(void*) { return 0; }

int main(int count, char** arguments) {
  testing::InitGoogleTest(&count, arguments);
  engine::Assets::AddSource(engine::Sprites::Find);
  engine::Assets::AddSource(engine::AudioClips::Find);
  const int result = RUN_ALL_TESTS();
  const testing::UnitTest& tests = *testing::UnitTest::GetInstance();
  std::printf("%d passed, %d failed\n", tests.successful_test_count(), tests.failed_test_count());
  return result;
}
