#include "sounds/Track.h"

#include <algorithm>
#include <random>
#include <sstream>

namespace {

// One instrument's part of a piece.
class Track {
 public:
  Track(const Json& score, const Harmony& harmony, double barTime, int bars, unsigned seed)
      : score(score), harmony(harmony), barTime(barTime), bars(bars), random(seed) {}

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
    std::istringstream words(text);
    int at = 0, length = 2;
    for (std::string word; words >> word;) {
      if (word == "|") {
        if (at % 8 != 0) throw std::runtime_error("bar " + std::to_string(at / 8 + 1) + " is not full");
        continue;
      }
      const size_t colon = word.find(':');
      if (colon != std::string::npos) length = std::stoi(word.substr(colon + 1));
      std::istringstream keys(word.substr(0, colon));
      for (std::string key; std::getline(keys, key, '+');) {
        if (key != "-") Put(at / 8.0, length / 8.0, Key(key), at % 8 == 0 ? 6 : 0);
      }
      at += length;
    }
    if (at > bars * 8) throw std::runtime_error("it has more than " + std::to_string(bars) + " bars");
  }

  // A bar each, in turn, of as many steps as it has signs: 1 to 9 are tones of the chord from "from" upward, r is its
  // root, c three tones at once, x a stroke (X a hard one, o a soft one) at "from"; "-" lets it sound on, "." is a
  // rest.
  void ReadFigures(const std::vector<std::string>& figures) {
    const int lowest = Key(score.at("from"));
    const std::string sections = score.value("play", "x");  // the parts of the piece in which it plays
    for (int bar = 0; bar < bars; bar++) {
      if (sections[static_cast<size_t>(bar) * sections.size() / static_cast<size_t>(bars)] == '.') continue;
      const std::string& figure = figures.at(static_cast<size_t>(bar) % figures.size());
      for (size_t i = 0; i < figure.size(); i++) {
        const char sign = figure[i];
        if (sign == '.' || sign == '-') continue;
        size_t end = i + 1;
        while (end < figure.size() && figure[end] == '-') end++;
        const double start = bar + double(i) / double(figure.size()), length = double(end - i) / double(figure.size());
        const int accent = sign == 'X' ? 22 : sign == 'o' ? -28 : i == 0 ? 8 : i * 4 % figure.size() == 0 ? 3 : -4;
        if (sign == 'c') {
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

  // Adds a note, a little late and uneven, as a player would.
  void Put(double start, double length, int key, int accent) {
    const double late = double(random() % 1000) / 1000 * 0.007;
    const int velocity = score.value("velocity", 85) + accent + static_cast<int>(random() % 9) - 4;
    notes.push_back({start * barTime + late, length * barTime * 0.97, key, std::clamp(velocity, 1, 127)});
  }

  const Json& score;
  const Harmony& harmony;
  double barTime;
  int bars;
  std::mt19937 random;
  std::vector<Note> notes;
};

}  // namespace

std::vector<Note> ReadTrack(const Json& score, const Harmony& harmony, double barTime, int bars, unsigned seed) {
  return Track(score, harmony, barTime, bars, seed).Read();
}
