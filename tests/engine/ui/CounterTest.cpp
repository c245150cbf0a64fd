#include <gtest/gtest.h>

#include "CanvasGame.h"
#include "engine/ui/Counter.h"
#include "engine/ui/Text.h"

namespace engine {
namespace {

class CounterTest : public CanvasGame {};

TEST_F(CounterTest, CountsOnFromWhatIsSeen) {
  SceneObject& object = Box(canvas, {0, 0}, {300, 50})->Object();
  const Text* text = object.Add<Text>();
  object.SetActive(false);
  auto* counter = object.Add<Counter>();
  counter->value = 1250;
  counter->from = 0;
  counter->format = "x{0}";
  for (int i = 0; i < 2; i++) {  // the counter works each time that it is shown
    object.SetActive(true);
    EXPECT_EQ(text->Shown(), "x0");
    StepSeconds(0.3);
    EXPECT_NE(text->Shown(), "x0");
    EXPECT_NE(text->Shown(), "x1,250");
    StepSeconds(0.5);
    EXPECT_EQ(text->Shown(), "x1,250");
    object.SetActive(false);
  }
  object.SetActive(true);
  counter->CountTo(2000);
  StepSeconds(0.2);
  counter->CountTo(10);  // a new goal while it still counts
  StepSeconds(1);
  EXPECT_EQ(text->Shown(), "x10");
  counter->value = 77;  // a timeline may write this value
  Step();
  EXPECT_EQ(text->Shown(), "x77");
}

TEST_F(CounterTest, KeepsTheSizeThatItsEndNeeds) {
  SceneObject& object = Box(canvas, {0, 0}, {100, 50})->Object();
  auto* text = object.Add<Text>();
  text->smallest = 10;
  auto* counter = object.Add<Counter>();
  counter->CountTo(1234567);
  Step();
  const float size = text->FontSize();
  EXPECT_LT(size, 40);
  EXPECT_NE(text->Shown(), "1,234,567");
  StepSeconds(1);
  EXPECT_EQ(text->Shown(), "1,234,567");
  EXPECT_EQ(text->FontSize(), size);
  counter->CountTo(7);
  StepSeconds(1);
  EXPECT_EQ(text->FontSize(), 40);
  counter->CountTo(1234567);
  StepSeconds(1);
  counter->Show(7);
  Step();
  EXPECT_EQ(text->FontSize(), 40) << "also when it is there at once";
}

TEST_F(CounterTest, BeginsWhenItsRowIsThere) {
  SceneObject& object = Box(canvas, {0, 0}, {300, 50})->Object();
  auto* text = object.Add<Text>();
  object.SetActive(false);
  auto* counter = object.Add<Counter>();
  counter->value = 1000;
  counter->from = 10;
  counter->after = 0.5f;
  object.SetActive(true);
  StepSeconds(0.4);
  EXPECT_EQ(text->Shown(), "10");
  StepSeconds(0.3);
  EXPECT_NE(text->Shown(), "10");
  text->size = 77;  // the screen changes it meanwhile
  counter->Show(5);
  EXPECT_EQ(text->size, 77);
}

TEST_F(CounterTest, NeverJumpsBackWhenShownWhileItCounts) {
  SceneObject& object = Box(canvas, {0, 0}, {300, 50})->Object();
  const Text* text = object.Add<Text>();
  auto* counter = object.Add<Counter>();
  counter->write = [](double number) { return std::to_string(std::lround(number)); };
  object.SetActive(false);
  counter->CountTo(1000);
  StepSeconds(0.1);
  object.SetActive(true);
  const int shown = std::stoi(text->Shown());
  Step(2);
  EXPECT_GE(std::stoi(text->Shown()), shown);
  StepSeconds(1);
  EXPECT_EQ(text->Shown(), "1000");  // in the game's way to write numbers
}

}  // namespace
}  // namespace engine
