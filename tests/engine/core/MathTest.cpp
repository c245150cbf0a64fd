#include "engine/core/Math.h"

#include <gtest/gtest.h>

TEST(Color, IsOpaqueWhiteByDefault) { EXPECT_EQ(engine::Color{}, (engine::Color{1, 1, 1, 1})); }
