/*
 * Writes places and their words as an indented tree, and tells how two such texts differ. Write
 * puts names that neighbours share on a line above them; Read undoes this, so that each line has
 * its step and full place again, and DifferencesOf pairs lines by these two. Both must keep to one
 * form: two spaces for each level, the name up to the first space, then the words.
 */
#include "ui/WalkText.h"

#include <fmt/core.h>

#include <algorithm>
#include <cstdio>
#include <map>
#include <sstream>

#include "engine/data/Text.h"

namespace {

using Words = std::vector<std::string>;

size_t CommonParts(const Words& a, const Words& b) {
  size_t count = 0;
  while (count < a.size() && count < b.size() && a[count] == b[count]) count++;
  return count;
}

std::string Join(const Words& parts, size_t from, size_t to, char between) {
  std::string text;
  for (size_t i = from; i < to; i++) text += (i > from ? std::string(1, between) : "") + parts[i];
  return text;
}

}  // namespace

std::vector<std::string> WalkText::NamesIn(const std::string& place) {
  Words parts;
  for (const std::string_view each : engine::Split(place, '/')) parts.emplace_back(each);
  return parts;
}

std::string WalkText::Write(const std::vector<std::pair<std::string, Words>>& things) {
  std::string text;
  std::vector<size_t> levels{0};  // the number of names that lead to each line above
  Words last;
  for (size_t i = 0; i < things.size(); i++) {
    const Words parts = NamesIn(things[i].first);
    const size_t known = CommonParts(parts, last);
    while (levels.back() > known) levels.pop_back();
    // Each line leaves its level behind for those that may stand under it. A place that the line
    // above already spells out has no names left, and is called itself.
    const auto write = [&](size_t end, const Words& words) {
      const std::string name = Join(parts, levels.back(), end, '/');
      text += std::string(levels.size() * 2, ' ') + (name.empty() ? "itself" : name);
      for (const std::string& word : words) text += " " + word;
      text += "\n";
      levels.push_back(end);
    };
    const size_t shared = i + 1 < things.size() ? CommonParts(parts, NamesIn(things[i + 1].first)) : 0;
    // Two shared names or more get their own line: a/b/x before a/b/y gives a/b, with x and y
    // below. If the next place lies below this one, this one's own line serves.
    if (shared > levels.back() + 1 && shared < parts.size()) write(shared, {});
    write(parts.size(), things[i].second);
    last = parts;
  }
  return text;
}

// ---- Differences

namespace {

struct Line {
  std::string step, place, words;
};

// Whether a name is a span of time, such as "0.1-0.6".
bool IsTime(const std::string& name) {
  float seconds;
  // Besides the dot, which keeps out a name such as 12, only the beginning has to be a number.
  return name.find('.') != std::string::npos && std::sscanf(name.c_str(), "%f", &seconds) == 1;
}

std::vector<Line> Read(const std::string& text) {
  std::vector<Line> lines;
  std::string step;
  Words above;
  std::istringstream stream(text);
  for (std::string line; std::getline(stream, line);) {
    const size_t depth = line.find_first_not_of(' ') / 2;
    if (line.empty()) continue;
    if (depth == 0) {
      step = line, above = {""};
      continue;
    }
    const size_t end = std::min(line.find(' ', depth * 2), line.size());
    const std::string name = line.substr(depth * 2, end - depth * 2),
                      words = line.substr(std::min(end + 1, line.size()));
    // Drops deeper names and the last one at this depth, so that the parent stands at the end.
    above.resize(std::min(above.size(), depth));
    above.push_back(above.back() + (depth > 1 ? "/" : "") + name);
    if (IsTime(name)) {
      // A span of time is turned round: "0.1-0.6 gear" becomes the place gear with the words
      // 0.1-0.6, so a shift in time is a change of the same thing.
      for (const std::string_view each : engine::Split(words, ' ')) lines.push_back({step, std::string(each), name});
    } else if (!words.empty()) {
      lines.push_back({step, above.back(), words});
    }
  }
  return lines;
}

// Splits a text into words; a quoted text is one word.
Words WordsOf(const std::string& text) {
  Words words;
  bool isOpen = false;
  for (const std::string_view each : engine::Split(text, ' ')) {
    if (isOpen) {
      words.back() += ' ' + std::string(each);
    } else {
      words.emplace_back(each);
    }
    const std::string& word = words.back();
    // A lone quote both starts and ends with one, yet it only opens.
    isOpen = word.starts_with('"') && (word.size() == 1 || !word.ends_with('"'));
  }
  return words;
}

// Whether a word is a position or a size.
bool IsPlace(const std::string& word) {
  int a, b, end = 0;
  for (const char* form : {"%d,%d%n", "%dx%d%n"}) {
    // %n tells how far the form matched, so the whole word has to fit: 12,40 does, 12,40px
    // doesn't.
    if (std::sscanf(word.c_str(), form, &a, &b, &end) == 2 && end == static_cast<int>(word.size())) return true;
  }
  return false;
}

// "popups/quit", "canvas/panels/home"
std::string ScreenOf(const std::string& place) {
  const Words parts = WalkText::NamesIn(place);
  const size_t depth = parts.size() > 2 && parts[1] == "panels" ? 3 : 2;
  return Join(parts, 0, std::min(depth, parts.size()), '/');
}

// Only words that differ are told. One of the lines may be missing.
Difference Compare(const Line* now, const Line* before) {
  const Line& line = now ? *now : *before;
  if (IsTime(line.words)) {
    const auto when = [](const Line* each) { return each ? each->words : "never"; };
    return {line.place, line.step, fmt::format("at {}, was {}", when(now), when(before))};
  }
  if (!before) return {line.place + " is new: " + line.words, line.step};
  if (!now) return {line.place + " is missing: " + line.words, line.step};
  Words fresh = WordsOf(now->words), old = WordsOf(before->words);
  // Each word strikes out one equal word, so one that stands twice here and once there is still
  // told.
  std::erase_if(fresh, [&old](const std::string& word) {
    const auto same = std::ranges::find(old, word);
    if (same == old.end()) return false;
    old.erase(same);
    return true;
  });
  if (fresh.empty() && old.empty()) return {line.place + " in another order: " + line.words, line.step};
  const auto told = [](const Words& words) { return words.empty() ? "none" : Join(words, 0, words.size(), ' '); };
  const std::string change = " " + told(fresh) + ", was " + told(old);
  // An empty list passes too, so a position that was added or dropped counts as a move.
  const bool hasMoved = std::ranges::all_of(fresh, IsPlace) && std::ranges::all_of(old, IsPlace);
  if (!hasMoved) return {line.place + change, line.step};
  const std::string screen = ScreenOf(line.place);
  const std::string thing = line.place == screen ? "itself" : line.place.substr(screen.size() + 1);
  // For canvas/panels/home/play this may read "play 5,9, was 5,6", with "canvas/panels/home has
  // moved" as the third value.
  return {thing + change, line.step, screen + " has moved"};
}

}  // namespace

std::vector<Difference> WalkText::DifferencesOf(const std::string& before, const std::string& now) {
  const std::vector<Line> old = Read(before), found = Read(now);
  std::map<std::pair<std::string, std::string>, const Line*> known;
  for (const Line& each : old) known[{each.step, each.place}] = &each;
  std::vector<Difference> all;
  for (const Line& each : found) {
    const auto same = known.find({each.step, each.place});
    const Line* before = same == known.end() ? nullptr : same->second;
    if (!before || before->words != each.words) all.push_back(Compare(&each, before));
    if (before) known.erase(same);
  }
  // What is still known had no partner. Going through old keeps the order of the text, where the
  // map would sort it.
  for (const Line& each : old) {
    if (known.contains({each.step, each.place})) all.push_back(Compare(nullptr, &each));
  }
  return all;
}
