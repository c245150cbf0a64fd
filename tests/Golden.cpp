#include "Golden.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <sstream>

#include "engine/data/Files.h"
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

void Golden::Expect(const std::string& name) const {
  const std::string found = Summary(cell), file = FileOf(name);
  const std::string picture = (std::filesystem::temp_directory_path() / (name + ".png")).string();
  if (std::getenv("GOLDEN")) {
    Files::Write(file, found);
    Batch::SavePicture(picture);
    std::printf("look at %s\n", picture.c_str());
    return;
  }

  std::istringstream now(found), before(Files::Read(file).value_or(""));
  const int inARow = static_cast<int>(found.find('\n') + 1) / 7;
  int count = 0;
  std::string a, b, places;
  for (int i = 0; now >> a; i++) {
    const bool isKnown = static_cast<bool>(before >> b);
    const auto differs = [&](size_t part) {
      const auto value = [part](const std::string& color) { return std::stoi(color.substr(part * 2, 2), nullptr, 16); };
      return std::abs(value(a) - value(b)) > allowed;
    };
    if (isKnown && !differs(0) && !differs(1) && !differs(2)) continue;
    if (count++ < 10) places += fmt::format(" {},{}", i % inARow * cell, i / inARow * cell);
  }
  if (count <= different) return;
  Batch::SavePicture(picture);
  ADD_FAILURE() << name << " looks different in " << count << " cells, at" << places << ": look at " << picture
                << " and accept it with GOLDEN=write";
}

void ExpectGolden(const std::string& name, const std::string& text, double allowed) {
  if (std::getenv("GOLDEN")) return Files::Write(FileOf(name), text);
  std::istringstream now(text), before(Files::Read(FileOf(name)).value_or(""));
  const auto isAlike = [allowed](const std::string& a, const std::string& b) {
    char *endA, *endB;
    const double x = std::strtod(a.c_str(), &endA), y = std::strtod(b.c_str(), &endB);
    return a == b || (!a.empty() && !b.empty() && *endA == 0 && *endB == 0 && std::abs(x - y) <= allowed);
  };
  for (std::string a, b; std::getline(now, a);) {
    std::getline(before, b);
    std::istringstream words(a), others(b);
    for (std::string one, other; words >> one;) {
      other.clear();
      others >> other;
      if (isAlike(one, other)) continue;
      ADD_FAILURE() << name << " has changed; accept it with GOLDEN=write\n  now: " << a << "\n  before: " << b;
      break;
    }
  }
}
