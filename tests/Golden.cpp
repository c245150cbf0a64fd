#include "Golden.h"

#include <gtest/gtest.h>

#include <climits>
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

bool ExpectGolden(const std::string& name, const std::string& text, const DifferencesFrom& differences) {
  const std::optional<std::string> before = Files::Read(FileOf(name));
  const std::vector<Difference> all = before ? differences(*before) : std::vector<Difference>{{"new, see " + name}};
  if (all.empty()) return true;
  Differences::Note(name, all);
  if (std::getenv("GOLDEN")) {
    Files::Write(FileOf(name), text);
  } else {
    ADD_FAILURE() << FileOf(name) << " has changed: what all of them differ in is told at the end, and accepted with\n"
                  << "tools/accept " << testing::UnitTest::GetInstance()->current_test_info()->test_suite_name()
                  << ".*";
  }
  return false;
}

void Golden::Expect(const std::string& name) const {
  const std::string found = Summary(cell);
  const bool isSame = ExpectGolden(name, found, [&](const std::string& good) -> std::vector<Difference> {
    std::istringstream now(found), before(good);
    const int inARow = static_cast<int>(found.find('\n') + 1) / 7;
    int count = 0, left = INT_MAX, top = INT_MAX, right = 0, bottom = 0;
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
      const int x = i % inARow * cell, y = i / inARow * cell;
      count++;
      left = std::min(left, x), top = std::min(top, y), right = std::max(right, x + cell),
      bottom = std::max(bottom, y + cell);
    }
    if (count <= different) return {};
    return {{fmt::format("{} cells of its picture, from {},{} to {},{}", count, left, top, right, bottom)}};
  });
  if (isSame) return;
  const std::string picture = (std::filesystem::temp_directory_path() / (name + ".png")).string();
  Batch::SavePicture(picture);
  std::printf("look at %s\n", picture.c_str());
}

void ExpectGolden(const std::string& name, const std::string& text, double allowed) {
  ExpectGolden(name, text, [&](const std::string& before) { return Differences::OfLines(before, text, allowed); });
}
