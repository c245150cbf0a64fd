#include <gtest/gtest.h>

#include "engine/draw/Sprite.h"

namespace engine {
namespace {

// A button has its thick rim below, a window its arch above: neither may be stretched.
TEST(SpriteTest, EachEdgeKeepsItsOwnWidth) {
  const Sprite &button = *Sprites::Find("ui/button-blue"), &arch = *Sprites::Find("ui/hall-arch");
  EXPECT_GT(button.borderLow.y, button.borderHigh.y + 10);
  EXPECT_EQ(button.borderLow.x, button.borderHigh.x);
  EXPECT_GT(arch.borderHigh.y, 100);
  EXPECT_LT(arch.borderLow.y, 10);
}

}  // namespace
}  // namespace engine
