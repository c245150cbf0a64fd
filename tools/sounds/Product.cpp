#include "sounds/Product.h"

#include <cmath>
#include <set>

#include "sounds/Layer.h"
#include "sounds/Track.h"

namespace {

constexpr double kTail = 4;  // seconds in which the last notes of a piece fade away

// A misspelt word would change nothing and never be found.
void RequireKnown(const Json& data, const std::set<std::string>& known) {
  for (const auto& [name, value] : data.items()) {
    if (!known.contains(name)) throw std::runtime_error("'" + name + "' means nothing here");
  }
}

double BarTime(const Product& product) { return 4 * 60 / product.song->value("tempo", 120.0); }
Harmony FindHarmony(const Product& product) {
  return Harmony(product.recipe->value("chords", product.song->value("chords", "")));
}
int Bars(const Product& product) { return product.recipe->value("bars", FindHarmony(product).Bars()); }

}  // namespace

void MakeSound(Product& product, const Instruments& instruments) {
  RequireKnown(*product.recipe, {"loudness", "variants", "loop", "layers"});
  unsigned seed = product.seed;
  for (const Json& layer : product.recipe->at("layers")) {
    RequireKnown(layer, {"noise", "clicks", "tone",     "note",   "hit",   "instrument", "velocity", "room",
                         "held",  "from",   "pitch",    "at",     "gain",  "length",     "attack",   "decay",
                         "low",   "high",   "partials", "detune", "glide", "vibrato",    "flutter"});
    const Samples samples = MakeLayer(layer, product.semitones, seed++, product.Loop(), instruments);
    Add(samples, product.sound[0], product.Loop() > 0 ? 0 : Frames(layer.value("at", 0.0)));
  }
}

Stereo MakeTrack(const Product& product, size_t index, const Instruments& instruments) {
  const Json& score = product.recipe->at("tracks")[index];
  RequireKnown(*product.recipe, {"loudness", "loop", "bars", "chords", "tracks"});
  RequireKnown(score, {"instrument", "gain", "pan", "velocity", "room", "notes", "figures", "from", "play"});
  const Harmony harmony = FindHarmony(product);
  const int bars = Bars(product);
  const Instrument instrument = instruments.Find(score.at("instrument"));
  const double seconds = bars * BarTime(product);
  std::vector<Note> notes =
      ReadTrack(score, harmony, BarTime(product), bars, product.seed + static_cast<unsigned>(index));
  for (Note& note : notes) {  // the first notes of a loop begin before it starts anew
    note.start -= instrument.early;
    if (note.start < 0) note.start = product.IsLoop() ? note.start + seconds : 0;
  }
  Stereo sound = Play(notes, instrument, seconds + kTail, score.value("room", 45));
  // All instruments are equally loud while they play; "gain" balances them. Strokes count by their loudest moments.
  const double loudness = Loudness({&sound[0], &sound[1]}, 0.4);
  const double gain = Factor(score.value("gain", 0.0) - loudness), pan = score.value("pan", 0.0);
  Scale(sound[0], gain * std::sqrt(1 - pan));
  Scale(sound[1], gain * std::sqrt(1 + pan));
  return sound;
}

// A track of a long piece takes 100 MB: it isn't kept until the last one is made. Their order holds, or each build
// would come out a little different.
bool AddTrack(Product& product, size_t index, Stereo made) {
  product.tracks[index] = std::move(made);
  for (; product.mixed < product.tracks.size() && !product.tracks[product.mixed][0].empty(); product.mixed++) {
    const Stereo track = std::exchange(product.tracks[product.mixed], {});
    for (size_t side = 0; side < 2; side++) Add(track[side], product.sound[side], 0);
  }
  return product.mixed == product.tracks.size();
}

// Moves what still sounds at the end to the beginning.
void CloseLoop(Product& product) {
  if (!product.IsLoop()) return;
  const size_t frames = Frames(Bars(product) * BarTime(product));
  for (Samples& side : product.sound) {
    for (size_t i = frames; i < side.size(); i++) side[i - frames] += side[i];
    side.resize(frames);
  }
}
