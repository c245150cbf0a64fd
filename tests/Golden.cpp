#include "Golden.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <sstream>

#include "engine/data/Files.h"
#include "engine/data/Text.h"
#include "engine/draw/Batch.h"

using namespace engine;

// The mean colors of all cells, a row a line.
static std::string Summary(int cell) {
  int width, height;
  const std::vector<uint32_t> pixels = Batch::ReadPixels(width, height);
  std::string text;
  for (int y = 0; y + cell <= height; y += cell) {
    for (int x = 0; x + cell <= width; x += cell) {
      int sums[3]{};
      for (int i = 0; i < cell * cell; i++) {
        const uint32_t pixel = pixels[static_cast<size_t>((y + i / cell) * width + x + i % cell)];
        for (int part = 0; part < 3; part++) sums[part] += pixel >> (part * 8) & 0xFF;
      }
      char color[8];
      const int count = cell * cell;
      std::snprintf(color, sizeof(color), "%02x%02x%02x ", sums[0] / count, sums[1] / count, sums[2] / count);
      text += color;
    }
    text.back() = '\n';
  }
  return text;
}

static std::string FileOf(const std::string& name) {
  return std::string(GAME_FOLDER) + "/tests/golden/" + name + ".txt";
}

bool ExpectGolden(const std::string& name, const std::string& text, const DifferencesFrom& differences) {
  if (std::getenv("GOLDEN")) {
    Files::Write(FileOf(name), text);
    return false;
  }
  const std::vector<std::string> all = differences(Files::Read(FileOf(name)).value_or(""));
  if (all.empty()) return true;
  constexpr size_t kTold = 12;
  std::string told;
  for (size_t i = 0; i < std::min(kTold, all.size()); i++) told += "  " + all[i] + "\n";
  if (all.size() > kTold) told += fmt::format("  and {} more\n", all.size() - kTold);
  ADD_FAILURE() << FileOf(name) << " has changed:\n"
                << told << "Accept it with GOLDEN=write, and read what git diff shows.";
  return false;
}

void Golden::Expect(const std::string& name) const {
  const std::string found = Summary(cell);
  const bool isSame = ExpectGolden(name, found, [&](const std::string& good) {
    std::istringstream now(found), before(good);
    const int inARow = static_cast<int>(found.find('\n') + 1) / 7;
    std::vector<std::string> cells;
    std::string a, b;
    for (int i = 0; now >> a; i++) {
      const bool isKnown = static_cast<bool>(before >> b);
      const auto differs = [&](size_t part) {
        const auto value = [part](const std::string& color) {
          return std::stoi(color.substr(part * 2, 2), nullptr, 16);
        };
        return std::abs(value(a) - value(b)) > allowed;
      };
      if (isKnown && !differs(0) && !differs(1) && !differs(2)) continue;
      cells.push_back(fmt::format("at {},{}", i % inARow * cell, i / inARow * cell));
    }
    if (static_cast<int>(cells.size()) <= different) cells.clear();
    return cells;
  });
  if (isSame) return;
  const std::string picture = (std::filesystem::temp_directory_path() / (name + ".png")).string();
  Batch::SavePicture(picture);
  std::printf("look at %s\n", picture.c_str());
}

// Word by word, numbers with what they may differ by.
static bool AreAlike(std::string_view line, std::string_view other, double allowed) {
  if (line == other || allowed == 0) return line == other;
  const auto words = Split(line, ' '), others = Split(other, ' ');
  return std::ranges::equal(words, others, [allowed](std::string_view word, std::string_view same) {
    const std::string one(word), two(same);
    char *endOne, *endTwo;
    const double number = std::strtod(one.c_str(), &endOne), before = std::strtod(two.c_str(), &endTwo);
    const bool areNumbers = !one.empty() && !two.empty() && *endOne == 0 && *endTwo == 0;
    return one == two || (areNumbers && std::abs(number - before) <= allowed);
  });
}

void ExpectGolden(const std::string& name, const std::string& text, double allowed) {
  ExpectGolden(name, text, [&](const std::string& old) -> std::vector<std::string> {
    const auto before = Split(old, '\n'), now = Split(text, '\n');
    size_t first = 0, part = 0;  // the first line that differs, and the one that its part begins with
    for (; first < std::min(before.size(), now.size()) && AreAlike(now[first], before[first], allowed); first++) {
      if (!now[first].starts_with(' ')) part = first;
    }
    if (first == before.size() && first == now.size()) return {};
    std::vector<std::string> told{fmt::format("line {}, below \"{}\"", first + 1, before[part])};
    for (const auto& [when, lines] : {std::pair("before", &before), {"now", &now}}) {
      told.push_back(std::string(when) + ":");
      for (size_t i = first; i < std::min(first + 5, lines->size()); i++) told.emplace_back((*lines)[i]);
    }
    return told;
  });
}
