#include "Differences.h"

#include <fmt/core.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <map>

#include "engine/data/Files.h"
#include "engine/data/Text.h"

using engine::ReplaceAll;
using engine::Split;

static std::string mine;

std::string Differences::Write(const std::string& text, const std::vector<Difference>& all) {
  const auto field = [](const std::string& words) { return ReplaceAll(ReplaceAll(words, "\t", " "), "\n", " | "); };
  std::string lines;
  for (const Difference& each : all)
    lines += text + '\t' + field(each.where) + '\t' + field(each.among) + '\t' + field(each.what) + '\n';
  return lines;
}

void Differences::Note(const std::string& text, const std::vector<Difference>& all) {
  if (const char* file = std::getenv("DIFFERENCES")) {
    std::ofstream(file, std::ios::app) << Write(text, all);
  } else {
    mine += Write(text, all);
  }
}

std::string Differences::Noted() {
  const char* file = std::getenv("DIFFERENCES");
  return file ? engine::Files::Read(file).value_or("") : mine;
}

// ---- Each once

namespace {

template <class Key, class Value>
using Ordered = std::vector<std::pair<Key, Value>>;  // keeps the order in which entries came

template <class Value>
Value& At(Ordered<std::string, Value>& all, std::string_view key) {
  const auto known = std::ranges::find(all, key, &std::pair<std::string, Value>::first);
  return known == all.end() ? all.emplace_back(std::string(key), Value()).second : known->second;
}

using Names = Ordered<std::string, int>;  // how often each name was told

struct Told {
  Names what;                         // several when the changes have something in common
  Ordered<std::string, Names> texts;  // the steps or parts of each text
};

std::string Join(const Names& names, size_t most, const char* between) {
  std::string text;
  for (size_t i = 0; i < std::min(most, names.size()); i++) text += (i ? between : "") + names[i].first;
  return names.size() > most ? text + fmt::format(" and {} more", names.size() - most) : text;
}

}  // namespace

static std::string Join(const Ordered<std::string, Names>& texts) {
  constexpr size_t kSteps = 4;
  std::string all;
  for (const auto& [name, steps] : texts) {
    const bool hasSteps = !steps[0].first.empty();
    all += (all.empty() ? "" : "; ") + name + (hasSteps ? " (" + Join(steps, kSteps, ", ") + ")" : "");
  }
  return all;
}

std::string Differences::Tell(const std::string& noted) {
  Ordered<std::string, Told> single, common;
  for (const std::string_view line : Split(noted, '\n')) {
    const auto fields = Split(line, '\t');
    if (fields.size() < 4) continue;
    Told& told = fields[2].empty() ? At(single, fields[3]) : At(common, fields[2]);
    At(told.what, fields[3])++;
    At(At(told.texts, fields[0]), fields[1])++;
  }
  if (single.empty() && common.empty()) return "";
  Ordered<std::string, std::string> whats;  // differences, by the texts that have them
  for (const auto& [what, told] : single) At(whats, Join(told.texts)) += "  " + what + "\n";
  for (const auto& [title, told] : common)
    At(whats, Join(told.texts)) += "  " + title + ": " + Join(told.what, told.what.size(), "; ") + "\n";
  std::string text = fmt::format("Recorded texts differ in {}:\n", single.size() + common.size());
  for (const auto& [who, what] : whats) text += who + "\n" + what;
  return text;
}

// ---- Of plain lines

// Word by word, numbers with what they may differ by.
static bool AreAlike(std::string_view line, std::string_view other, double allowed) {
  if (line == other || allowed == 0) return line == other;
  const auto words = Split(line, ' '), others = Split(other, ' ');
  return std::ranges::equal(words, others, [allowed](std::string_view word, std::string_view same) {
    if (word == same) return true;
    const std::string one(word), two(same);
    char *endOne, *endTwo;
    const double number = std::strtod(one.c_str(), &endOne), before = std::strtod(two.c_str(), &endTwo);
    const bool areNumbers = !one.empty() && !two.empty() && *endOne == 0 && *endTwo == 0;
    return areNumbers && std::abs(number - before) <= allowed;
  });
}

namespace {

using Lines = std::vector<std::string_view>;

// Finds the longest row of lines that both texts have in common: what is between them is new or missing.
class Aligned {
 public:
  Aligned(const Lines& before, const Lines& now, double allowed) : before(before), now(now) {
    while (first < std::min(before.size(), now.size()) && AreAlike(before[first], now[first], allowed)) first++;
    while (last < std::min(before.size(), now.size()) - first &&
           AreAlike(before[before.size() - 1 - last], now[now.size() - 1 - last], allowed)) {
      last++;
    }
    rows = before.size() - first - last, columns = now.size() - first - last;
    common.assign((rows + 1) * (columns + 1), 0);
    for (size_t i = rows; i-- > 0;) {
      for (size_t j = columns; j-- > 0;) {
        Common(i, j) = AreAlike(before[first + i], now[first + j], allowed)
                           ? Common(i + 1, j + 1) + 1
                           : std::max(Common(i + 1, j), Common(i, j + 1));
      }
    }
  }

  std::vector<Difference> Tell() {
    for (size_t i = 0; i < first; i++) Pass(now[i]);
    size_t i = 0, j = 0;
    while (i < rows || j < columns) {
      const bool isCommon = i < rows && j < columns && Common(i, j) > std::max(Common(i + 1, j), Common(i, j + 1));
      if (isCommon) {
        TellGap();
        Pass(now[first + j]);
        i++, j++;
      } else if (j == columns || (i < rows && Common(i + 1, j) >= Common(i, j + 1))) {
        missing.push_back(before[first + i++]);
      } else {
        fresh.push_back(now[first + j++]);
      }
    }
    TellGap();
    return std::move(all);
  }

 private:
  int& Common(size_t row, size_t column) { return common[row * (columns + 1) + column]; }
  void Pass(std::string_view line) {
    if (!line.starts_with(' ')) part = line;
  }
  void TellGap() {
    for (size_t i = 0; i < std::max(missing.size(), fresh.size()); i++) {
      if (i < fresh.size()) Pass(fresh[i]);
      const auto line = [i](const Lines& lines) { return std::string(engine::Trim(lines[i])); };
      const std::string what = i >= fresh.size()     ? "missing: " + line(missing)
                               : i >= missing.size() ? "new: " + line(fresh)
                                                     : line(fresh) + "   was   " + line(missing);
      const bool isPart = i < fresh.size() && part == fresh[i];
      all.push_back({what, isPart ? "" : std::string(part)});
    }
    missing.clear(), fresh.clear();
  }

  const Lines &before, &now;
  size_t first = 0, last = 0, rows, columns;  // so many lines are alike at both ends; the rest
  std::vector<int> common;                    // of what follows after each pair of lines
  Lines missing, fresh;                       // changes since the last line that both texts have
  std::string_view part;
  std::vector<Difference> all;
};

}  // namespace

std::vector<Difference> Differences::OfLines(const std::string& before, const std::string& now, double allowed) {
  const Lines old = Split(before, '\n'), found = Split(now, '\n');
  return Aligned(old, found, allowed).Tell();
}
