#include <gtest/gtest.h>

#include "base/content/StringUtils.h"
#include "base/content/WWWUtils.h"

namespace {

struct Answer {
  int gold = 0;
  RECORD(Answer, gold)
};

TEST(UtilitiesTest, NamesInSnakeCase) {
  EXPECT_EQ(StringUtils::PascalCaseToSnakeCase("PlayerLevelUp"), "player_level_up");
  EXPECT_EQ(StringUtils::PascalCaseToSnakeCase("ABTest"), "a_b_test");
  EXPECT_EQ(StringUtils::PascalCaseToSnakeCase("plain"), "plain");
}

TEST(UtilitiesTest, FindsTheFirst) {
  const std::vector<int> numbers{1, 4, 6};
  EXPECT_EQ(Extensions::FindIndex(numbers, [](int n) { return n % 2 == 0; }), 1);
  EXPECT_EQ(Extensions::FindIndex(std::vector<int>(), [](int) { return true; }), -1);
}

TEST(UtilitiesTest, SendsAndReadsJson) {
  const engine::WebRequest request = WWWUtils::PostJson("http://x", Answer{3});
  EXPECT_EQ(request.method, "POST");
  EXPECT_EQ(request.body, R"({"gold":3})");
  EXPECT_EQ(request.contentType, "application/json");
  EXPECT_EQ(WWWUtils::DeserializeJsonResponse<Answer>({.body = R"({ "gold": 5 })"})->gold, 5);
  EXPECT_FALSE(WWWUtils::DeserializeJsonResponse<Answer>({.body = R"({ "gold": "much" })"}));
  EXPECT_THROW(WWWUtils::DeserializeJsonResponse<Answer>({.body = "{"}), engine::JsonError);
}

}  // namespace
