#include <gtest/gtest.h>

#include "engine/core/List.h"
#include "engine/core/Static.h"

namespace engine {
namespace {

Static<int> count{3};
Static<List<int>> found{[] { return List<int>{1}; }};

TEST(StaticTest, HasItsFirstValueAgain) {
  for (int i = 0; i < 2; i++) {
    EXPECT_EQ(*count, 3);
    ASSERT_EQ(found->Count(), 1);
    count = 5;
    found->Add(2);
    StaticBase::ResetAll();
  }
}

}  // namespace
}  // namespace engine
