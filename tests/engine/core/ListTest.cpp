#include <gtest/gtest.h>

#include "engine/core/List.h"
#include "engine/core/Map.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"

namespace engine {
namespace {

TEST(List, MayChangeWhileItIsWalked) {
  List<std::string> list = {"x", "a", "x"};
  int visited = 0;
  for (const std::string& each : list) {
    visited++;
    if (each == "x") {
      for (int i = 0; i < 100; i++) list.Add("y");
    }
  }
  EXPECT_EQ(visited, 203);
  visited = 0;
  for (const std::string& each : list) {
    visited++;
    list.Remove(each);
  }
  EXPECT_EQ(visited, 102);  // removing an item hides the one behind it
  for ([[maybe_unused]] const std::string& each : list) list.Clear();
  EXPECT_TRUE(list.IsEmpty());
  List<int> numbers = {3, 1, 2};
  std::sort(numbers.begin(), numbers.end());
  EXPECT_EQ(numbers.IndexOf(3), 2);
  EXPECT_EQ(*(numbers.end() - 1), 3);
}

TEST(List, TakesAnItemAtAnyPlace) {
  List<int> list = {2};
  for (const auto& [place, value] : {std::pair(0, 1), {2, 4}, {2, 3}}) list.Insert(place, value);
  for (int i = 0; i < 4; i++) EXPECT_EQ(list[i], i + 1);
  EXPECT_THROW(list.Insert(5, 0), Error);
}

// As when a callback has the record read anew. With the sanitizers this is a hard test.
TEST(List, AWalkStaysInWhatItBeganIn) {
  List<int> list = {1, 2, 3};
  Map<int, int> map = {{1, 0}, {2, 0}, {3, 0}};
  int sum = 0;
  for (const int each : list) {
    list = {10};
    sum += each;
  }
  for (const auto& [key, value] : map) {
    map = nullptr;
    sum += key;
  }
  EXPECT_EQ(sum, 12);
}

TEST(Map, KeepsTheOrderOfItsKeys) {
  Map<std::string, int> map;
  EXPECT_THROW(map["a"], Error);
  map = Map<std::string, int>::New();
  for (int i = 0; i < 20; i++) map[std::to_string(i * 7 % 20)] = i;
  map["7"] = 100;
  map.Remove("0");
  std::string order;
  for (const auto& [key, value] : map) order += key + " ";
  EXPECT_EQ(order, "7 14 1 8 15 2 9 16 3 10 17 4 11 18 5 12 19 6 13 ");
  EXPECT_EQ(map.Get("7"), 100);
  EXPECT_EQ(map.Get("0", -1), -1);
}

TEST(Map, EntriesStayWhereTheyAre) {
  Map<std::string, int> map = {{"a", 5}};
  int& a = map["a"];
  for (int i = 0; i < 100; i++) map[std::to_string(i)] = i;
  for (int i = 0; i < 100; i += 2) map.Remove(std::to_string(i));
  EXPECT_EQ(&a, &map["a"]);
  map["b"] = map["a"];
  EXPECT_EQ(map["b"], 5);
}

TEST(Map, ForgetsKeysWhoseTargetIsGone) {
  auto hits = Map<Ref<SceneObject>, int>::New();
  for (int i = 0; i < 100; i++) hits[SceneObject::Make("foe")] = i;
  Scene::UnloadAll();
  for (int i = 0; i < 200; i++) hits[SceneObject::Make("next")] = i;  // some get the memory of the old ones
  EXPECT_EQ(hits.Count(), 300);
  for (const auto& [foe, count] : hits) {
    if (!foe) hits.Remove(foe);
  }
  EXPECT_EQ(hits.Count(), 200);
  Scene::UnloadAll();
}

TEST(Map, MayChangeWhileItIsWalked) {
  Map<int, int> map;
  map = Map<int, int>::New();
  for (int i = 0; i < 50; i++) map[i] = i;
  std::string order;
  for (const auto& [key, value] : map) {
    order += std::to_string(key) + " ";
    if (key % 10 == 0 && key < 100) map[key + 100] = 0;
    if (key % 10 == 5) map.Remove(key - 1);
    if (key != 49) map.Remove(key);
  }
  std::string expected;
  for (int i = 0; i < 50; i++) expected += std::to_string(i) + " ";
  EXPECT_EQ(order, expected + "100 110 120 130 140 ");
  EXPECT_EQ(map.Count(), 1);
  for ([[maybe_unused]] const auto& each : map) map.Clear();
  EXPECT_FALSE(map.Has(49));
  map[1] = 2;
  EXPECT_EQ(map.begin()->second, 2);
}

}  // namespace
}  // namespace engine
