// sounds PROJECT OUT: makes every sound from the recipes in art/sounds and all music from the scores in art/music, as
// WAV files. art/README.md tells how both are written.
// Only what changed is made again. A sound that can't be right is a fault: silent, clipped, late, cut off, or a loop
// with a seam.
#include <fluidsynth.h>
#include <sndfile.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>
#include <iterator>
#include <map>
#include <memory>
#include <mutex>
#include <nlohmann/json.hpp>
#include <numbers>
#include <random>
#include <set>
#include <sstream>
#include <thread>

namespace fs = std::filesystem;
using Json = nlohmann::ordered_json;

namespace {

constexpr int kRate = 48000;
constexpr double kMusicLevel = -20;  // loudness of music; that of sounds is told against it
constexpr double kLoopFade = 0.5;    // seconds in which the end of a loop passes into its beginning
constexpr double kTail = 4;          // seconds in which the last notes of a piece fade away
constexpr const char* kSoundfont = "/usr/share/sounds/sf3/MuseScore_General_Lite.sf3";
constexpr const char* kHits = "/usr/share/sonic-pi/samples/";

using Samples = std::vector<float>;
using Stereo = std::array<Samples, 2>;

// Rounds to the nearest frame, so 0.005 s is 240 frames. A negative time counts as 0, which keeps
// the cast to an unsigned size from wrapping to a huge number.
size_t Frames(double seconds) { return static_cast<size_t>(std::lround(std::max(seconds, 0.0) * kRate)); }
// For amplitudes, not power: 20 dB is a factor of 10, and -6 dB is about 0.5.
double Factor(double decibels) { return std::pow(10, decibels / 20); }
// The floor of 1e-9 makes silence come out as -180 instead of minus infinity.
double Decibels(double factor) { return 20 * std::log10(std::max(factor, 1e-9)); }

std::string ReadFile(const fs::path& path) {
  std::ifstream stream(path, std::ios::binary);
  if (!stream) throw std::runtime_error(path.string() + " can't be read");
  return {std::istreambuf_iterator<char>(stream), {}};
}

Json ReadJson(const fs::path& path) {
  try {
    // The arguments after the text mean no callback, throw on bad input, and skip comments, so
    // recipes and scores may hold comments.
    return Json::parse(ReadFile(path), nullptr, true, true);
  } catch (const Json::exception& e) {
    // The parser knows only the position in the text, so the path is put before its message. An
    // unreadable file has already named itself in ReadFile, whose error passes through here
    // unchanged.
    throw std::runtime_error(path.string() + ": " + e.what());
  }
}

// A misspelt word would change nothing and never be found.
void RequireKnown(const Json& data, const std::set<std::string>& known) {
  // Looks only at the names on this level. Nested objects need a call of their own, as MakeSound
  // does for each layer.
  for (const auto& [name, value] : data.items()) {
    if (!known.contains(name)) throw std::runtime_error("'" + name + "' means nothing here");
  }
}

// "C#4" is 61.
int Key(const std::string& name) {
  // Semitones above C, in the order A to G, so that the letter minus 'A' is the index. C comes
  // third because octaves are counted from C.
  static constexpr int kSteps[] = {9, 11, 0, 2, 4, 5, 7};
  const size_t octave = name.find_first_of("0123456789");
  if (name.empty() || name[0] < 'A' || name[0] > 'G' || octave == std::string::npos) {
    throw std::runtime_error("'" + name + "' is no note");
  }
  // There is a second character here, since the first is a letter and a digit was found after it.
  const int shift = name[1] == '#' ? 1 : name[1] == 'b' ? -1 : 0;
  // For "C#4" this is 12 * (4 + 1) + 0 + 1 = 61; "Bb3" gives 12 * 4 + 11 - 1 = 58.
  return 12 * (std::stoi(name.substr(octave)) + 1) + kSteps[name[0] - 'A'] + shift;
}

// From one value to another, evenly for the ear. A single number stays.
struct Glide {
  // The steps are equal ratios, so halfway from 400 to 100 lies 200, not 250. Both ends have to be
  // above 0, because their quotient is raised to a power.
  double from = 0, to = 0;
  explicit Glide(double value) : from(value), to(value) {}
  explicit Glide(const Json& value) {
    from = value.is_array() ? value.at(0).get<double>() : value.get<double>();
    to = value.is_array() ? value.at(1).get<double>() : from;
  }
  // `part` runs from 0 to 1; past 1 the value rests at `to`. Tone relies on this when "glide" is
  // shorter than the sound.
  double At(double part) const { return from * std::pow(to / from, std::min(part, 1.0)); }
};

// A filter whose cutoff may move while it works.
class Filter {
 public:
  enum class Kind { Low, High };
  // A state variable filter of second order: the two integrators `first` and `second` carry
  // everything from one sample to the next. As they don't depend on the cutoff, it may differ at
  // each call without a click. Samples have to come in order, and each signal needs a Filter of
  // its own.
  float Next(float value, double cutoff, Kind kind) {
    // The tangent makes up for the bending of frequencies near half the rate. It grows without
    // bound there, so the cutoff is held at 0.45 * 48000 = 21600. The damping of sqrt(2) keeps the
    // response flat, with no peak at the cutoff.
    const double g = std::tan(std::numbers::pi * std::min(cutoff, 0.45 * kRate) / kRate), k = std::numbers::sqrt2;
    // The feedback is solved for the present sample instead of using the last one, which keeps the
    // filter stable at high cutoffs.
    const double high = (value - (g + k) * first - second) / (1 + g * (g + k));
    const double band = g * high + first, low = g * band + second;
    first = g * high + band;
    second = g * band + low;
    return static_cast<float>(kind == Kind::Low ? low : high);
  }

 private:
  double first = 0, second = 0;
};

// The glide of the cutoff spans the whole of `samples`, however long that is. The filter starts at
// rest, so the first samples hear no past; Finish works around this for loops.
void PassThrough(Samples& samples, const Glide& cutoff, Filter::Kind kind) {
  Filter filter;
  for (size_t i = 0; i < samples.size(); i++) {
    samples[i] = filter.Next(samples[i], cutoff.At(double(i) / double(samples.size())), kind);
  }
}

// What the ear makes of it (ITU-R BS.1770), in decibels: of the loudest `window` seconds, or of all with 0.
double Loudness(const std::vector<const Samples*>& channels, double window) {
  // The channels must be equally long, for the first one sets the count of frames. A sound shorter
  // than the window is still divided by the full window: 0.1 s in a window of 0.2 s counts 3 dB
  // less than if it filled it. The minimum of 1 keeps an empty sound from a division by 0.
  const size_t frames = channels[0]->size(), span = window > 0 ? Frames(window) : std::max<size_t>(frames, 1);
  std::vector<double> power(frames);
  for (const Samples* channel : channels) {
    // Two filters in a row, fresh for each channel: a shelf that lifts the highs as the head does,
    // then one that takes away the lows. Their coefficients hold for 48000 frames a second only,
    // so a change of kRate needs new ones.
    double a1 = 0, a2 = 0, b1 = 0, b2 = 0;
    for (size_t i = 0; i < frames; i++) {
      const double x = (*channel)[i];
      const double shelf = 1.53512485958697 * x + a1;
      a1 = -2.69169618940638 * x + 1.69065929318241 * shelf + a2;
      a2 = 1.19839281085285 * x - 0.73248077421585 * shelf;
      const double heard = shelf + b1;
      b1 = -2 * shelf + 1.99004745483398 * heard + b2;
      b2 = shelf - 0.99007225036621 * heard;
      power[i] += heard * heard * (channels.size() == 1 ? 2 : 1);  // one channel comes out of both speakers
    }
  }
  // A running sum: each step adds the newest frame and drops the one that leaves the window. With
  // 0.2 s the window is 9600 frames, so frame 9600 pushes out frame 0. With a window of 0 nothing
  // leaves and the last sum is the whole.
  double sum = 0, most = 0;
  for (size_t i = 0; i < frames; i++) {
    sum += power[i] - (i >= span ? power[i - span] : 0);
    most = std::max(most, sum);
  }
  // -200 stands for silence, which has no logarithm. Callers compare with -190 before they scale
  // by the result, or the gain would be enormous. The 0.691 is the constant of the standard.
  return most <= 0 ? -200 : 10 * std::log10(most / double(span)) - 0.691;
}

void Scale(Samples& samples, double factor) {
  for (float& sample : samples) sample *= static_cast<float>(factor);
}
// Mixes into what is there and lengthens `to` where needed, with silence in any gap before `at`.
// It doesn't shorten `to`.
void Add(const Samples& from, Samples& to, size_t at, double factor = 1) {
  to.resize(std::max(to.size(), at + from.size()));
  for (size_t i = 0; i < from.size(); i++) to[at + i] += from[i] * static_cast<float>(factor);
}
// The range is clipped to the samples there are, so a caller may ask for the first 60 ms of a
// shorter sound. Of nothing, the peak is 0.
float Peak(const Samples& samples, size_t from = 0, size_t to = SIZE_MAX) {
  float peak = 0;
  for (size_t i = from; i < std::min(to, samples.size()); i++) peak = std::max(peak, std::abs(samples[i]));
  return peak;
}

// ---- Notes

struct Note {
  double start = 0, length = 0;  // seconds
  int key = 60, velocity = 90;
};

struct Instrument {
  int program = 0;
  // MakeTrack starts notes earlier by this much, so that they are heard on the beat. A single note
  // in a sound layer doesn't use it: CutStart removes the delay there.
  double early = 0;  // seconds that it needs to speak
  bool isDrums = false;
};

// Plays the soundfont. Loading it takes a while: there is one for each thread that needs it.
class Player {
 public:
  // Made at the first call on a thread and destroyed when that thread ends. A synthesizer holds
  // running state, so two threads must not share one.
  static Player& Own() {
    thread_local Player player;
    return player;
  }

  // Starts from a fresh synthesizer each time, so the result doesn't depend on what was played
  // before. The sound is `seconds` long, rounded down to whole blocks, and whatever still rings
  // then is cut. `room` is how much goes into the reverb.
  Stereo Play(const std::vector<Note>& notes, Instrument instrument, double seconds, int room) {
    struct Event {
      size_t block;
      int velocity, key;  // velocity 0 ends a note
    };
    std::vector<Event> events;
    for (const Note& note : notes) {
      // A note's time becomes a whole block: 0.5 s is frame 24000, block 375. The error is below
      // one block, about 1.3 ms.
      events.push_back({Frames(note.start) / kBlock, note.velocity, note.key});
      // The end lies at least one block after the beginning. In the same block the end would be
      // sorted first and the note would then be held on.
      events.push_back({std::max(Frames(note.start + note.length) / kBlock, events.back().block + 1), 0, note.key});
    }
    // Within a block, ends come before beginnings. Otherwise, when a key is struck again just as
    // it is released, the old note's end would silence the new one.
    std::stable_sort(events.begin(), events.end(), [](const Event& a, const Event& b) {
      return std::pair(a.block, a.velocity > 0) < std::pair(b.block, b.velocity > 0);
    });
    Renew();
    const int channel = instrument.isDrums ? 9 : 0;
    // Drum kits are in bank 128 of a soundfont, and channel 9, counted from 0, is the one for
    // percussion.
    fluid_synth_program_select(synth, channel, font, instrument.isDrums ? 128 : 0, instrument.program);
    fluid_synth_cc(synth, channel, 91, room);
    const size_t blocks = Frames(seconds) / kBlock;
    Stereo sound{Samples(blocks * kBlock), Samples(blocks * kBlock)};
    size_t at = 0;
    // Renders from where the last call stopped up to `block`. An event only acts on what is
    // rendered after it, so everything before it has to be rendered first. The bound keeps notes
    // beyond the end from writing past the buffers.
    const auto playUntil = [&](size_t block) {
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
    // After the last event the rest is still to be rendered: releases and reverb.
    playUntil(blocks);
    return sound;
  }

 private:
  static constexpr size_t kBlock = 64;  // notes begin with a block of the library

  Player() {
    // Silences the library's chatter; its errors still come through.
    fluid_set_log_function(FLUID_WARN, nullptr, nullptr);
    fluid_set_log_function(FLUID_INFO, nullptr, nullptr);
    settings = new_fluid_settings();
    // The settings have to be complete before the synthesizer is made from them. Renew uses the
    // same ones again, so each new synthesizer is set up alike.
    fluid_settings_setnum(settings, "synth.sample-rate", kRate);
    fluid_settings_setint(settings, "synth.lock-memory", 0);
    fluid_settings_setint(settings, "synth.chorus.active", 0);
    fluid_settings_setnum(settings, "synth.reverb.room-size", 0.6);
    fluid_settings_setnum(settings, "synth.reverb.damp", 0.35);
    fluid_settings_setnum(settings, "synth.reverb.level", 0.7);
    synth = new_fluid_synth(settings);
    font = fluid_synth_sfload(synth, kSoundfont, 1);
    if (font < 0) throw std::runtime_error(std::string(kSoundfont) + " is missing: run tools/setup");
  }

  // The reverb of a used one swings on, and nothing would come out the same twice.
  void Renew() {
    // The soundfont is taken out before the synthesizer is deleted, which would free it too, and
    // is handed to the next one. So the file is loaded once for each Player.
    fluid_sfont_t* const loaded = fluid_synth_get_sfont(synth, 0);
    fluid_synth_remove_sfont(synth, loaded);
    delete_fluid_synth(synth);
    synth = new_fluid_synth(settings);
    // The new synthesizer gives the font a number of its own, which Play needs to select a
    // program.
    font = fluid_synth_add_sfont(synth, loaded);
  }

  ~Player() {
    // The synthesizer goes first, as it refers to the settings, and takes the loaded font with it.
    delete_fluid_synth(synth);
    delete_fluid_settings(settings);
  }

  fluid_settings_t* settings;
  fluid_synth_t* synth;
  int font;
};

class Instruments {
 public:
  explicit Instruments(Json names) : names(std::move(names)) {}
  // An entry is either a program number or a pair of program and seconds of `early`: [48, 0.05]
  // speaks 50 ms late and is played that much sooner. "drums" needs no entry and comes before one
  // of that name.
  Instrument Find(const std::string& name) const {
    if (name == "drums") return {0, 0, true};
    if (!names.contains(name)) throw std::runtime_error("there is no instrument '" + name + "'");
    const Json& numbers = names[name];
    return numbers.is_array() ? Instrument{numbers.at(0), numbers.at(1)} : Instrument{numbers.get<int>()};
  }

 private:
  Json names;
};

// ---- Sounds

// One layer of a sound: a source, shaped by an envelope and filters.
class Layer {
 public:
  // Keeps references to the recipe and the instruments, so both must outlive the layer. The seed
  // alone decides all that is random here. Twelve semitones make `pitch` 2, one octave.
  Layer(const Json& recipe, double semitones, unsigned seed, double loop, const Instruments& instruments)
      : recipe(recipe),
        pitch(std::pow(2, semitones / 12)),
        semitones(semitones),
        random(seed),
        loop(loop),
        instruments(instruments) {
    // A loop is made longer by the fade, and CloseLoop later folds that surplus into the
    // beginning. "length" has no say in a loop.
    length = loop > 0 ? loop + kLoopFade : Number("length", 0.2);
    if (loop > 0 && (recipe.contains("note") || recipe.contains("hit"))) {
      throw std::runtime_error("a loop can't have notes or hits: they end");
    }
  }

  // The first source found in this order is taken. The filters run before the loop is closed, so
  // their start from rest is hidden in the crossfade too. Loudness is set last, because flutter,
  // filters and envelope all change it.
  Samples Make() {
    Samples samples = recipe.contains("noise")    ? Noise()
                      : recipe.contains("clicks") ? Clicks()
                      : recipe.contains("tone")   ? Tone()
                      : recipe.contains("note")   ? PlayNote()
                      : recipe.contains("hit")    ? Hit()
                                                  : throw std::runtime_error("a layer without a source");
    if (recipe.contains("flutter")) Flutter(samples, recipe["flutter"]);
    if (recipe.contains("low")) PassThrough(samples, Glide(recipe["low"]), Filter::Kind::Low);
    if (recipe.contains("high")) PassThrough(samples, Glide(recipe["high"]), Filter::Kind::High);
    if (loop > 0)
      CloseLoop(samples);
    else
      Shape(samples);
    // A sound that ends is judged by its loudest 0.2 s, a loop by its whole. So "gain" is the
    // layer's loudness in decibels, whatever its source: two layers with the same gain are equally
    // loud. A silent layer is left as it is.
    const double loudness = Loudness({&samples}, loop > 0 ? 0 : 0.2);
    if (loudness > -190) Scale(samples, Factor(Number("gain", 0) - loudness));
    return samples;
  }

 private:
  double Number(const char* name, double otherwise) const { return recipe.value(name, otherwise); }
  // Takes the generator's numbers directly, since they are the same with each standard library,
  // while those of its distributions may differ. The result lies from 0 to 1, both included.
  double Chance() { return double(random()) / double(std::mt19937::max()); }

  Samples Noise() {
    Samples samples(Frames(length));
    for (float& sample : samples) sample = static_cast<float>(2 * Chance() - 1);
    return samples;
  }

  // Single strokes at random, so many a second.
  Samples Clicks() {
    Samples samples(Frames(length));
    const Glide rate(recipe["clicks"]);
    for (size_t i = 0; i < samples.size(); i++) {
      // The chance for one frame is the rate divided by frames a second: 40 clicks a second are 1
      // in 1200 for each frame. The rate may glide over the length of the sound.
      if (Chance() * kRate < rate.At(double(i) / double(samples.size()))) {
        samples[i] = static_cast<float>((Chance() < 0.5 ? -1 : 1) * (0.3 + 0.7 * Chance()));
      }
    }
    if (loop <= 0 && !samples.empty()) samples[0] = 1;
    return samples;
  }

  // "partials" are factors of its pitch, the higher the shorter; "detune" doubles it, a few cents apart.
  Samples Tone() {
    Samples samples(Frames(length));
    const Glide glide(recipe["tone"]);
    const std::vector<double> partials = recipe.value("partials", std::vector<double>{1});
    const double detune = Number("detune", 0), vibrato = Number("vibrato", 0), glideTime = Number("glide", length);
    // Vibrato swings 5.5 times a second. In a loop of 1.5 s that would be 8.25 swings, so it is
    // rounded to 8, or 5.33 a second, and ends where it began.
    const double swing = Round(5.5);
    std::vector<double> voices{0};
    // Four voices spread evenly: a detune of 6 cents gives -6, -2, 2 and 6.
    if (detune > 0) voices = {-detune, -detune / 3, detune / 3, detune};
    for (const double partial : partials) {
      for (const double cents : voices) {
        // The phase is counted in waves, not radians. Several waves begin at random places so that
        // their crests don't pile up at the start; a single one begins at 0, without a jump.
        double phase = Chance();
        if (partials.size() * voices.size() == 1) phase = 0;
        const double factor = partial * pitch * std::pow(2, cents / 1200);
        // The first partial doesn't fade by this. With partials 1 and 2 and a length of 0.2 s, the
        // second fades by (2 - 1) * 3 / 0.2 = 15 a second and is at exp(-3), about 5 %, by the
        // end. In a loop none fades, or the seam would be heard.
        const double fade = loop > 0 ? 0 : (partial / partials[0] - 1) * 3 / length;
        for (size_t i = 0; i < samples.size(); i++) {
          const double time = double(i) / kRate;
          const double swung = 1 + vibrato * std::sin(2 * std::numbers::pi * swing * time);
          samples[i] +=
              static_cast<float>(std::sin(2 * std::numbers::pi * phase) * std::exp(-fade * time) / std::sqrt(partial));
          // The phase is added up from frame to frame rather than computed from the time, because
          // the frequency moves: a product of both would jump ahead as the pitch glides.
          phase += Round(glide.At(time / glideTime) * factor) * swung / kRate;
        }
      }
    }
    return samples;
  }
  // In a loop, each wave ends where it began.
  double Round(double frequency) const { return loop > 0 ? std::round(frequency * loop) / loop : frequency; }

  Samples PlayNote() {
    // The key is a whole number, so a shift by a fraction of a semitone is cut toward 0. "held" is
    // how long the key is down; the layer's length also covers what rings after it.
    const Note note{0, Number("held", length), Key(recipe["note"]) + static_cast<int>(semitones),
                    recipe.value("velocity", 100)};
    Stereo sound =
        Player::Own().Play({note}, instruments.Find(recipe.value("instrument", "")), length, recipe.value("room", 20));
    // A layer is one channel, so the right side is added to the left. The level doesn't matter
    // here, as Make sets it.
    Add(sound[1], sound[0], 0);
    return CutStart(std::move(sound[0]));
  }

  Samples Hit() {
    const std::string file = kHits + recipe["hit"].get<std::string>() + ".flac";
    SF_INFO info{};
    // Closes the file on each way out, also when something below throws.
    const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> stream(sf_open(file.c_str(), SFM_READ, &info), sf_close);
    if (!stream) throw std::runtime_error(file + " can't be read");
    Samples all(static_cast<size_t>(info.frames * info.channels)), recorded(static_cast<size_t>(info.frames));
    sf_readf_float(stream.get(), all.data(), info.frames);
    // Sums the channels of each frame: in a stereo file, samples 6 and 7 both go to frame 3.
    for (size_t i = 0; i < all.size(); i++) recorded[i / static_cast<size_t>(info.channels)] += all[i];
    recorded.erase(recorded.begin(), recorded.begin() + static_cast<std::ptrdiff_t>(
                                                            std::min(Frames(Number("from", 0)), recorded.size())));
    recorded = CutStart(std::move(recorded));

    // Recorded frames to move on for each one made. A file of 44100 frames a second at its own
    // pitch gives 0.91875, an octave higher 1.8375.
    const double step = Number("pitch", 1) * pitch * info.samplerate / kRate;
    // Read faster than it was recorded, the highest tones would pass half the rate and fold back
    // as false ones, so they are weakened before the reading.
    if (step > 1) PassThrough(recorded, Glide(0.45 * info.samplerate / step), Filter::Kind::Low);
    // The second bound keeps each place read inside the recording. The default length of 10 s is
    // only an upper limit.
    Samples samples(std::min(Frames(Number("length", 10)), static_cast<size_t>(double(recorded.size()) / step)));
    for (size_t i = 0; i < samples.size(); i++) {
      const double place = double(i) * step;
      const auto left = static_cast<size_t>(place);
      const float next = left + 1 < recorded.size() ? recorded[left + 1] : 0;
      // A straight line between two neighbours: place 7.25 takes three quarters of frame 7 and one
      // quarter of frame 8. After the last frame comes silence.
      samples[i] = recorded[left] + (next - recorded[left]) * static_cast<float>(place - double(left));
    }
    return samples;
  }

  static Samples CutStart(Samples samples) {
    // The sound begins where it first passes 3 % of its peak. Complete silence passes nothing and
    // comes back empty, which Make and Shape can take.
    const float quiet = Peak(samples) * 0.03f;
    const auto start = std::find_if(samples.begin(), samples.end(), [&](float x) { return std::abs(x) > quiet; });
    samples.erase(samples.begin(), start);
    return samples;
  }

  // Louder and softer at random, a new goal each `time` seconds.
  void Flutter(Samples& samples, double time) {
    double from = 1, to = 1;
    const size_t span = std::max<size_t>(Frames(time), 1);
    for (size_t i = 0; i < samples.size(); i++) {
      // The old goal becomes the start of the next stretch, so the level has no jumps. It begins
      // at 1 and its goals lie between 0.25 and 1.
      if (i % span == 0) from = to, to = 0.25 + 0.75 * Chance();
      const double part = double(i % span) / double(span);
      // The curve 3p² - 2p³ is flat at both ends, so the level doesn't bend sharply where one
      // stretch meets the next.
      samples[i] *= static_cast<float>(from + (to - from) * part * part * (3 - 2 * part));
    }
  }

  // Rises within "attack", then dies away; recorded and played ones do so by themselves and only end softly.
  void Shape(Samples& samples) {
    const bool isMade = !recipe.contains("note") && !recipe.contains("hit");
    // A decay of 6 means that the sound has fallen to exp(-6), about 0.25 %, at its end, whatever
    // its length.
    const double attack = Number("attack", isMade ? 0.002 : 0), decay = Number("decay", isMade ? 6 : 0);
    const size_t frames = samples.size(), rise = Frames(attack);
    // A made sound ends within 30 ms, or its last third if it is short. A recorded one fades over
    // its whole second half, and by the square, which is gentler at the end.
    const size_t end = isMade ? std::min(Frames(0.03), frames / 3) : frames / 2;
    for (size_t i = 0; i < frames; i++) {
      // Without an attack the first branch isn't taken, so nothing is divided by 0.
      double level = i < rise ? double(i) / double(rise) : 1;
      if (i > rise) level *= std::exp(-decay * double(i - rise) / double(frames - rise));
      // The last frame comes out as exactly 0, so the sound can't end with a click. With an `end`
      // of 0 the condition is false for each frame.
      if (frames - i <= end) level *= std::pow(double(frames - i - 1) / double(end), isMade ? 1 : 2);
      samples[i] *= static_cast<float>(level);
    }
  }

  // Noise adds up by power, tones go on exactly where they were.
  void CloseLoop(Samples& samples) const {
    // The samples past `frames` carry on from the last one that is kept. They are laid over the
    // beginning, fading out, so the first frame of the loop is just what would have followed its
    // end.
    const bool isTone = recipe.contains("tone");
    const size_t fade = Frames(kLoopFade), frames = Frames(loop);
    for (size_t i = 0; i < fade; i++) {
      const double part = double(i) / double(fade);
      // Waves that agree add up by amplitude, so the weights sum to 1. Noise is unrelated to
      // itself half a second later, so there the squares sum to 1; straight fades would leave a
      // dip of 3 dB in the middle.
      const double in = isTone ? part : std::sin(part * std::numbers::pi / 2);
      const double out = isTone ? 1 - part : std::cos(part * std::numbers::pi / 2);
      samples[i] = static_cast<float>(samples[i] * in + samples[frames + i] * out);
    }
    samples.resize(frames);
  }

  const Json& recipe;
  double pitch, semitones;
  std::mt19937 random;
  double loop, length;
  const Instruments& instruments;
};

// ---- Music

// Chords one after the other, one for each bar or "F,G" for two halves.
class Harmony {
 public:
  explicit Harmony(const std::string& text) {
    // "C | F,G" becomes two bars, {C, C} and {F, G}. Each bar holds two chords, so Tone needn't
    // tell the cases apart; the strokes between bars are only for the reader.
    std::istringstream words(text);
    for (std::string bar; words >> bar;) {
      if (bar == "|") continue;
      const size_t comma = bar.find(',');
      bars.push_back({Chord(bar.substr(0, comma)), Chord(comma == std::string::npos ? bar : bar.substr(comma + 1))});
    }
  }
  int Bars() const { return static_cast<int>(bars.size()); }

  // The tones at or above `lowest`, counted from 1; 0 is the root.
  int Tone(double bar, int number, int lowest) const {
    if (bars.empty()) throw std::runtime_error("figures need chords");
    // The whole part of `bar` picks the bar and its fraction the half: 2.5 is the second half of
    // the third bar. A bar beyond the chords throws.
    const std::vector<int>& chord = bars.at(static_cast<size_t>(bar))[bar - std::floor(bar) < 0.5 ? 0 : 1];
    // Walks up key by key and counts those that belong to the chord. With C from key 60, number 4
    // passes 60, 64 and 67 and returns 72. For 0 only the root counts and the first one found is
    // returned.
    for (int key = lowest;; key++) {
      if (number == 0 ? key % 12 != chord[0] : std::find(chord.begin(), chord.end(), key % 12) == chord.end()) continue;
      if (--number <= 0) return key;
    }
  }

 private:
  static std::vector<int> Chord(const std::string& name) {
    static const std::map<std::string, std::vector<int>> kinds{
        {"", {0, 4, 7}}, {"m", {0, 3, 7}},    {"7", {0, 4, 7, 10}}, {"m7", {0, 3, 7, 10}},
        {"5", {0, 7}},   {"sus4", {0, 5, 7}}, {"sus2", {0, 2, 7}},  {"dim", {0, 3, 6}}};
    // The root takes two characters if a sharp or flat follows: "Bb7" is "Bb" and "7", "Am7" is
    // "A" and "m7".
    const size_t rest = name.size() > 1 && (name[1] == '#' || name[1] == 'b') ? 2 : 1;
    const auto kind = kinds.find(name.substr(rest));
    if (kind == kinds.end()) throw std::runtime_error("'" + name + "' is no chord");
    // Any octave would do, as only the place within it is kept. Key also refuses a letter that is
    // no note.
    const int root = Key(name.substr(0, rest) + "0") % 12;
    std::vector<int> tones;
    for (const int step : kind->second) tones.push_back((root + step) % 12);
    return tones;
  }

  std::vector<std::array<std::vector<int>, 2>> bars;
};

// One instrument of a piece.
class Track {
 public:
  Track(const Json& score, const Harmony& harmony, double barTime, int bars, unsigned seed)
      : score(score), harmony(harmony), barTime(barTime), bars(bars), random(seed) {}

  // If a score has both, "notes" wins and "figures" is not read. If it has neither, `at` throws.
  std::vector<Note> Read() {
    if (score.contains("notes"))
      ReadNotes(score["notes"]);
    else
      ReadFigures(score.at("figures"));
    return notes;
  }

 private:
  // Words like "C5+E5:3", lengths in eighths; "-" is a rest. A long melody is a list of lines.
  void ReadNotes(const Json& lines) {
    std::string text;
    if (lines.is_string())
      text = lines;
    else
      for (const Json& line : lines) text += line.get<std::string>() + " | ";
    // Since each line of a list was given a stroke at its end, it must end with a full bar.
    std::istringstream words(text);
    // `at` counts eighths from the beginning of the piece. `length` stays until a word changes it:
    // in "C5:3 D5 E5:2", D5 also lasts 3.
    int at = 0, length = 2;
    for (std::string word; words >> word;) {
      if (word == "|") {
        // A bar has eight eighths. The check is made only where a stroke stands, so a note may
        // sound across a bar line that isn't written.
        if (at % 8 != 0) throw std::runtime_error("bar " + std::to_string(at / 8 + 1) + " is not full");
        continue;
      }
      const size_t colon = word.find(':');
      if (colon != std::string::npos) length = std::stoi(word.substr(colon + 1));
      std::istringstream keys(word.substr(0, colon));
      for (std::string key; std::getline(keys, key, '+');) {
        if (key != "-") Put(at / 8.0, length / 8.0, Key(key), at % 8 == 0 ? 6 : 0);
      }
      // Once for a word, not for each key, so the keys of a chord begin together. A rest moves on
      // in the same way.
      at += length;
    }
    // Fewer bars are allowed: the rest of the piece is then silent for this track.
    if (at > bars * 8) throw std::runtime_error("it has more than " + std::to_string(bars) + " bars");
  }

  // A bar each, in turn, of as many steps as it has signs: 1 to 9 are tones of the chord from "from" upward, r is its
  // root, c three tones at once, x a stroke (X a hard one, o a soft one) at "from"; "-" lets it sound on, "." is a
  // rest.
  void ReadFigures(const std::vector<std::string>& figures) {
    const int lowest = Key(score.at("from"));
    const std::string sections = score.value("play", "x");  // which parts of the piece it plays in
    for (int bar = 0; bar < bars; bar++) {
      // Spreads the signs of "play" evenly over the piece. With "x..x" and 8 bars, bars 0, 1, 6
      // and 7 are played, counted from 0. Only "." is silent.
      if (sections[static_cast<size_t>(bar) * sections.size() / static_cast<size_t>(bars)] == '.') continue;
      // Counts the bars of the piece, not those played, so a pause doesn't shift which figure
      // comes next.
      const std::string& figure = figures.at(static_cast<size_t>(bar) % figures.size());
      for (size_t i = 0; i < figure.size(); i++) {
        const char sign = figure[i];
        if (sign == '.' || sign == '-') continue;
        // Each "-" right after the sign lengthens it: in "1--." the note lasts three of four
        // steps. The search stops at the end of the figure, so no note is held into the next bar
        // this way.
        size_t end = i + 1;
        while (end < figure.size() && figure[end] == '-') end++;
        const double start = bar + double(i) / double(figure.size()), length = double(end - i) / double(figure.size());
        // Hard and soft strokes have their own accent wherever they stand. For the others, the
        // first step gets 8, the remaining quarters 3 and all between -4: of eight steps, steps 2,
        // 4 and 6 get 3.
        const int accent = sign == 'X' ? 22 : sign == 'o' ? -28 : i == 0 ? 8 : i * 4 % figure.size() == 0 ? 3 : -4;
        if (sign == 'c') {
          // The start also chooses the chord, so a sign in the second half of a bar takes its
          // tones from the second chord.
          for (int tone = 1; tone <= 3; tone++) Put(start, length, harmony.Tone(start, tone, lowest), accent);
        } else if (sign == 'x' || sign == 'X' || sign == 'o') {
          Put(start, length, lowest, accent);
        } else if (sign == 'r' || (sign >= '1' && sign <= '9')) {
          Put(start, length, harmony.Tone(start, sign == 'r' ? 0 : sign - '0', lowest), accent);
        } else {
          throw std::runtime_error("'" + figure + "' has a sign that means nothing");
        }
      }
    }
  }

  // A player is never quite even.
  void Put(double start, double length, int key, int accent) {
    // Up to 7 ms late, not early, so no start falls below 0. The generator is seeded by piece and
    // track, so the same score is played the same way each time.
    const double late = double(random() % 1000) / 1000 * 0.007;
    const int velocity = score.value("velocity", 85) + accent + static_cast<int>(random() % 9) - 4;
    // Turns bars into seconds. The note ends a little before its full length: an eighth at 120
    // beats a minute is 0.25 s and sounds for 0.2425 s.
    notes.push_back({start * barTime + late, length * barTime * 0.97, key, std::clamp(velocity, 1, 127)});
  }

  const Json& score;
  const Harmony& harmony;
  double barTime;
  int bars;
  std::mt19937 random;
  std::vector<Note> notes;
};

// ---- Making

struct Product {
  // The name is also that of the WAV file and so must be unique among all sounds and pieces. The
  // place is the file it was read from, for messages.
  std::string name, place;
  std::string state;  // of all that it is made from
  // Points into the files that Run holds, as `song` does, so those must stay unchanged until all
  // is made.
  const Json* recipe = nullptr;
  double semitones = 0;
  unsigned seed = 0;
  const Json* song = nullptr;  // of music: what its pieces share
  // One slot for each track, set up before the threads start, so that each job writes only its own
  // and needs no lock.
  std::vector<Stereo> tracks;
  Stereo sound;  // the right side is empty but for music
  // Empty as long as nothing went wrong.
  std::string fault;

  // "loop" has two meanings: seconds for a sound, yes or no for music. A piece therefore gives 0
  // here and is asked with IsLoop.
  double Loop() const { return song ? 0 : recipe->value("loop", 0.0); }
  bool IsLoop() const { return song ? recipe->value("loop", false) : Loop() > 0; }
};

void MakeSound(Product& product, const Instruments& instruments) {
  RequireKnown(*product.recipe, {"loudness", "variants", "loop", "layers"});
  // Each layer gets the next seed, so two layers of noise differ, and a layer added at the end
  // leaves the noise of those before it as it was.
  unsigned seed = product.seed;
  for (const Json& layer : product.recipe->at("layers")) {
    RequireKnown(layer, {"noise", "clicks", "tone",     "note",   "hit",   "instrument", "velocity", "room",
                         "held",  "from",   "pitch",    "at",     "gain",  "length",     "attack",   "decay",
                         "low",   "high",   "partials", "detune", "glide", "vibrato",    "flutter"});
    const Samples samples = Layer(layer, product.semitones, seed++, product.Loop(), instruments).Make();
    // In a loop all layers fill its whole length and start together; a shift by "at" would make it
    // longer than the loop and open the seam.
    Add(samples, product.sound[0], product.Loop() > 0 ? 0 : Frames(layer.value("at", 0.0)));
  }
}

// Four beats: at 120 a minute, a bar takes 2 s.
double BarTime(const Product& product) { return 4 * 60 / product.song->value("tempo", 120.0); }

// A piece's own chords go before those of its song.
Harmony FindHarmony(const Product& product) {
  return Harmony(product.recipe->value("chords", product.song->value("chords", "")));
}
// Without "bars", a piece is as long as its chords.
int Bars(const Product& product) { return product.recipe->value("bars", FindHarmony(product).Bars()); }

void MakeTrack(Product& product, size_t index, const Instruments& instruments) {
  const Json& score = product.recipe->at("tracks")[index];
  RequireKnown(*product.recipe, {"loudness", "loop", "bars", "chords", "tracks"});
  RequireKnown(score, {"instrument", "gain", "pan", "velocity", "room", "notes", "figures", "from", "play"});
  const Harmony harmony = FindHarmony(product);
  const int bars = Bars(product);
  const Instrument instrument = instruments.Find(score.at("instrument"));
  const double seconds = bars * BarTime(product);
  std::vector<Note> notes =
      Track(score, harmony, BarTime(product), bars, product.seed + static_cast<unsigned>(index)).Read();
  for (Note& note : notes) {  // the first of a loop begin before its end
    note.start -= instrument.early;
    // In a loop of 16 s, a note at 0 that needs 0.05 s to speak begins at 15.95. It sounds past
    // the end, and MixTracks brings that part to the front. A piece that is played once has
    // nothing before it, so there the note begins at 0.
    if (note.start < 0) note.start = product.IsLoop() ? note.start + seconds : 0;
  }
  Stereo sound = Player::Own().Play(notes, instrument, seconds + kTail, score.value("room", 45));
  // All instruments are equally loud while they play; "gain" balances them. Strokes count by their loudest moments.
  const double loudness = Loudness({&sound[0], &sound[1]}, 0.4);
  const double gain = Factor(score.value("gain", 0.0) - loudness), pan = score.value("pan", 0.0);
  // `pan` goes from -1, left, to 1, right. The squares of both factors add up to 2, so the power
  // stays the same wherever the track is placed.
  Scale(sound[0], gain * std::sqrt(1 - pan));
  Scale(sound[1], gain * std::sqrt(1 + pan));
  product.tracks[index] = std::move(sound);
}

void MixTracks(Product& product) {
  for (size_t side = 0; side < 2; side++) {
    Samples& mixed = product.sound[side];
    for (const Stereo& track : product.tracks) Add(track[side], mixed, 0);
    if (!product.IsLoop()) continue;
    // What still sounds at the end belongs to the beginning.
    const size_t frames = Frames(Bars(product) * BarTime(product));
    for (size_t i = frames; i < mixed.size(); i++) mixed[i - frames] += mixed[i];
    mixed.resize(frames);
  }
}

void CutSilence(Stereo& sound) {
  // Silence is what stays below 0.2 % of the louder side's peak. Both sides are cut at the same
  // frames, or they would shift against each other.
  const float quiet = std::max(Peak(sound[0]), Peak(sound[1])) * 0.002f;
  size_t start = SIZE_MAX, end = 0;
  for (const Samples& side : sound) {
    for (size_t i = 0; i < side.size(); i++) {
      if (std::abs(side[i]) > quiet) start = std::min(start, i), end = std::max(end, i + 1);
    }
  }
  for (Samples& side : sound) {
    // The right side of a sound is empty, and in complete silence `start` was not set; neither is
    // touched.
    if (side.empty() || start > end) continue;
    // The end is cut before the beginning, because `end` is counted from the uncut beginning. The
    // 5 ms kept after it, if there are as many, give room for the fade.
    side.resize(std::min(side.size(), end + Frames(0.005)));
    side.erase(side.begin(), side.begin() + static_cast<std::ptrdiff_t>(start));
    const size_t fade = std::min(Frames(0.005), side.size());
    // Runs backward from the last frame, which becomes 0.
    for (size_t i = 0; i < fade; i++) side[side.size() - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
  }
}

// As loud as wanted, without what only moves the speaker.
void Finish(Product& product) {
  const bool isMusic = product.song != nullptr;
  std::vector<const Samples*> sides{&product.sound[0]};
  if (isMusic) sides.push_back(&product.sound[1]);
  for (Samples& side : product.sound) {
    // A loop's filter has already heard its end when it begins.
    const size_t before = product.IsLoop() ? std::min(Frames(1), side.size()) : 0;
    side.insert(side.begin(), side.end() - static_cast<std::ptrdiff_t>(before), side.end());
    PassThrough(side, Glide(25), Filter::Kind::High);
    side.erase(side.begin(), side.begin() + static_cast<std::ptrdiff_t>(before));
  }
  // Comes after the filter, which changes what counts as silent, and before the loudness is
  // measured. A loop must keep its exact length, so it isn't cut.
  if (!product.IsLoop()) CutSilence(product.sound);
  const double window = product.IsLoop() ? 0 : isMusic ? 0.4 : 0.2;
  // Both sides are measured together and scaled by the same factor, which keeps the balance
  // between them.
  const double loudness = Loudness(sides, window);
  if (loudness < -190) return;
  for (Samples& side : product.sound) {
    // A "loudness" of 6 ends at -20 + 6 = -14. Loudness says nothing about peaks, so a short sharp
    // sound may clip; FindFault looks for that afterwards.
    Scale(side, Factor(kMusicLevel + product.recipe->value("loudness", 0.0) - loudness));
  }
}

std::string Round(double value) {
  std::ostringstream text;
  text.precision(1);
  text << std::fixed << value;
  return text.str();
}

// Gives the first fault it finds, or an empty text. Silence is tested first, since the later tests
// compare with the peak. It has to run after Finish, whose loudness decides whether something
// clips.
std::string FindFault(const Product& product) {
  const float peak = std::max(Peak(product.sound[0]), Peak(product.sound[1]));
  if (peak < 0.003f) return "it is silent";
  // A peak of 1.2 is reported as 1.6 dB too loud.
  if (peak >= 0.995f) return "it is clipped: " + Round(Decibels(peak)) + " dB too loud at its peak";
  for (const Samples& side : product.sound) {
    if (side.empty()) continue;
    if (product.IsLoop()) {
      float step = 0;
      // The step from the last frame to the first may be as large as the largest within the loop,
      // but no larger. So a rough noise is allowed more than a smooth tone.
      for (size_t i = 1; i < side.size(); i++) step = std::max(step, std::abs(side[i] - side[i - 1]));
      if (std::abs(side.front() - side.back()) > step) return "its end doesn't meet its beginning";
    } else if (Peak(side, side.size() - std::min(side.size(), Frames(0.02))) > 0.05f * peak) {
      return "it is cut off: it still sounds at its end";
    }
  }
  if (!product.song && !product.IsLoop()) {
    const Samples& sound = product.sound[0];
    // Half the peak of the first 60 ms counts as the first stroke. Measured against the peak of
    // the whole sound, one that swells later would seem late.
    const float stroke = Peak(sound, 0, Frames(0.06)) / 2;
    const auto begin = std::find_if(sound.begin(), sound.end(), [&](float x) { return std::abs(x) >= stroke; });
    const double late = 1000 * double(begin - sound.begin()) / kRate;
    if (late > 15) return "it is late: its first stroke comes after " + Round(late) + " ms";
    // `stroke` was halved, so this compares the full peak of the first 60 ms with a tenth of the
    // whole.
    if (stroke * 2 < 0.1f * peak) return "it is late: it hardly begins in its first 60 ms";
  }
  return "";
}

// Under another name first: the game may have the old file open.
void WriteWav(const Stereo& sound, const fs::path& file) {
  // One channel if there is no right side. Otherwise both sides must be equally long, as the left
  // one gives the count.
  const size_t channels = sound[1].empty() ? 1 : 2, frames = sound[0].size();
  std::vector<int16_t> samples(frames * channels);
  for (size_t i = 0; i < samples.size(); i++) {
    const float value = sound[i % channels][i / channels];
    // Sounds with a fault are written too, and those may go beyond 1; without the bound they would
    // not fit into 16 bits.
    samples[i] = static_cast<int16_t>(std::lround(std::clamp(value, -1.0f, 1.0f) * 32767));
  }
  fs::path unfinished = file;
  unfinished += ".new";
  SF_INFO info{};
  info.samplerate = kRate;
  info.channels = static_cast<int>(channels);
  info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
  SNDFILE* stream = sf_open(unfinished.c_str(), SFM_WRITE, &info);
  if (!stream) throw std::runtime_error(unfinished.string() + " can't be written");
  const bool isWhole =
      sf_writef_short(stream, samples.data(), static_cast<sf_count_t>(frames)) == static_cast<sf_count_t>(frames);
  // Closing comes first in the condition, so the file is closed even if too little was written.
  // Closing can fail as well, when the last data doesn't reach the disk.
  if (sf_close(stream) != 0 || !isWhole) throw std::runtime_error(unfinished.string() + " can't be written");
  fs::rename(unfinished, file);
}

std::vector<fs::path> Files(const fs::path& folder) {
  std::vector<fs::path> files;
  // A project without one of the folders just has no sounds or no music.
  if (!fs::is_directory(folder)) return files;
  for (const fs::directory_entry& file : fs::directory_iterator(folder)) {
    if (file.path().extension() == ".json") files.push_back(file.path());
  }
  std::sort(files.begin(), files.end());
  return files;
}

// Each thread takes the next job that is free until none is left, so a long job doesn't hold up
// the others. Returns when all are done. A job must not throw: an exception that leaves a thread
// ends the program.
void InParallel(const std::vector<std::function<void()>>& jobs) {
  std::atomic<size_t> next = 0;
  std::vector<std::thread> threads;
  // No more threads than jobs, and at least one where the count of processors is unknown and given
  // as 0.
  for (size_t i = 0; i < std::min<size_t>(jobs.size(), std::max(1u, std::thread::hardware_concurrency())); i++) {
    threads.emplace_back([&] {
      for (size_t index; (index = next++) < jobs.size();) jobs[index]();
    });
  }
  for (std::thread& thread : threads) thread.join();
}

// A change of the maker or of a song's common lines makes all anew that depends on it.
std::vector<Product> ReadAll(const std::map<fs::path, Json>& files, const std::string& common) {
  std::vector<Product> products;
  const auto add = [&](Product product) {
    // Everything the result depends on goes into this text. Whatever newly influences a sound must
    // be added here, or old files would be kept after it changes.
    std::string state = common + product.name + product.recipe->dump() + std::to_string(product.semitones);
    if (product.song) {
      // The pieces are left out, so a change of one doesn't make the song's others anew.
      for (const auto& [key, value] : product.song->items()) state += key == "pieces" ? "" : key + value.dump();
    }
    product.state = std::to_string(std::hash<std::string>()(state));
    // The seed comes from the name alone: "ab" gives 97 * 31 + 98 = 3105. So a sound keeps its
    // noise when its recipe changes, and variants differ in noise as well as in pitch.
    for (const char letter : product.name) product.seed = product.seed * 31 + static_cast<unsigned char>(letter);
    products.push_back(std::move(product));
  };
  for (const auto& [path, file] : files) {
    // What a file holds decides whether it is a song, not the folder it lies in.
    if (file.contains("pieces")) {
      for (const auto& [name, piece] : file["pieces"].items()) {
        add({.name = name, .place = path.string(), .recipe = &piece, .song = &file});
      }
      continue;
    }
    for (const auto& [name, recipe] : file.items()) {
      if (!recipe.contains("variants")) {
        add({.name = name, .place = path.string(), .recipe = &recipe});
        continue;
      }
      int number = 0;
      // Each entry is a shift in semitones and makes a product of its own, numbered from 1: "step"
      // with [0, 2] gives step_1 and step_2.
      for (const Json& semitones : recipe["variants"]) {
        add({.name = name + "_" + std::to_string(++number),
             .place = path.string(),
             .recipe = &recipe,
             .semitones = semitones});
      }
    }
  }
  return products;
}

int Run(const fs::path& project, const fs::path& out) {
  std::map<fs::path, Json> files;
  for (const char* folder : {"art/sounds", "art/music"}) {
    for (const fs::path& file : Files(project / folder)) files[file] = ReadJson(file);
  }
  const fs::path names = project / "art/instruments.json";
  const Instruments instruments(fs::exists(names) ? ReadJson(names) : Json::object());
  std::string common = fs::exists(names) ? ReadFile(names) : "";
  common += ReadFile(project / "tools/sounds.cpp");
  std::vector<Product> all = ReadAll(files, common);

  const fs::path stamp = out / "made.json";
  // Broken text gives a value that is no object instead of an exception, and counts as an empty
  // stamp: everything is then made anew.
  Json before = fs::exists(stamp) ? Json::parse(ReadFile(stamp), nullptr, false) : Json::object();
  if (!before.is_object()) before = Json::object();  // a build was cut off while it wrote
  std::vector<Product*> due;
  std::set<std::string> wanted;
  Json made = Json::object();
  int faults = 0;
  for (Product& product : all) {
    // The first of a name is made and the second only reported. Names go into `wanted` whether or
    // not they are due, since files of other names are removed below.
    if (!wanted.insert(product.name).second) {
      std::cerr << product.place << ": " << product.name << ": there are two of this name\n";
      faults++;
    } else if (before.value(product.name, "") == product.state && fs::exists(out / (product.name + ".wav"))) {
      made[product.name] = product.state;
    } else {
      due.push_back(&product);
    }
  }

  // Turns a step into a job that doesn't let a standard exception out but keeps it as the
  // product's fault, so one bad recipe doesn't stop the others. Tracks of one piece may fail at
  // the same moment, hence the lock around the text.
  const auto attempt = [](Product& product, const auto& step) {
    return [&product, step] {
      static std::mutex mutex;
      try {
        step();
      } catch (const std::exception& e) {
        const std::lock_guard lock(mutex);
        product.fault = e.what();
      }
    };
  };
  std::vector<std::function<void()>> parts, finishing;
  for (Product* product : due) {
    if (product->song) {
      // Must come before the jobs are started: resizing later would move the slots that they write
      // to.
      product->tracks.resize(product->recipe->value("tracks", Json::array()).size());
      for (size_t i = 0; i < product->tracks.size(); i++) {
        parts.push_back(attempt(*product, [product, i, &instruments] { MakeTrack(*product, i, instruments); }));
      }
    } else {
      parts.push_back(attempt(*product, [product, &instruments] { MakeSound(*product, instruments); }));
    }
    finishing.push_back(attempt(*product, [product, &out] {
      // After a failed part there is nothing whole to mix, so an older WAV stays as it is.
      if (!product->fault.empty()) return;
      if (product->song) MixTracks(*product);
      Finish(*product);
      product->fault = FindFault(*product);
      WriteWav(product->sound, out / (product->name + ".wav"));  // also with a fault: to look at it
    }));
  }
  // All parts have to be done before the finishing starts, because that mixes the tracks and reads
  // faults without a lock.
  InParallel(parts);
  InParallel(finishing);

  for (const Product* product : due) {
    // Only what came out well is noted. A product with a fault is therefore due again, and
    // reported again, at the next run.
    if (product->fault.empty()) {
      made[product->name] = product->state;
      continue;
    }
    std::cerr << product->place << ": " << product->name << ": " << product->fault << "\n";
    faults++;
  }
  // Removes the WAVs of sounds that have been renamed or dropped. Other kinds of files stay.
  for (const fs::directory_entry& file : fs::directory_iterator(out)) {
    if (file.path().extension() == ".wav" && !wanted.contains(file.path().stem().string())) fs::remove(file.path());
  }
  // Not written if it would read the same.
  if (made != before) std::ofstream(stamp) << made.dump(1);
  return faults > 0 ? 1 : 0;
}

}  // namespace

// Returns 0 if all went well, 1 after a fault or an error, and 2 if it was called wrongly.
int main(int count, char** arguments) {
  if (count != 3) return std::cerr << "sounds PROJECT OUT\n", 2;
  try {
    fs::create_directories(arguments[2]);
    return Run(arguments[1], arguments[2]);
  } catch (const std::exception& e) {
    std::cerr << "sounds: " << e.what() << "\n";
    return 1;
  }
}
