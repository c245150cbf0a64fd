/*
 * Checks that pointer input is handed out frame by frame without losing a press or a lift, and
 * that any window holds a portrait area. The tests queue changes with Feed, call BeginFrame to
 * take what fits into one frame, and then read the state. Pointer and Screen keep static state, so
 * each test ends with ResetAll to leave nothing for the next one.
 */
#include <gtest/gtest.h>

#include "engine/core/Static.h"
#include "engine/world/Pointer.h"
#include "engine/world/Screen.h"

namespace engine {
namespace {

using Change = Pointer::Change;

// Puts the flags and the number of touches into one string, such as "pressed held 1". A touch
// still counts in the frame in which it is lifted.
std::string State() {
  std::string state;
  if (Pointer::IsPressed()) state += "pressed ";
  if (Pointer::IsHeld()) state += "held ";
  if (Pointer::IsReleased()) state += "released ";
  return state + std::to_string(Pointer::Touches().size());
}

TEST(Pointer, NeverLosesATap) {
  Pointer::Feed({Change::Press, 0, {10, 20}});
  Pointer::Feed({Change::Release, 0, {12, 20}});
  Pointer::Feed({Change::Press, 0, {30, 20}});
  // All three changes arrive before the first frame. Taken together, the tap would be over before
  // anyone saw it, so the lift waits for the second frame and the new press for the third.
  const char* const expected[] = {"pressed held 1", "released 1", "pressed held 1", "held 1", "held 1"};
  for (const char* state : expected) {
    Pointer::BeginFrame();
    EXPECT_EQ(State(), state);
  }
  Pointer::Feed({Change::Press, 7, {0, 0}});  // a second finger is not the pointer
  Pointer::Feed({Change::Move, 0, {31, 20}});
  Pointer::BeginFrame();
  EXPECT_EQ(State(), "held 2");
  EXPECT_EQ(Pointer::Position(), Vec2(31, 20));
  // Both fingers are lifted, hence "released 2" below. The move that follows belongs to no touch
  // any more and must not shift the position.
  Pointer::ReleaseAll();
  Pointer::Feed({Change::Move, 0, {90, 20}});
  Pointer::BeginFrame();
  EXPECT_EQ(State(), "released 2");
  EXPECT_EQ(Pointer::Position(), Vec2(31, 20)) << "where it was lifted";
  Pointer::BeginFrame();
  EXPECT_EQ(State(), "0");
  StaticBase::ResetAll();
}

TEST(Pointer, TellsOnceWhatItTook) {
  for (const Change change : {Change::Press, Change::Move, Change::Release}) Pointer::Feed({change, 3, {10, 20}});
  std::string told;
  for (int frame = 0; frame < 4; frame++) {
    Pointer::BeginFrame();
    // The change is used as an index into "PMR", so the enum has to run Press, Move, Release from
    // 0. Press and move share a frame, the release comes in the next, and the last two frames add
    // only their spaces.
    for (const Pointer::Input& input : Pointer::TakenThisFrame()) told += "PMR"[static_cast<int>(input.change)];
    told += ' ';
  }
  EXPECT_EQ(told, "PM R   ");
  StaticBase::ResetAll();
}

// The window will never tell that this finger was lifted.
TEST(Pointer, WhoComesAsTheWindowLosesTheFocusLeavesAgain) {
  Pointer::Feed({Change::Press, 0, {10, 20}});
  Pointer::ReleaseAll();
  for (const char* state : {"pressed held 1", "released 1", "0"}) {
    Pointer::BeginFrame();
    EXPECT_EQ(State(), state);
  }
  StaticBase::ResetAll();
}

TEST(Screen, IsAPortraitAreaInAnyWindow) {
  struct Case {
    int width, height;
    Vec2 size;
    int x;
  };
  // The width is 1080 units in each case. In a window of 1920 x 1080 the area is 1080 x 1440
  // units, which is 810 pixels wide and leaves (1920 - 810) / 2 = 555 at the left. The tall window
  // reaches the limit of 2400.
  for (const Case& each :
       {Case{540, 960, {1080, 1920}, 0}, {1920, 1080, {1080, 1440}, 555}, {900, 3000, {1080, 2400}, 0}}) {
    Screen::SetWindowSize(each.width, each.height);
    EXPECT_EQ(Screen::Size(), each.size);
    EXPECT_EQ(Screen::SafeArea(), (Screen::Part{Vec2(0), each.size})) << "no device says otherwise";
    EXPECT_EQ(Screen::InWindow().x, each.x);
    const Vec2 middle = Screen::FromWindow(static_cast<float>(each.width) / 2, static_cast<float>(each.height) / 2);
    EXPECT_NEAR(middle.x, 540, 1);
    EXPECT_NEAR(middle.y, each.size.y / 2, 1);
  }
  // A side of zero has no usable ratio, so the size falls back to the tallest area.
  for (const auto& [width, height] : {std::pair(0, 0), {0, 960}, {540, 0}}) {
    Screen::SetWindowSize(width, height);
    EXPECT_EQ(Screen::Size(), Vec2(1080, 2400)) << "minimised to " << width << " x " << height;
  }
  StaticBase::ResetAll();
}

}  // namespace
}  // namespace engine
