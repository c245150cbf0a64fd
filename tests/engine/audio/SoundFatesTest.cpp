/*
 * Plays a short tone in each of several set-ups, changes something a tenth of a second after its
 * start, and compares a text of what was heard with a golden file. The test goes through every
 * pair from two tables, whose entries are functions that alter the source. Frames() writes the
 * loudness into the shared text, and some of the changes call it themselves. The end of each round
 * undoes what could be heard in the next.
 */
#include "Golden.h"
#include "SoundTest.h"
#include "engine/audio/AudioListener.h"
#include "engine/core/Scene.h"

using namespace engine;

class SoundFatesTest : public SoundTest {
 protected:
  // Notes the loudness of each frame, and whether there is a click.
  void Frames(int count) {
    for (int i = 0; i < count; i++) {
      // One frame of the game: 0.02 * 50 + 0.5 is 1.5, cut to 1, so both sides hold just this
      // fiftieth of a second.
      Hear(0.02);
      const float one = Peak(left), other = Peak(right);
      text += one < 0.005f ? " 0" : fmt::format(" {:.2f}", one);
      if (isAside) text += fmt::format(" / {:.2f}", other);
      // Needed for each frame, as it also keeps the last sample for the next call. The plain tone
      // changes by at most 0.25 * 2π * 200, about 314 a second, which stays below 0.03 a sample at
      // any rate above some 10,500.
      if (LargestStep() > 0.03f) text += " click";
    }
  }
  std::string text;
  bool isAside = false;
};

// Every kind of sound meets everything that can happen to one after a tenth of a second. `golden/heard.txt` has what is
// heard then, a fiftieth of a second each, and what its source says of itself.
TEST_F(SoundFatesTest, EachSoundGoesOnAsBeforeWhateverHappensToIt) {
  SceneObject::Make("ears")->Add<AudioListener>();
  const Clip tone = Tone(0.2, 200), high = Tone(0.3, 300, 0.1);
  const auto group = std::make_shared<AudioMixerGroup>(
      AudioMixerGroup{.exposedVolume = "Spells", .volume = 0.5f, .followSeconds = 0.05f});
  const std::pair<const char*, std::function<void(AudioSource&)>> kinds[] = {
      {"a call", [](AudioSource&) {}},
      {"a loop", [](AudioSource& s) { s.loops = true; }},
      {"one that comes slowly", [](AudioSource& s) { s.Fade(0, 1, 0.15f); }},
      {"a fast one", [](AudioSource& s) { s.pitch = 1.5f; }},
      {"with an echo", [](AudioSource& s) { s.filters.echo = {.decay = 0.5f, .delay = 60}; }},
      {"in a hall", [](AudioSource& s) { s.filters.reverb = {.dryLevel = -600, .decayTime = 0.1f}; }},
      {"muffled", [](AudioSource& s) { s.filters.lowPass = {200, 1}; }},
      {"of a group", [&](AudioSource& s) { s.group = group; }},
      {"at the right",
       [](AudioSource& s) {
         s.spatialBlend = 1, s.maxDistance = 20;
         s.Object().SetPosition({4, 4, 0});
       }},
  };
  // Those that call Frames() lengthen their line: waiting gives 3 + 4 + 7 numbers after the bar
  // instead of 4 + 7.
  const std::pair<const char*, std::function<void(AudioSource&)>> fates[] = {
      {"left alone", [](AudioSource&) {}},
      {"waits a while", [&](AudioSource& s) { s.Pause(), Frames(3), s.Play(); }},
      {"stopped", [](AudioSource& s) { s.Stop(); }},
      {"begun anew", [](AudioSource& s) { s.Play(); }},
      {"sent on", [](AudioSource& s) { s.SetPlaybackTime(0.15f); }},
      {"sent on while it waits", [&](AudioSource& s) { s.Pause(), s.SetPlaybackTime(0.15f), Frames(2), s.Play(); }},
      {"quieter", [](AudioSource& s) { s.volume = 0.4f; }},
      {"unheard for a while", [&](AudioSource& s) { s.isMuted = true, Frames(2), s.isMuted = false; }},
      {"goes slowly", [](AudioSource& s) { s.Fade(1, 0, 0.08f); }},
      {"slower", [](AudioSource& s) { s.pitch = 0.5f; }},
      {"at the left", [](AudioSource& s) { s.pan = -0.8f, s.Object().SetPosition({-3, 0, 0}); }},
      {"another one beside it", [&](AudioSource& s) { s.PlayOnce(high, 0.5f); }},
      {"another one next", [&](AudioSource& s) { s.clip = high; }},
      {"its group is quiet", [](AudioSource&) { Audio::SetExposedVolume("Spells", 0.2f); }},
      {"its object is off and on", [](AudioSource& s) { s.Object().SetActive(false), s.Object().SetActive(true); }},
      {"its object is gone", [](AudioSource& s) { s.Object().Destroy(); }},
  };
  for (const auto& [kind, set] : kinds) {
    text += std::string(kind) + "\n";
    for (const auto& [fate, happen] : fates) {
      AudioSource& source = Source(tone);
      // Tells whether the source still exists. One fate destroys the object, and then the plain
      // reference must not be used.
      const Ref<AudioSource> kept(&source);
      set(source);
      source.Play();
      isAside = std::string_view(kind).starts_with("at the") || std::string_view(fate).starts_with("at the");
      text += fmt::format("  {}:", fate);
      Frames(5);
      text += " |";
      happen(source);
      Frames(4);
      text += kept ? fmt::format(" ({}, {:.2f} s)", source.IsPlaying() ? "plays" : "silent", source.PlaybackTime())
                   : " (gone)";
      Frames(7);
      text += "\n";
      if (kept) source.Stop(), source.Object().Destroy();
      Audio::SetExposedVolume("Spells", 1);
      // Gives echo and reverb time to die away before the next sound.
      Hear(0.5);
      // Called for its side effect: the next click is measured from the end of this silence.
      LargestStep();
    }
  }
  ExpectGolden("heard", text, 0.021);
}
