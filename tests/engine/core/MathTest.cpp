#include <fmt/format.h>

#include "Golden.h"
#include "engine/core/Math.h"
#include "engine/data/Numbers.h"

namespace engine {
namespace {

std::string Told(Vec3 v) {
  v = glm::round(v * 1000.0f) / 1000.0f + 0.0f;  // no "-0"
  return fmt::format("{:.3f} {:.3f} {:.3f}", v.x, v.y, v.z);
}

// Ways beside, behind and above each other: how one turns into the next, where each looks, and its angles.
TEST(MathTest, EachWayTurnsAsBefore) {
  const Vec3 ways[] = {{1, 0, 0}, {2, 2, 0}, {-3, 0, 0}, {0, -0.5f, 0}, {0, 1, -1}, {0, 0, 4}, {0, 0, 0}};
  std::string text;
  for (const Vec3 from : ways) {
    text += "from " + Told(from) + "\n";
    for (const Vec3 to : ways) {
      text += "  to " + Told(to) + ":";
      for (const auto& [turn, length] :
           {std::pair(0.3f, 0.0f), {0.3f, 0.5f}, {9.0f, 9.0f}, {-0.3f, -0.2f}, {-9.0f, 0.0f}})
        text += " | " + Told(TurnToward(from, to, turn, length));
      for (const float step : {0.4f, 5.0f, -0.4f}) text += " , " + Told(MoveToward(from, to, step));
      text += AreEqual(from, to) ? " equal\n" : "\n";
    }
    for (const Vec3 up : {kUp, Vec3(0, 1, 0), from}) {
      const Quat look = LookRotation(from, up);
      text += "  looks to " + Told(look * Vec3(0, 0, 1)) + ", right " + Told(look * Vec3(1, 0, 0)) + ", at " +
              Told(EulerOf(look)) + "\n";
    }
    text += "  around a corner: " + Told(RotateAround(from, {1, 2, 3}, 30)) + "\n";
  }
  text += "to 10 within half a second, fast, slow and from behind:";
  for (const float first : {0.0f, 80.0f, -30.0f}) {
    float place = 0, speed = first;
    for (int i = 0; i < 12; i++) {
      place = SmoothDamp(place, 10, speed, 0.5f, 0.06f, 25);
      text += fmt::format(" {:.2f}", place);
    }
    text += " |";
  }
  ExpectGolden("ways-turned", text + "\n", 0.002);
}

// Rounding makes some of these directions longer than 1.
TEST(MathTest, WhoLooksThereAlreadyStaysThere) {
  for (int i = 1; i < 200; i++) {
    const Vec3 way(i, 7, 0);
    EXPECT_LT(glm::distance(TurnToward(way, way * 2.0f, 1, 0), way), 0.001f * glm::length(way)) << i;
    EXPECT_LT(glm::distance(TurnToward(way, -way, 9, 0), -way), 0.001f * glm::length(way)) << i;
  }
}

}  // namespace
}  // namespace engine
