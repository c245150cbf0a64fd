/*
 * Parses chord names once, in the constructor, and then finds the key of a wanted tone in the
 * chord that sounds at a given moment. Chords are kept as tones from 0 to 11 with the root first,
 * which Tone relies on when it is asked for the root.
 */
#include "sounds/Harmony.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <sstream>
#include <stdexcept>

#include "sounds/Instruments.h"

namespace {

std::vector<int> Chord(const std::string& name) {
  static const std::map<std::string, std::vector<int>> kinds{
      {"", {0, 4, 7}}, {"m", {0, 3, 7}},    {"7", {0, 4, 7, 10}}, {"m7", {0, 3, 7, 10}},
      {"5", {0, 7}},   {"sus4", {0, 5, 7}}, {"sus2", {0, 2, 7}},  {"dim", {0, 3, 6}}};
  const size_t rest = name.size() > 1 && (name[1] == '#' || name[1] == 'b') ? 2 : 1;
  const auto kind = kinds.find(name.substr(rest));
  if (kind == kinds.end()) throw std::runtime_error("'" + name + "' is no chord");
  const int root = Key(name.substr(0, rest) + "0") % 12;
  std::vector<int> tones;
  // Wraps at the octave, so tones needn't ascend: G7 becomes 7, 11, 2, 5.
  for (const int step : kind->second) tones.push_back((root + step) % 12);
  return tones;
}

}  // namespace

Harmony::Harmony(const std::string& text) {
  std::istringstream words(text);
  for (std::string bar; words >> bar;) {
    if (bar == "|") continue;
    const size_t comma = bar.find(',');
    bars.push_back({Chord(bar.substr(0, comma)), Chord(comma == std::string::npos ? bar : bar.substr(comma + 1))});
  }
}

int Harmony::Tone(double bar, int number, int lowest) const {
  if (bars.empty()) throw std::runtime_error("figures need chords");
  // With four bars, 5.5 means the second half of bar 1, counted from 0.
  const std::vector<int>& chord = bars[static_cast<size_t>(bar) % bars.size()][bar - std::floor(bar) < 0.5 ? 0 : 1];
  for (int key = lowest;; key++) {
    if (number == 0 ? key % 12 != chord[0] : std::find(chord.begin(), chord.end(), key % 12) == chord.end()) continue;
    // In C from key 60, number 2 passes 60 and returns 64.
    if (--number <= 0) return key;
  }
}
