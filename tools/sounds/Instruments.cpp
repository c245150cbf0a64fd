/*
 * Renders notes to stereo samples with FluidSynth, and turns the names of notes and instruments
 * into the numbers it takes. Play hands its notes to the calling thread's Player, which sorts them
 * into starts and ends, then alternates between rendering up to an event and sending it. Each
 * rendering gets a new synth, while the loaded font is passed on from the old one.
 */
#include "sounds/Instruments.h"

#include <fluidsynth.h>

#include <algorithm>
#include <mutex>

namespace {

constexpr const char* kSoundfont = "/usr/share/sounds/sf3/MuseScore_General_Lite.sf3";

// Plays the soundfont. Loading it takes a while, so each thread has its own.
class Player {
 public:
  static Player& Own() {
    thread_local Player player;
    return player;
  }

  Stereo Play(const std::vector<Note>& notes, Instrument instrument, double seconds, int room) {
    struct Event {
      size_t block;
      int velocity, key;  // velocity 0 ends a note
    };
    std::vector<Event> events;
    for (const Note& note : notes) {
      events.push_back({Frames(note.start) / kBlock, note.velocity, note.key});
      // A note lasts at least one block. If it ended in the block where it starts, the sorting
      // below would put its end first and the note would never be stopped.
      events.push_back({std::max(Frames(note.start + note.length) / kBlock, events.back().block + 1), 0, note.key});
    }
    // Within a block, ends come before starts. When a key is struck again just as its last note
    // ends, the other order would stop the new note.
    std::stable_sort(events.begin(), events.end(), [](const Event& a, const Event& b) {
      return std::pair(a.block, a.velocity > 0) < std::pair(b.block, b.velocity > 0);
    });
    Renew();
    // By convention, drums are on MIDI channel 9, counted from 0, and in bank 128 of a soundfont.
    const int channel = instrument.isDrums ? 9 : 0;
    fluid_synth_program_select(synth, channel, font, instrument.isDrums ? 128 : 0, instrument.program);
    fluid_synth_cc(synth, channel, 91, room);
    // Rounds down, so the result can be up to 63 frames shorter than asked.
    const size_t blocks = Frames(seconds) / kBlock;
    Stereo sound{Samples(blocks * kBlock), Samples(blocks * kBlock)};
    size_t at = 0;
    const auto playUntil = [&](size_t block) {
      // Events past the end are pulled back to it, so rendering never writes beyond the buffers.
      block = std::min(block, blocks);
      if (block <= at) return;
      fluid_synth_write_float(synth, static_cast<int>((block - at) * kBlock), sound[0].data() + at * kBlock, 0, 1,
                              sound[1].data() + at * kBlock, 0, 1);
      at = block;
    };
    for (const Event& event : events) {
      playUntil(event.block);
      if (event.velocity > 0)
        fluid_synth_noteon(synth, channel, event.key, event.velocity);
      else
        fluid_synth_noteoff(synth, channel, event.key);
    }
    playUntil(blocks);
    return sound;
  }

 private:
  static constexpr size_t kBlock = 64;  // notes begin with a block of the library

  Player() {
    fluid_set_log_function(FLUID_WARN, nullptr, nullptr);
    fluid_set_log_function(FLUID_INFO, nullptr, nullptr);
    settings = new_fluid_settings();
    fluid_settings_setnum(settings, "synth.sample-rate", kRate);
    fluid_settings_setint(settings, "synth.lock-memory", 0);
    fluid_settings_setint(settings, "synth.chorus.active", 0);
    fluid_settings_setnum(settings, "synth.reverb.room-size", 0.6);
    fluid_settings_setnum(settings, "synth.reverb.damp", 0.35);
    fluid_settings_setnum(settings, "synth.reverb.level", 0.7);
    synth = new_fluid_synth(settings);
    const std::lock_guard lock(Fonts());
    font = fluid_synth_sfload(synth, kSoundfont, 1);
    if (font < 0) throw std::runtime_error(std::string(kSoundfont) + " is missing: run tools/setup");
  }

  // The library keeps what the first player unpacked for all. When they load or let go at once, each unpacks it anew,
  // and now and then one isn't found again.
  static std::mutex& Fonts() {
    static std::mutex mutex;
    return mutex;
  }

  // Starts afresh: the reverb of earlier notes would make each rendering differ.
  void Renew() {
    fluid_sfont_t* const loaded = fluid_synth_get_sfont(synth, 0);
    // The font must leave the old synth before that is deleted, or it would be freed along with
    // it. Adding it to the new synth gives it a new number, which `font` has to follow.
    fluid_synth_remove_sfont(synth, loaded);
    delete_fluid_synth(synth);
    synth = new_fluid_synth(settings);
    font = fluid_synth_add_sfont(synth, loaded);
  }

  ~Player() {
    const std::lock_guard lock(Fonts());
    // The synth was made from the settings, so it goes before them.
    delete_fluid_synth(synth);
    delete_fluid_settings(settings);
  }

  fluid_settings_t* settings;
  fluid_synth_t* synth;
  int font;
};

}  // namespace

int Key(const std::string& name) {
  static constexpr int kSteps[] = {9, 11, 0, 2, 4, 5, 7};
  const size_t octave = name.find_first_of("0123456789");
  if (name.empty() || name[0] < 'A' || name[0] > 'G' || octave == std::string::npos) {
    throw std::runtime_error("'" + name + "' is no note");
  }
  const int shift = name[1] == '#' ? 1 : name[1] == 'b' ? -1 : 0;
  // "Bb3" gives 12 * 4 + 11 - 1 = 58.
  return 12 * (std::stoi(name.substr(octave)) + 1) + kSteps[name[0] - 'A'] + shift;
}

Instrument Instruments::Find(const std::string& name) const {
  if (name == "drums") return {0, 0, true};
  if (!names.contains(name)) throw std::runtime_error("there is no instrument '" + name + "'");
  const Json& numbers = names[name];
  // An entry is either a program alone, which leaves `early` at 0, or a pair of program and
  // `early`.
  return numbers.is_array() ? Instrument{numbers.at(0), numbers.at(1)} : Instrument{numbers.get<int>()};
}

Stereo Play(const std::vector<Note>& notes, Instrument instrument, double seconds, int room) {
  return Player::Own().Play(notes, instrument, seconds, room);
}
