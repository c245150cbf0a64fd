#include "TestGame.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"

using namespace engine;

class AudioSourceTest : public TestGame {
 protected:
  AudioSourceTest() : source(*SceneObject::Make("sound")->Add<AudioSource>()) {
    source.clip = std::make_shared<AudioClip>("two seconds", std::vector<int16_t>(2 * 48000));
  }
  AudioSource& source;
};

TEST_F(AudioSourceTest, LastsAsLongAsItsClipWhateverTheGameDoes) {
  Time::SetScale(0);
  source.isMuted = true;
  source.Play();
  EXPECT_TRUE(source.IsPlaying());
  Step(1, 1.9);  // longer than a frame of the game may last
  EXPECT_TRUE(source.IsPlaying());
  EXPECT_NEAR(source.PlaybackTime(), 1.9, 1e-4);
  source.Play();
  EXPECT_EQ(source.PlaybackTime(), 0);
  Step(1, 2.1);
  EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioSourceTest, GoesOnAfterAPause) {
  source.Play();
  Step(1, 0.5);
  source.Pause();
  Step(1, 10);
  EXPECT_FALSE(source.IsPlaying());
  source.Play();
  EXPECT_NEAR(source.PlaybackTime(), 0.5, 1e-4);
  source.Stop();
  source.Play();
  EXPECT_EQ(source.PlaybackTime(), 0);
}

TEST_F(AudioSourceTest, PitchCountsFromItsChangeOn) {
  source.loops = true;
  source.Play();
  Step(1, 1);
  source.pitch = 2;
  Step(1, 1);
  EXPECT_TRUE(source.IsPlaying());
  EXPECT_NEAR(source.PlaybackTime(), 1, 1e-4);
}
