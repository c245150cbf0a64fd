/*
 * Plays sources through the game's mixer and checks what comes out: no clicks, layers in step,
 * limits on loudness and voices, fades, and groups with their snapshots. Hear lets frames of the
 * game pass, which carry the changes over; Render goes on without them. Some tests have a Mixer of
 * their own, where Start, Change and Pause reach the sound only with HandOver, and Render then
 * advances it. The device tests let SDL's drivers do the rendering on another thread, so they wait
 * for a result instead of counting samples.
 */
#include <SDL.h>

#include <chrono>
#include <limits>

#include "SoundTest.h"
#include "engine/audio/Mixer.h"
#include "engine/content/Assets.h"
#include "engine/core/Time.h"

using namespace engine;

class MixerTest : public SoundTest {};

TEST_F(MixerTest, NothingClicks) {
  // A whole number of waves, so that its seam is unheard; none of the moments below falls on the end of a wave.
  AudioSource& source = Source(Tone(0.5, 206), true);
  source.group = std::make_shared<AudioMixerGroup>(AudioMixerGroup{.exposedVolume = "Music"});
  const auto quiet = std::make_shared<AudioMixerSnapshot>();
  quiet->levels = {{.group = source.group, .volume = 0.2f}};
  const auto crowd = Tone(3, 200, 0.01);
  // The order matters: each moment starts from what the ones before it have left. "Unmuted" needs
  // the muted source, and "heard again" needs the crowd that took its voice.
  const std::pair<const char*, std::function<void()>> moments[] = {
      {"loop and start", [&] { source.Play(); }},
      {"quieter", [&] { source.volume = 0.1f; }},
      {"louder", [&] { source.volume = 1; }},
      {"muted", [&] { source.isMuted = true; }},
      {"unmuted", [&] { source.isMuted = false; }},
      {"restart", [&] { source.Play(); }},
      {"paused", [&] { source.Pause(); }},
      {"goes on", [&] { source.Play(); }},
      {"another place", [&] { source.SetPlaybackTime(0.1237f); }},
      {"faded", [&] { source.Fade(1, 0, 0.3f); }},
      {"faded the other way before it is there", [&] { source.Fade(0, 1, 0.3f); }},
      {"at once", [&] { source.Fade(0.2f, 0.2f, 0); }},
      {"at once again", [&] { source.Fade(1, 1, 0); }},
      {"muffled", [&] { source.filters.lowPass = {300, 1}; }},
      {"clear", [&] { source.filters.lowPass.reset(); }},
      {"echo", [&] { source.filters.echo = {.decay = 0.5f, .delay = 103.1f}; }},
      {"no echo", [&] { source.filters.echo.reset(); }},
      {"reverb", [&] { source.filters.reverb = AudioFilters::Reverb(); }},
      {"no reverb", [&] { source.filters.reverb.reset(); }},
      {"no longer heard",
       [&] {
         source.priority = 200;
         // As many sounds as there are real voices, each more important than a priority of 200:
         // none is left for the source, which goes on unheard.
         for (int i = 0; i < Audio::kRealVoices; i++) Source(crowd).Play();
       }},
      {"heard again", [&] { source.priority = 1; }},
      {"its group is muted", [&] { Audio::SetExposedVolume("Music", 0); }},
      {"its group is heard again", [&] { Audio::SetExposedVolume("Music", 1); }},
      {"its group steps back", [&] { Audio::TransitionTo(quiet, 0.2f); }},
      {"its group comes forward", [&] { Audio::TransitionTo(nullptr, 0.2f); }},
      {"switched off", [&] { source.Object().SetActive(false); }},
      {"nothing is left", [] {}},
  };
  for (const auto& [name, act] : moments) {
    act();
    Hear(0.21);
    EXPECT_LT(LargestStep(), 0.02f) << name;  // the tone alone has 0.007; the quietest cut more than 0.1
    // Asks for sound only where the source should be heard, as silence has no clicks either and
    // would pass. A fade to 0 still gets through, because its stretch begins loud.
    if (source.Object().IsActive() && !source.isMuted && source.volume == 1 && source.IsPlaying() &&
        source.priority < 200) {
      EXPECT_GT(Peak(left), 0.1f) << name;
    }
  }
}

// One is the other upside down: whenever they are a sample apart, something is heard.
TEST_F(MixerTest, LayersStayInStepWhateverHappens) {
  // The slow factor changes the loudness all the time. A plain tone would cancel itself again
  // after a shift by a whole wave and hide that the two are apart.
  const auto wave = [](double t) { return 0.4 * std::sin(2000 * t) * std::sin(31 * t); };
  AudioSource& up = Source(Make(1.7, wave), true);
  AudioSource& down = Source(Make(1.7, [&](double t) { return -wave(t); }), true);
  AudioSource* const both[] = {&up, &down};
  // Silent, so that it takes voices but adds nothing to the peak.
  const auto crowd = Tone(0.3, 100, 0);
  for (AudioSource* each : both) each->Play();
  // Four rounds of six states. A round lasts over 6 seconds and the clip 1.7, so the changes meet
  // the loop at different places.
  for (int second = 0; second < 24; second++) {
    switch (second % 6) {
      case 1:
        up.volume = 0;  // heard and unheard ones advance alike
        break;
      case 2:
        up.volume = 1;
        for (int i = 0; i < 100; i++) Source(crowd).Play();
        down.priority = 200;
        break;
      case 3:
        down.priority = 128;
        for (AudioSource* each : both) each->Pause();
        break;
      case 4:
        for (AudioSource* each : both) each->Play();
        break;
      case 5:
        for (AudioSource* each : both) each->pitch = 1.37f;
        break;
      default:
        for (AudioSource* each : both) each->pitch = 1;
    }
    Hear(0.04);  // by now the change has been reached
    Hear(1);
    // In these two states one of the pair is unheard, so the other one can't be cancelled. The
    // positions must agree even then.
    if (second % 6 != 1 && second % 6 != 2) {
      EXPECT_LT(Peak(left), 1e-4f) << second;
    }
    EXPECT_EQ(up.PlaybackTime(), down.PlaybackTime()) << second;
  }
}

TEST_F(MixerTest, ASoundBeginsWithTheFirstSampleAfterItsFrame) {
  const Clip stroke = Make(0.1, [](double) { return 0.5; });
  AudioSource& source = Source(stroke);
  Hear(0.1);
  source.Play();
  EXPECT_TRUE(source.IsPlaying());
  Hear(0.02);
  // Frame 50 is just behind the 48 of the limiter's delay. If the sound had begun any later within
  // the frame, there would not be 0.5 here yet.
  EXPECT_NEAR(left[50], 0.5f, 1e-3f);  // the limiter looks a millisecond ahead
  Hear(0.1);
  EXPECT_FALSE(source.IsPlaying());
}

TEST_F(MixerTest, ManyTogetherStayBelowTheLimitAndDontPump) {
  // Together they would reach 50 at worst, far above what may come out.
  for (int i = 0; i < 100; i++) Source(Tone(1, 100 + i * 7, 0.5)).Play();
  Hear(1);
  EXPECT_LT(Peak(left), 0.8914f);  // -1 dB
  EXPECT_GT(Peak(left), 0.7f);
  // The crowd is over after its second. This one gives the limiter time to let go, or the lone
  // tone would be too quiet.
  Hear(1);
  AudioSource& alone = Source(Tone(1, 100, 0.5));
  alone.Play();
  Hear(0.5);
  EXPECT_NEAR(Peak(left), 0.5f, 0.01f);  // back at full loudness
}

TEST_F(MixerTest, TheImportantOnesAreHeardAndTheLeastImportantEnds) {
  std::vector<AudioSource*> crowd;
  const Clip murmur = Tone(5, 100, 0.01);
  AudioSource& music = Source(Tone(5, 1000, 0.1));
  music.priority = 0;
  music.Play();
  // With the music this is one sound more than there are places, so exactly one must end. All of
  // the crowd are equally important, which leaves the age to decide.
  for (int i = 0; i < Audio::kVirtualVoices; i++) {
    crowd.push_back(&Source(murmur));
    crowd.back()->Play();
  }
  EXPECT_FALSE(crowd[0]->IsPlaying());  // the oldest sound made room for the last one
  EXPECT_TRUE(crowd[1]->IsPlaying());
  AudioSource& late = Source(murmur);
  // Less important than all that play, so it is the one that ends, although it is the newest.
  late.priority = 255;
  late.Play();
  EXPECT_FALSE(late.IsPlaying());
  Hear(0.02);
  Hear(0.5);
  EXPECT_NEAR(Of(1000, left), 0.1, 0.01);
  // The music holds one of the real voices; the others each add 0.01 of the same tone.
  EXPECT_NEAR(Of(100, left), 0.01 * (Audio::kRealVoices - 1), 0.01);
  crowd[1]->Stop();
  // Lets the mixer see that a place is free. The next sound can then take it, and crowd[2], by now
  // the oldest of the crowd, stays.
  Hear(0.02);
  AudioSource& next = Source(murmur);
  next.Play();
  Hear(0.02);
  EXPECT_TRUE(next.IsPlaying());
  EXPECT_TRUE(crowd[2]->IsPlaying());
  music.priority = 255;  // the lowest priority, while it plays
  // The first stretch still has the change of voices in it, the second one is measured.
  Hear(0.1);
  Hear(0.1);
  EXPECT_NEAR(Of(1000, left), 0, 0.01);
}

TEST_F(MixerTest, WhatHadToMakeRoomWhileItWaitedBeginsAnew) {
  const Clip murmur = Tone(5, 100, 0.01);
  AudioSource& music = Source(murmur);
  music.Play();
  Hear(0.1);
  music.Pause();
  std::vector<AudioSource*> crowd;
  // Fills all places, so the paused music loses its own and with it the position of 0.1 seconds.
  // Stopping the crowd doesn't bring that back.
  for (int i = 0; i < Audio::kVirtualVoices; i++) crowd.emplace_back(&Source(murmur))->Play();
  for (AudioSource* each : crowd) each->Stop();
  Hear(0.1);
  music.Play();
  EXPECT_TRUE(music.IsPlaying());
  EXPECT_EQ(music.PlaybackTime(), 0);
}

TEST_F(MixerTest, AFadeGoesOnWithoutFrames) {
  AudioSource& source = Source(Tone(5, 1000, 0.5));
  source.Fade(0, 1, 1);
  source.Play();
  Hear(0.02);
  // From here on only the mixer runs, with no frame of the game in between.
  Render(kRate / 2);
  left.clear();
  Render(kRate / 100);
  // 0.02 seconds with a frame and 0.5 without one: the fade stands at 0.52. `left` was emptied
  // before because Render adds to it. The window of 0.01 holds ten waves, enough to meet their
  // peak.
  EXPECT_NEAR(Peak(left), 0.5 * 0.52, 0.01);
  Render(kRate);
  source.Play();  // the music has faded in by then
  Hear(1);
  Hear(0.02);
  EXPECT_NEAR(Peak(left), 0.5, 0.01);
}

TEST_F(MixerTest, AFadeGoesOnWhileNobodyHearsIt) {
  AudioSource& source = Source(Tone(5, 1000, 0.5));
  source.isMuted = true;
  source.Play();
  Hear(0.1);
  source.Fade(1, 0.2f, 0.5f);
  Hear(0.6);
  source.isMuted = false;
  Hear(0.04);
  Hear(0.1);
  // The fade was over before the sound came back: 0.5 * 0.2 = 0.1. If it had waited, it would
  // still be near 0.5.
  EXPECT_NEAR(Peak(left), 0.1, 0.01);
}

TEST_F(MixerTest, AFadeIsAsLongWhenItsSoundBeginsAgain) {
  AudioSource& source = Source(Tone(5, 1000, 0.5));
  source.Fade(0, 1, 1);
  source.Play();
  Hear(0.5);
  source.Play();
  Hear(0.02);
  Hear(0.08);
  // The second Play leaves the fade alone: 0.5 + 0.02 + 0.08 = 0.6 of its second are over, and 0.5
  // * 0.6 = 0.3. Begun anew it would give 0.05.
  EXPECT_NEAR(Peak(left), 0.3, 0.01);
  Hear(0.42);
  Hear(0.1);
  EXPECT_NEAR(Peak(left), 0.5, 0.01);
}

TEST_F(MixerTest, AFadeThatHurriesEndsTheSlowOne) {
  AudioSource& source = Source(Tone(5, 1000, 0.5));
  source.Fade(0, 1, 30);
  source.Play();
  // By now the slow fade has come to just 0.5 / 30 of the loudness. If it still held the sound
  // back, the peak would stay near 0.
  Hear(0.5);
  source.Fade(0, 1, 0.2f);
  Hear(0.22);
  Hear(0.1);
  EXPECT_NEAR(Peak(left), 0.5, 0.01);
}

TEST_F(MixerTest, AHordeDoesntBuzzAtTheFrameRate) {
  std::vector<AudioSource*> hits;
  // Hits of 4 milliseconds in frames of 20: begun together they would leave 16 of silence, 50
  // times a second.
  for (int i = 0; i < 10; i++) hits.push_back(&Source(Tone(0.004, 1000, 0.05)));
  std::vector<float> loudness;
  for (int frame = 0; frame < 100; frame++) {
    for (AudioSource* hit : hits) hit->PlayOnce(hit->clip);
    Hear(0.02);
    // Without its sign the wave becomes its loudness. The part at 50 Hz is then the buzz, and the
    // part at 0 the steady sound that it is compared with.
    for (const float sample : left) loudness.push_back(std::abs(sample));
  }
  EXPECT_LT(Of(50, loudness) / Of(0, loudness), 0.5);  // if all began at once it would be almost 1
}

// Layers of music would fall out of step.
TEST_F(MixerTest, OnlyOrdinaryHitsFromTheirStartWaitForEachOther) {
  const Clip hit = Tone(0.004, 1000, 0.05), tone = Tone(1, 200, 0.05);
  int late = 0;
  for (int frame = 0; frame < 20; frame++) {
    AudioSource &loop = Source(tone, true), &voice = Source(tone), &ordinary = Source(tone), &middle = Source(tone);
    voice.priority = 10;
    // A hit that begins first in the same frame gives the others something to wait for.
    Source(hit).Play();
    for (AudioSource* each : {&loop, &voice, &ordinary, &middle}) each->Play();
    // Only after Play, so that it is moved while its start is still ahead. That makes it a sound
    // that begins in its middle.
    middle.SetPlaybackTime(0.5f);
    Hear(0.02);
    EXPECT_NEAR(loop.PlaybackTime(), 0.02, 1e-4) << frame;
    EXPECT_NEAR(voice.PlaybackTime(), 0.02, 1e-4) << frame;
    EXPECT_NEAR(middle.PlaybackTime(), 0.52, 1e-4) << frame;
    // After 0.02 seconds a sound that didn't wait stands at 0.02. Counts the frames in which this
    // one had to; by chance some need no wait, so more than half of them are enough.
    late += ordinary.PlaybackTime() < 0.019f;
    for (AudioSource* each : {&loop, &voice, &ordinary, &middle}) each->Stop();
  }
  EXPECT_GT(late, 10);
}

// The player leaves the game and comes back.
TEST_F(MixerTest, FallsSilentAndComesBackWithoutAClick) {
  Mixer mixer;
  const Voice voice = mixer.Start(Tone(2, 200), 0, {});
  // Without this the mixer would render nothing of the new voice.
  mixer.HandOver();
  double before = 0;
  for (const bool isHalted : {false, true, false}) {
    mixer.SetHalted(isHalted);
    left.clear();
    for (int i = 0; i < 10; i++) {
      std::vector<float> block(2 * Mixer::kBlock);
      mixer.Render(block.data(), Mixer::kBlock);
      for (size_t at = 0; at < block.size(); at += 2) left.push_back(block[at]);
    }
    EXPECT_LT(LargestStep(), 0.01f) << isHalted;
    // The last block alone, when the way to silence or back must be over.
    const std::vector<float> end(left.end() - Mixer::kBlock, left.end());
    EXPECT_NEAR(Peak(end), isHalted ? 0 : 0.25, 0.01);
    EXPECT_EQ(mixer.IsSilent(), isHalted);
    // While halted the sound goes on for about a block, in which it falls silent, and then stands
    // still. So it comes back where it was left and not ten blocks later.
    EXPECT_NEAR(mixer.Position(voice) - before, (isHalted ? 1 : 10) * Mixer::kBlock, Mixer::kBlock);
    before = mixer.Position(voice);
  }
}

TEST_F(MixerTest, WhatIsNoNumberHarmsNobodyElse) {
  AudioSource& good = Source(Tone(0.5, 200), true);
  good.Play();
  for (const float bad : {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity()}) {
    const std::function<void(AudioSource&)> faults[] = {
        [=](AudioSource& s) { s.volume = bad; },        [=](AudioSource& s) { s.pitch = bad; },
        [=](AudioSource& s) { s.pan = bad; },           [=](AudioSource& s) { s.SetPlaybackTime(bad); },
        [=](AudioSource& s) { s.Fade(bad, bad, bad); }, [=](AudioSource& s) { s.filters.lowPass = {bad, bad}; },
    };
    for (const auto& fault : faults) {
      AudioSource& source = Source(Tone(0.5, 300), true);
      source.Play();
      Hear(0.02);
      fault(source);
      Hear(0.1);
      // A number that isn't one stays in whatever is summed or remembered with it, so each sample
      // is looked at, not only a peak. The message tells which of the faults it was.
      for (const float sample : left) ASSERT_TRUE(std::isfinite(sample)) << &fault - faults;
      source.Stop();
    }
  }
  // All the others are stopped. The good sound must still have its loudness, which shows that
  // nothing was left behind in what they share.
  Hear(1);
  Hear(0.1);
  EXPECT_NEAR(Peak(left), 0.25, 0.01);
}

TEST_F(MixerTest, PitchAndRateKeepTheTone) {
  struct {
    int rate;
    float pitch;
    double frequency;
  } const cases[] = {{48000, 1, 1000}, {48000, 1.5f, 1500}, {48000, 0.5f, 500}, {44100, 1, 1000}, {24000, 2, 2000}};
  for (const auto& [rate, pitch, frequency] : cases) {
    AudioSource& source = Source(Tone(2, 1000, 0.5, rate), true);
    source.pitch = pitch;
    source.Play();
    Hear(0.02);
    Hear(0.5);
    EXPECT_NEAR(Of(frequency, left), 0.5, 0.01) << rate << " " << pitch;
    // For a sine, the sample before and the one after add up to 2 cos(step) times the one between
    // them. At 1000 Hz the step is 2 pi / 48, and the factor 1.983. Whatever breaks this rule is
    // noise from reading between the samples.
    const double turn = 2 * std::cos(2 * std::numbers::pi * frequency / kRate);  // factor for a sine's neighbours
    for (size_t i = 1; i + 1 < left.size(); i++) {
      ASSERT_NEAR(left[i - 1] + left[i + 1], left[i] * turn, 0.005) << rate << " " << pitch << " is rough";
    }
    source.Stop();
    Hear(0.02);
  }
}

TEST_F(MixerTest, GroupsFollowSnapshotsAndTheVolumesThatCodeSets) {
  WriteAsset("sfx.json", R"({ "kind": "AudioMixerGroup", "exposedVolume": "Sfx" })");
  // Has no volume name of its own. It must fall silent with its parent when "Sfx" is set to 0.
  WriteAsset("spells.json", R"({ "kind": "AudioMixerGroup", "parent": "sfx" })");
  WriteAsset("music.json", R"({ "kind": "AudioMixerGroup" })");
  WriteAsset("pause.json", R"({ "kind": "AudioMixerSnapshot", "levels": [
      { "group": "spells", "volume": 0 }, { "group": "music", "volume": 0.5, "lowPass": 800 } ] })");
  const auto play = [](const char* group, double frequency) {
    AudioSource& source = Source(Tone(1, frequency, 0.1), true);
    source.group = Assets::Load<AudioMixerGroup>(group);
    source.Play();
  };
  play("sfx", 500);
  play("spells", 1000);
  play("music", 400);
  // Far above the cutoff of 800 Hz, while the other tone in this group is below it: one loses half
  // of its loudness, the other goes away.
  play("music", 8000);
  const auto expect = [this](const char* when, double sfx, double spells, double music, double highs) {
    Hear(0.5);
    EXPECT_NEAR(Of(500, left), sfx, 0.005) << when;
    EXPECT_NEAR(Of(1000, left), spells, 0.005) << when;
    EXPECT_NEAR(Of(400, left), music, 0.005) << when;
    EXPECT_NEAR(Of(8000, left), highs, 0.005) << when;
  };
  Hear(0.1);
  expect("at first", 0.1, 0.1, 0.1, 0.1);
  // Transitions must not depend on the game's time, since a pause stops it.
  Time::SetScale(0);
  Audio::TransitionTo(Assets::Load<AudioMixerSnapshot>("pause"), 0.2f);
  Hear(0.1);
  // Over this stretch the volume falls from 1 to about a half, so the tone measures about 0.075.
  EXPECT_GT(Of(1000, left), 0.05);  // half way to the new volume
  Hear(0.12);
  expect("paused", 0.1, 0, 0.05, 0);
  Audio::SetExposedVolume("Sfx", 0);
  // No snapshot: the groups go back to their own levels. The volume that code has set stays, so
  // the spells are still silent, now through their parent.
  Audio::TransitionTo(nullptr, 0.2f);
  Hear(0.22);
  expect("muted", 0, 0, 0.1, 0.1);
  Audio::SetExposedVolume("Sfx", 1);
  Hear(0.02);
  expect("unmuted", 0.1, 0.1, 0.1, 0.1);
}

TEST_F(MixerTest, AGroupIsClearAgainWhoeverPlayedMeanwhile) {
  WriteAsset("music.json", R"({ "kind": "AudioMixerGroup", "volume": 0.5 })");
  WriteAsset("pause.json",
             R"({ "kind": "AudioMixerSnapshot", "levels": [{ "group": "music", "volume": 0.5, "lowPass": 800 }] })");
  // Nothing plays in the group yet, so the snapshot comes and goes without a sound that could
  // carry its filter along.
  Audio::TransitionTo(Assets::Load<AudioMixerSnapshot>("pause"), 0);
  Hear(0.1);
  Audio::TransitionTo(nullptr, 0.5f);
  Hear(0.6);
  AudioSource& source = Source(Tone(1, 8000, 0.1));
  source.group = Assets::Load<AudioMixerGroup>("music");
  source.Play();
  Hear(0.1);
  // The group's own 0.5 of 0.1. A cutoff of 800 Hz that was left over would take away nearly all
  // of it.
  EXPECT_NEAR(Of(8000, left), 0.05, 0.003);
}

TEST_F(MixerTest, AVolumeIsFollowedForAsLongAsTheGroupSays) {
  AudioSource& source = Source(Tone(2, 500, 0.1));
  source.group = std::make_shared<AudioMixerGroup>(AudioMixerGroup{.followSeconds = 0.2f});
  source.Play();
  Hear(0.1);
  source.volume = 0;
  Hear(0.1);
  // From 1 down to 0.5 the volume is 0.75 on average, which gives 0.075.
  EXPECT_NEAR(Of(500, left), 0.075, 0.01);   // half of the change
  // 0.14 seconds, which take the glide past its 0.2. If each change began it anew, it would still
  // be on its way and heard below.
  for (int frame = 0; frame < 7; frame++) {  // other changes don't hold the glide up
    source.priority = frame;
    Hear(0.02);
  }
  Hear(0.1);
  EXPECT_NEAR(Of(500, left), 0, 1e-3);
}

TEST_F(MixerTest, AGroupThatIsMutedBeforeItsFirstSoundLetsNothingThrough) {
  // Set before any group has this name, so it must be kept by the name until one comes.
  Audio::SetExposedVolume("Sfx", 0);
  AudioSource& source = Source(Make(1, [](double) { return 0.5; }));
  source.group = std::make_shared<AudioMixerGroup>(AudioMixerGroup{.exposedVolume = "Sfx"});
  source.Play();
  Hear(0.1);
  // Exactly 0: even a short glide down from full loudness would let the steady 0.5 be heard.
  EXPECT_EQ(Peak(left), 0);
}

TEST_F(MixerTest, WhatIsPausedJustBeforeItsEndIsNotOver) {
  // One millisecond longer than what is heard before the pause. The fade of the pause takes longer
  // than that, so it runs into the end of the clip, which must not count as the end of the sound.
  AudioSource& source = Source(Tone(0.041, 200));
  source.Play();
  Hear(0.04);
  source.Pause();
  Hear(0.1);
  EXPECT_NEAR(source.PlaybackTime(), 0.04, 1e-3);
  source.Play();
  EXPECT_NEAR(source.PlaybackTime(), 0.04, 1e-3);
  Hear(0.02);
  EXPECT_FALSE(source.IsPlaying());
}

TEST_F(MixerTest, WhoGoesOnWhileAPauseStillFadesHasLostNothing) {
  AudioSource& source = Source(Tone(1, 200));
  source.Play();
  Hear(0.1);
  source.Pause();
  // A single block and no frame, so that the pause has begun but is not yet complete when Play
  // comes.
  Render(Mixer::kBlock);
  source.Play();
  Render(Mixer::kBlock);
  EXPECT_NEAR(source.PlaybackTime(), 0.11, 1e-3);
}

// The device's thread doesn't wait for the frame that it takes to hand something over.
TEST_F(MixerTest, WhatIsAskedOfASoundThatHasJustEndedIsForgotten) {
  Mixer mixer;
  std::vector<float> out(2 * Mixer::kBlock);
  const Voice voice = mixer.Start(Tone(0.005, 100), 0, {});
  mixer.HandOver();
  // Asked for while the voice still plays, but handed over only after the next block, when it has
  // ended. The mixer must then find nobody to change, and the pause must not keep the voice from
  // being over.
  mixer.Change(voice, {.left = 0.5f});
  mixer.Pause(voice);
  mixer.Render(out.data(), Mixer::kBlock);
  mixer.HandOver();
  mixer.Render(out.data(), Mixer::kBlock);
  EXPECT_TRUE(mixer.IsOver(voice));
  // Ten times as many as there are places: if the ended voices kept theirs, the mixer would run
  // out of them.
  for (int i = 0; i < 10 * Mixer::kVoices; i++) {  // each place is free again after its sound
    EXPECT_FALSE(mixer.IsOver(mixer.Start(Tone(0.005, 100), 0, {})));
    mixer.HandOver();
    mixer.Render(out.data(), Mixer::kBlock);
  }
}

// Asks every millisecond for 30 seconds at least and then once more for the answer. So the
// condition must bear being called often, and once true it must stay true.
static bool BecomesTrue(const std::function<bool()>& isSo) {
  for (int i = 0; i < 30'000 && !isSo(); i++) usleep(1000);  // a busy machine takes its time
  return isSo();
}

// SDL's driver that writes to a file stands for a machine whose devices come and go.
class DeviceTest : public SoundTest {
 protected:
  // The driver is read from the environment when a device is opened, so it must be set before
  // OpenDevice. The folder has to exist because the driver creates its file there.
  DeviceTest() {
    testing::internal::CaptureStderr();  // the device logs its driver at each start
    std::filesystem::create_directories(Folder());
    setenv("SDL_AUDIODRIVER", "disk", 1);
  }
  ~DeviceTest() override {
    // Closed first, while stderr is still captured and before the folder's file goes out of use,
    // so that no thread goes on writing.
    Audio::CloseDevice();
    unsetenv("SDL_AUDIODRIVER");
    unsetenv("SDL_DISKAUDIOFILE");
    testing::internal::GetCapturedStderr();
  }
  // Counts for the next device that is opened; one that is open keeps its file.
  static void Connect(const std::string& file) { setenv("SDL_DISKAUDIOFILE", file.c_str(), 1); }
  bool IsHeard() const { return std::filesystem::exists(heard) && std::filesystem::file_size(heard) > 0; }
  const std::string heard = Folder() + "/heard";
};

TEST_F(DeviceTest, OneThatIsLostIsReplaced) {
  // It can be opened, but each write fails for want of space, so the device is lost only once it
  // runs.
  Connect("/dev/full");  // fails with the first block
  Audio::OpenDevice();
  ASSERT_EQ(Audio::GetDriver(), Audio::Driver::Device);
  // Before the events are taken, as the replacement is opened from there and must find the new
  // file.
  Connect(heard);
  EXPECT_TRUE(BecomesTrue([&] {
    App::TakeEvents();
    return IsHeard();
  }));
}

TEST_F(DeviceTest, OneThatIsLostWhileThePlayerIsAwayIsReplacedBySilence) {
  Connect("/dev/full");
  Audio::OpenDevice();
  Audio::SetHalted(true);
  Connect(heard);
  ASSERT_TRUE(BecomesTrue([&] {
    App::TakeEvents();
    return IsHeard();
  }));
  // The file has grown, so the new device asks for blocks and gets them, but the clock must not
  // count them.
  const double halted = Audio::DspTime();
  usleep(50'000);
  EXPECT_EQ(Audio::DspTime(), halted);
}

TEST_F(DeviceTest, OneThatCantBeOpenedIsTriedAgainWhenAnotherComes) {
  // The folder is missing, so opening itself fails, other than with /dev/full.
  Connect(Folder() + "/nowhere/heard");
  Audio::OpenDevice();
  App::TakeEvents();
  EXPECT_NE(Audio::GetDriver(), Audio::Driver::Device);
  Connect(heard);
  // The event stands for a loudspeaker that is plugged in. OpenDevice isn't called again: the wish
  // for a device is still there.
  SDL_Event event{};
  event.type = SDL_AUDIODEVICEADDED;
  SDL_PushEvent(&event);
  App::TakeEvents();
  EXPECT_TRUE(BecomesTrue([&] { return IsHeard(); }));
  SDL_InitSubSystem(SDL_INIT_EVENTS);  // as a window does: without it no device events arrive
  Audio::CloseDevice();
  // 1 means that the event is in the queue. Otherwise the check below would pass without having
  // tested anything.
  EXPECT_EQ(SDL_PushEvent(&event), 1);
  App::TakeEvents();
  EXPECT_NE(Audio::GetDriver(), Audio::Driver::Device) << "nobody wants one any more";
  SDL_QuitSubSystem(SDL_INIT_EVENTS);
}

// Opened at another rate, all would be heard too low or too high.
TEST_F(DeviceTest, ASecondOfSoundTakesASecond) {
  setenv("SDL_AUDIODRIVER", "dummy", 1);  // this driver waits as a loudspeaker does
  Audio::OpenDevice();
  ASSERT_EQ(Audio::GetDriver(), Audio::Driver::Device);
  // Seconds of sound for each second of real time. 1 is right; a device at half the rate would
  // give 0.5.
  const auto pace = [] {
    const auto begin = std::chrono::steady_clock::now();
    const double before = Audio::DspTime();
    usleep(100'000);
    return (Audio::DspTime() - before) /
           std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
  };
  double best = 0;  // a busy machine lets it wait for longer
  // Ends with the first pace within 0.3 of 1, or else judges the last of 100.
  for (int i = 0; i < 100 && std::abs(best - 1) > 0.3; i++) best = pace();
  EXPECT_NEAR(best, 1, 0.3);
}

TEST_F(MixerTest, ADeviceDrivesItAndStandsStillWhileHalted) {
  // SDL has no such driver, so opening fails and the game goes on with rendering by hand.
  setenv("SDL_AUDIODRIVER", "nothing like that", 1);
  Audio::OpenDevice();
  EXPECT_EQ(Audio::GetDriver(), Audio::Driver::Hand);
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  Audio::OpenDevice();
  ASSERT_EQ(Audio::GetDriver(), Audio::Driver::Device);
  AudioSource& source = Source(Tone(0.1, 100), true);  // loops, or it might be over before anybody looks
  source.Play();
  // The frame hands the sound over to the device's thread.
  Step();
  EXPECT_TRUE(BecomesTrue([&] { return source.PlaybackTime() > 0; }));
  Audio::SetHalted(true);
  const double halted = Audio::DspTime();
  usleep(30'000);
  EXPECT_EQ(Audio::DspTime(), halted);
  EXPECT_TRUE(source.IsPlaying());
  Audio::SetHalted(false);
  source.loops = false;
  // The change of `loops` needs a frame too. Only then can the sound run out.
  Step();
  EXPECT_TRUE(BecomesTrue([&] { return !source.IsPlaying(); }));
  Audio::CloseDevice();
  unsetenv("SDL_AUDIODRIVER");
  source.Play();
  // Twice as long as the clip, with no device left: only if the frame itself renders can the sound
  // be over.
  Step(1, 0.2);
  EXPECT_FALSE(source.IsPlaying());  // the frames render sound again
}

TEST_F(MixerTest, ALoopHasNoSeamAtAnySpeed) {
  for (const float pitch : {0.37f, 1.0f, 1.7f}) {
    // Half a second holds 103 whole waves, so the clip's end fits its beginning. In the 3 seconds
    // below the seam passes at least twice, even at a pitch of 0.37.
    AudioSource& source = Source(Tone(0.5, 206), true);
    source.pitch = pitch;
    source.Play();
    Hear(0.1);
    LargestStep();
    Hear(3);
    EXPECT_LT(LargestStep(), 0.02f) << pitch;
    // The last tenth of a second: the loop must still sound there, as silence would have no seam
    // either.
    EXPECT_GT(Peak({left.end() - 4800, left.end()}), 0.1f) << pitch;
    source.Stop();
    Hear(0.1);
  }
}

// Sounds begin exactly at their time by this clock.
TEST_F(MixerTest, CountsWhatItHasRenderedAndWhatItSkipped) {
  Mixer mixer;
  std::vector<float> out(2 * 4800);
  mixer.Render(out.data(), 4800);
  EXPECT_EQ(mixer.Frames(), 4800);
  // Time that goes by without being rendered: 4800 + 960 = 5760.
  mixer.Skip(960);
  EXPECT_EQ(mixer.Frames(), 5760);
}

TEST_F(MixerTest, ADeviceThatAsksForAnyNumberOfSamplesGetsNoNoise) {
  Mixer mixer;
  for (const bool isHalted : {false, true}) {
    mixer.SetHalted(isHalted);
    // One more and one less than a whole number of steps, a single frame, and more than a block
    // can be asked for. Each buffer begins full of 9, so a sample that isn't written shows.
    for (const int frames : {1000, 1, 47, 48, 500}) {
      std::vector<float> out(static_cast<size_t>(2 * frames), 9);
      mixer.Render(out.data(), frames);
      EXPECT_EQ(Peak(out), 0) << frames;
    }
  }
}
