/*
 * Checks AudioSource from two sides. The first tests let time pass with Step and look only at
 * IsPlaying and PlaybackTime; those built on SoundTest render with Hear and measure what arrives
 * in `left` and `right`. Each Hear leaves only its own stretch there, which is why many tests call
 * it twice: once to get past the start or a change, once to measure. Sources that are used one
 * after another in a loop are stopped before the next one starts, or they would be heard in its
 * measurement.
 */
#include <set>

#include "SoundTest.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Random.h"
#include "engine/core/Scene.h"
#include "engine/core/Time.h"

using namespace engine;

class AudioSourceTest : public TestGame {
 protected:
  // The object in the scene owns the source; the fixture keeps just a reference, which is good for
  // as long as that object lives. 96000 samples at 48000 a second make the two seconds that the
  // tests below count with.
  AudioSourceTest() : source(*SceneObject::Make("sound")->Add<AudioSource>()) {
    source.clip = std::make_shared<AudioClip>("two seconds", std::vector<int16_t>(2 * 48000));
  }
  AudioSource& source;
};

TEST_F(AudioSourceTest, LastsAsLongAsItsClipWhateverTheGameDoes) {
  // With the game's time at a standstill, the position can only come from the sound's own clock.
  Time::SetScale(0);
  source.isMuted = true;
  source.Play();
  EXPECT_TRUE(source.IsPlaying());
  Step(1, 1.9);  // longer than a frame of the game may last
  EXPECT_TRUE(source.IsPlaying());
  EXPECT_NEAR(source.PlaybackTime(), 1.9, 1e-4);
  // Play on a source that is playing begins anew, so the 2.1 seconds below count from here and
  // outlast the clip.
  source.Play();
  EXPECT_EQ(source.PlaybackTime(), 0);
  Step(1, 2.1);
  EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioSourceTest, MayGoRightAfterItsSoundWasTakenAway) {
  source.Play();
  source.clip = nullptr;
  source.Play();
  EXPECT_FALSE(source.IsPlaying());
  // The source goes with its scene, so nothing may touch it from here on. The test holds if the
  // step gets through.
  Scene::Active()->Unload();
  Scene::Make("next");
  Step();
}

TEST_F(AudioSourceTest, GoesOnAfterAPause) {
  source.Play();
  Step(1, 0.5);
  source.Pause();
  // Five times as long as the clip: if time counted during a pause, the sound would be over.
  Step(1, 10);
  EXPECT_FALSE(source.IsPlaying());
  source.Play();
  EXPECT_NEAR(source.PlaybackTime(), 0.5, 1e-4);
  source.Pause();
  source.SetPlaybackTime(1);
  Step(1, 0.5);
  source.Play();
  EXPECT_NEAR(source.PlaybackTime(), 1, 1e-4) << "who is sent elsewhere in a pause waits there";
  // Unlike Pause, Stop forgets the position.
  source.Stop();
  source.Play();
  EXPECT_EQ(source.PlaybackTime(), 0);
  source.Stop();
  source.SetEnabled(false);
  source.Play();
  EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioSourceTest, PitchCountsFromItsChangeOn) {
  source.loops = true;
  source.Play();
  Step(1, 1);
  // One second at pitch 1 and one at pitch 2 make 3 seconds of a clip of 2, so the loop stands at
  // 1. If the new pitch counted for the time before as well, it would be 4, and the loop would
  // stand at 0.
  source.pitch = 2;
  Step(1, 1);
  EXPECT_TRUE(source.IsPlaying());
  EXPECT_NEAR(source.PlaybackTime(), 1, 1e-4);
}

TEST_F(AudioSourceTest, EachStartHasAPitchOfItsOwn) {
  // After 0.1 seconds the positions lie between 0.1 * 0.5 = 0.05 and 0.1 * 2 = 0.2, and the set
  // counts how many differ. With one pitch for all starts it would hold a single one.
  source.pitchRange = {0.5f, 2};
  std::set<float> reached;
  for (int i = 0; i < 10; i++) {
    source.Play();
    Step(1, 0.1);
    reached.insert(source.PlaybackTime());
  }
  EXPECT_GT(reached.size(), 5u);
  EXPECT_GE(*reached.begin(), 0.0499f);
  EXPECT_LE(*reached.rbegin(), 0.2001f);
}

TEST_F(AudioSourceTest, CountsInSecondsWhateverTheRateOfItsClip) {
  for (const int rate : {24000, 44100, 48000}) {
    source.clip = std::make_shared<AudioClip>("two", std::vector<int16_t>(static_cast<size_t>(2 * rate)), 1, rate);
    source.Play();
    Step(1, 0.5);
    EXPECT_NEAR(source.PlaybackTime(), 0.5, 1e-3) << rate;
    // From 1.5 it goes on to 1.9, just before the end at 2, and then to 2.1, just behind it. A
    // position counted in samples of the wrong rate would miss one of the two.
    source.SetPlaybackTime(1.5f);
    EXPECT_NEAR(source.PlaybackTime(), 1.5, 1e-3) << rate;
    Step(1, 0.4);
    EXPECT_TRUE(source.IsPlaying()) << rate;
    Step(1, 0.2);
    EXPECT_FALSE(source.IsPlaying()) << rate;
  }
}

class SourceSoundTest : public SoundTest {
 protected:
  // Starts of a sound that is asked for in each frame, as frames of the game.
  std::vector<int> StartsOf(AudioSource& often, int frames) {
    std::vector<int> starts;
    for (int i = 0; i < frames; i++) {
      const float before = often.PlaybackTime();
      often.Play();
      // A start shows by the position falling back. The first one can't, as it goes from 0 to 0,
      // and is counted by hand. The clip must be longer than the gaps, or it would be over and at
      // 0 before a later start, which would then go unseen.
      if (often.PlaybackTime() < before || i == 0) starts.push_back(i);
      Hear(0.02);
    }
    return starts;
  }
};

TEST_F(SourceSoundTest, WhatIsAskedForInEachFrameStartsNowAndThenAtNoFixedRate) {
  AudioSource& often = Source(Tone(0.5, 200));
  often.startGap = {0.03f, 0.07f};
  often.pitchRange = {0.9f, 1.12f};
  const RandomGenerator::State before = Random::State();
  const std::vector<int> starts = StartsOf(often, 500);
  // Gaps of 0.03 to 0.07 seconds end on frames of 0.02, so they come to 2, 3 or 4 frames. That
  // makes between 125 and 250 starts in 500 frames, and the three lengths that are asked for
  // below.
  EXPECT_NEAR(static_cast<double>(starts.size()), 180, 30);
  std::set<int> gaps;
  for (size_t i = 1; i < starts.size(); i++) gaps.insert(starts[i] - starts[i - 1]);
  EXPECT_GE(gaps.size(), 3u);
  EXPECT_EQ(Random::State(), before);  // what is heard changes nothing in the game
}

TEST_F(SourceSoundTest, ItsNextUserHearsItWhateverTheLastOneDid) {
  AudioSource& source = Source(Tone(1, 200));
  // A gap of 100 seconds would swallow the second Play, and the fade to 0 would leave it silent.
  // Neither may outlive the change of user.
  source.startGap = {100, 100};
  source.Play();
  source.Fade(1, 0, 0.1f);
  Hear(0.2);
  // The three calls stand for an object that is put away and used again: off, renewed, on.
  source.Object().SetActive(false);
  source.Object().Renew();
  source.Object().SetActive(true);
  source.Play();
  Hear(0.2);
  EXPECT_NEAR(Peak(left), 0.25, 0.01);
}

TEST_F(SourceSoundTest, OneShotsOverlapAndOutliveTheirSource) {
  AudioSource& button = Source(Tone(1, 500, 0.1));
  button.volume = 0.5f;
  button.Play();
  button.Fade(1, 0, 0);  // fades the button's own sound, not the next one
  button.PlayOnce(Tone(1, 1000, 0.1));
  button.PlayOnce(Tone(1, 2000, 0.1), 2);
  // Destroyed before anything was rendered, so what is heard below no longer has a source.
  button.Object().Destroy();
  Hear(0.1);
  Hear(0.5);
  EXPECT_NEAR(Of(500, left), 0, 1e-3);
  // Both take the button's volume of 0.5 with them: 0.1 * 0.5 = 0.05, and for the second one, with
  // its own factor of 2, 0.1 * 0.5 * 2 = 0.1.
  EXPECT_NEAR(Of(1000, left), 0.05, 1e-3);
  EXPECT_NEAR(Of(2000, left), 0.1, 1e-3);
}

TEST_F(SourceSoundTest, MusicThatIsMovedAsideGetsNoLouderThere) {
  AudioSource& music = Source(Make(1, [](double t) { return 0.1 * std::sin(2 * std::numbers::pi * 500 * t); }, 2));
  music.pan = 0.5f;
  music.Play();
  Hear(0.1);
  // A clip with two channels keeps the side it is moved to as it is and loses on the other: 0.1 *
  // (1 - 0.5) = 0.05. A mono clip would gain on that side, up to 0.1414.
  EXPECT_NEAR(Of(500, left), 0.05, 0.005);
  EXPECT_NEAR(Of(500, right), 0.1, 0.005);
}

TEST_F(SourceSoundTest, OnlyWhoMovesWhileItSoundsChangesItsPitch) {
  SceneObject::Make("hero")->Add<AudioListener>();
  AudioSource& source = Source(Tone(9, 500), true);
  source.spatialBlend = source.dopplerLevel = 1;
  for (const float place : {10.0f, 8.0f}) {
    source.Object().SetPosition({place, 0, 0});
    source.Play();
    Hear(0.1);
    EXPECT_NEAR(source.PlaybackTime(), 0.1, 1e-3) << place;
    // 500 units in a frame of 0.02 seconds would be 25000 a second. If that counted as a flight,
    // the position would not be at 0.12 after it.
    source.Object().SetPosition({place, 500, 0});
    Hear(0.02);
    EXPECT_NEAR(source.PlaybackTime(), 0.12, 1e-3) << "who is put elsewhere does not fly there";
    source.Stop();
  }
}

// 340 units a second is the speed of sound. Nobody flies half as fast: who does was put elsewhere.
TEST_F(SourceSoundTest, WhoComesSoundsHigherAndWhoGoesLower) {
  SceneObject::Make("hero")->Add<AudioListener>();
  // The pitch is 340 / (340 - speed * level * blend): 34 at level 2 gives 340 / 272, and at blend
  // 0.5 it gives 340 / 323. At 180, above half the speed of sound, it stays 1. 160 at level 5
  // would make the divisor negative, and the pitch ends at its limit of 4.
  for (const auto& [speed, level, blend, pitch] : {std::tuple(34, 1.0f, 1.0f, 340 / 306.0),
                                                   {-34, 1, 1, 340 / 374.0},
                                                   {160, 1, 1, 340 / 180.0},
                                                   {-160, 1, 1, 340 / 500.0},
                                                   {180, 1, 1, 1},
                                                   {-180, 1, 1, 1},
                                                   {34, 2, 1, 340 / 272.0},
                                                   {34, 1, 0.5f, 340 / 323.0},
                                                   {160, 5, 1, 4}}) {
    AudioSource& source = Source(Tone(9, 500), true);
    source.dopplerLevel = level;
    source.spatialBlend = blend;
    // Comes nearer by speed * 0.02 units in each frame of 0.02 seconds. At 160 it has gone 41.6 of
    // its 100 units after 13 frames, so it never passes the listener, where the pitch would turn
    // round.
    const auto move = [&](int frame) { source.Object().SetPosition({0, 100 - speed * 0.02f * frame, 0}); };
    move(0);
    source.Play();
    // Three frames for the speed to be known, then ten that are measured, which are the 0.2
    // seconds divided by below.
    for (int frame = 1; frame <= 3; frame++) move(frame), Hear(0.02);
    const float before = source.PlaybackTime();
    for (int frame = 4; frame <= 13; frame++) move(frame), Hear(0.02);
    EXPECT_NEAR((source.PlaybackTime() - before) / 0.2, pitch, 0.01) << speed << " at " << level << " and " << blend;
    source.Stop();
  }
}

TEST_F(SourceSoundTest, WithoutEarsAllIsHeardAsItIs) {
  AudioSource& source = Source(Tone(1, 500), true);
  source.spatialBlend = source.dopplerLevel = 1;
  source.Play();
  for (int i = 0; i < 5; i++) source.Object().SetPosition({10 * i, 0, 0}), Hear(0.02);
  EXPECT_NEAR(source.PlaybackTime(), 0.1, 1e-3);
  EXPECT_NEAR(Peak(left), 0.25, 0.01);
}

TEST_F(SourceSoundTest, IsHeardFromWhereItIs) {
  SceneObject::Make("before him")->Add<AudioListener>();
  SceneObject* const hero = SceneObject::Make("hero");
  hero->Add<AudioListener>();
  // The first listener stays at 0, so the distances in the table, counted from 100, also tell
  // which one is heard with.
  hero->SetPosition({100, 0, 0});
  SceneObject::Make("deaf")->Add<AudioListener>()->SetEnabled(false);  // the last listener that is enabled counts
  struct {
    const char* name;
    Vec3 place;
    std::function<void(AudioSource&)> set;
    double left, right;
  } const cases[] = {
      {"flat", {110, 0, 0}, [](AudioSource& s) { s.spatialBlend = 0; }, 0.1, 0.1},
      {"half way", {100, 55.5, 0}, [](AudioSource&) {}, 0.05, 0.05},
      {"at the right", {101, 0, 0}, [](AudioSource&) {}, 0, 0.1414},
      {"at the left", {99, 0, 0}, [](AudioSource&) {}, 0.1414, 0},
      {"all around", {99, 0, 0}, [](AudioSource& s) { s.spread = 180; }, 0.1, 0.1},
      {"too far", {100, 200, 0}, [](AudioSource&) {}, 0, 0},
      {"logarithmic", {100, 4, 0}, [](AudioSource& s) { s.rolloffMode = AudioRolloffMode::Logarithmic; }, 0.025, 0.025},
      {"within a sharp edge", {103, 0, 0}, [](AudioSource& s) { s.minDistance = s.maxDistance = 5; }, 0.0632, 0.1265},
      {"beyond a sharp edge", {106, 0, 0}, [](AudioSource& s) { s.minDistance = s.maxDistance = 5; }, 0, 0},
      {"by a curve",
       {100, 5, 0},
       [](AudioSource& s) {
         s.rolloffMode = AudioRolloffMode::Custom;
         s.CustomCurve(AudioSourceCurveType::CustomRolloff).keys = {{0, 1, 0, -0.1f}, {10, 0, -0.1f, 0}};
       },
       0.05,
       0.05},
      {"only by a curve at a place",
       {101, 0, 0},
       [](AudioSource& s) {
         s.spatialBlend = 0;
         s.CustomCurve(AudioSourceCurveType::SpatialBlend).keys = {{0, 1, 0, 0}, {10, 1, 0, 0}};
       },
       0,
       0.1414},
      {"panned", {0, 0, 0}, [](AudioSource& s) { s.spatialBlend = 0, s.pan = -1; }, 0.1414, 0},
      {"panned too far", {0, 0, 0}, [](AudioSource& s) { s.spatialBlend = 0, s.pan = -3; }, 0.1414, 0},
      {"in stereo, panned",
       {0, 0, 0},
       [](AudioSource& s) {
         s.clip = Make(1, [](double t) { return 0.1 * std::sin(2 * std::numbers::pi * 500 * t); }, 2);
         s.spatialBlend = 0, s.pan = -1;
       },
       0.1,
       0},
  };
  // The last two have other names than in the table, or they would hide the `left` and `right`
  // that are measured.
  for (const auto& [name, place, set, toLeft, toRight] : cases) {
    AudioSource& source = Source(Tone(1, 500, 0.1));
    source.spatialBlend = 1;
    source.maxDistance = 110;
    source.Object().SetPosition(place);
    set(source);
    source.Play();
    Hear(0.02);
    Hear(0.2);
    EXPECT_NEAR(Of(500, left), toLeft, 2e-3) << name;
    EXPECT_NEAR(Of(500, right), toRight, 2e-3) << name;
    source.Stop();
    Hear(0.02);
  }

  AudioSource& train = Source(Tone(3, 1000, 0.1));
  train.spatialBlend = train.dopplerLevel = 1;
  train.Object().SetPosition({200, 0, 0});
  train.Play();
  Hear(0.02);
  std::vector<float> heard;
  for (int i = 0; i < 50; i++) {
    train.Object().SetPosition({200 - 0.02 * 34 * i, 0, 0});  // a tenth of the speed of sound
    Hear(0.02);
    // The frames are joined to one stretch of sound. Breaks between them would take strength from
    // the tone of 1000 / 0.9 = 1111 Hz.
    if (i > 1) heard.insert(heard.end(), right.begin(), right.end());
  }
  EXPECT_GT(Of(1000 / 0.9, heard), 0.08);
}
