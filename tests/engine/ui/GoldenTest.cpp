#include <gtest/gtest.h>

#include <cstdlib>
#include <sstream>

#include "DrawnGame.h"
#include "engine/content/Template.h"
#include "engine/data/Files.h"
#include "engine/draw/Batch.h"
#include "engine/ui/Canvas.h"

namespace engine {
namespace {

constexpr int kCell = 10;
constexpr int kAllowed = 14;  // of 255, in the mean color of a cell

// The mean colors of a picture's cells, a row a line.
std::string Summary(const std::vector<uint32_t>& pixels, int width, int height) {
  std::string text;
  for (int y = 0; y < height; y += kCell) {
    for (int x = 0; x < width; x += kCell) {
      int sums[3]{};
      for (int i = 0; i < kCell * kCell; i++) {
        const uint32_t pixel = pixels[static_cast<size_t>((y + i / kCell) * width + x + i % kCell)];
        for (int part = 0; part < 3; part++) sums[part] += pixel >> (part * 8) & 0xFF;
      }
      char cell[8];
      std::snprintf(cell, sizeof(cell), "%02x%02x%02x ", sums[0] / 100, sums[1] / 100, sums[2] / 100);
      text += cell;
    }
    text.back() = '\n';
  }
  return text;
}

// Draws templates off screen and compares them with what was found good before. GOLDEN=write accepts the present look.
class GoldenTest : public DrawnGame, public testing::WithParamInterface<const char*> {};

TEST_P(GoldenTest, LooksAsBefore) {
  const std::string name = GetParam();
  SceneObject* canvas = SceneObject::Make("canvas");
  canvas->Add<Rect>();
  canvas->Add<Canvas>();
  Assets::Load<Template>("screens/" + name)->Copy(canvas);
  if (SceneObject* hidden = canvas->FindDescendant("holder"))
    hidden->SetActive(true);  // until there is something to tell
  StepSeconds(1);             // as --draw does
  int width, height;
  const std::vector<uint32_t> pixels = Batch::ReadPixels(width, height);
  ASSERT_EQ(width, kWidth);
  const std::string found = Summary(pixels, width, height);
  const std::string file = std::string(GAME_FOLDER) + "/tests/golden/" + name + ".txt";
  if (std::getenv("GOLDEN")) return Files::Write(file, found);

  std::istringstream now(found), before(Files::Read(file).value_or(""));
  int cells = 0, different = 0;
  for (std::string a, b; now >> a && before >> b; cells++) {
    const auto part = [](const std::string& cell, size_t i) { return std::stoi(cell.substr(i * 2, 2), nullptr, 16); };
    for (size_t i = 0; i < 3; i++) {
      if (std::abs(part(a, i) - part(b, i)) <= kAllowed) continue;
      different++;
      break;
    }
  }
  EXPECT_EQ(cells, kWidth / kCell * kHeight / kCell);
  EXPECT_LE(different, 6) << "draw screens/" << name << " with --draw and look; accept it with GOLDEN=write";
}

INSTANTIATE_TEST_SUITE_P(Screens, GoldenTest, testing::Values("home", "level-up", "kit"));

}  // namespace
}  // namespace engine
