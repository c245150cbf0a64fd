#include <algorithm>
#include <functional>

#include "Golden.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Rect.h"
#include "engine/world/Pointer.h"
#include "run/RunGame.h"
#include "run/flow/InputController.h"
#include "run/ultimates/UltiTrial.h"

using namespace engine;

namespace {

class InputControllerTest : public RunGame {
 protected:
  static constexpr Vec2 kLeft{300, 500}, kRight{800, 500};

  static Vec2 On(const char* button) {
    const Rect::Corners corners = SceneObject::Find(button)->Need<Rect>()->WorldCorners();
    return Vec2(corners.points[0] + corners.points[2]) * 0.5f;
  }
  static Vec2 OnPauseButton() { return On("pauseButtonGo"); }
  // A capital lets a finger come down, a small letter lifts it: A drags to the right, B up, C is a palm at rest, P
  // rests on the pause button, U on that of the ultimate. T: the first one turns up, D: two palms come
  // down in one moment.
  static void Do(char what) {
    switch (what) {
      case 'A':
        return Press(kLeft, 5), Move(kLeft + Vec2(80, 0), 5);
      case 'B':
        return Press(kRight, 7), Move(kRight + Vec2(0, 80), 7);
      case 'C':
        return Press({600, 200}, 8);
      case 'D':
        for (const int finger : {8, 9}) {
          Pointer::Feed({Pointer::Change::Press, finger, {50.0f * static_cast<float>(finger), 200}});
        }
        return Step();
      case 'T':
        return Move(kLeft + Vec2(0, 80), 5);
      case 'P':
        return Press(OnPauseButton(), 9);
      case 'U':
        return Press(On("ultiButton"), 10);
      case 'a':
        return Release(kLeft, 5);
      case 'b':
        return Release(kRight, 7);
      case 'c':
        return Release({600, 200}, 8);
      case 'd':
        return Release({600, 200}, 9);
      case 'u':
        return Release(On("ultiButton"), 10);
    }
  }
  // Whether a part of the joystick can be seen, and where.
  static std::string Seen(const SceneObject& part) {
    if (!part.IsActive()) return "";
    const Vec2 place = Vec2(part.LocalPosition());
    std::string seen = fmt::format("{} {:.0f} {:.0f}\n", part.Name(), place.x, place.y);
    for (const SceneObject* each : part.Children()) seen += Seen(*each);
    return seen;
  }
  std::string Way() {
    Step(2);
    if (!hero().hasDirection()) return "none";
    return hero().direction().value.x > 0.9f ? "right" : hero().direction().value.y > 0.9f ? "up" : "other";
  }
};

TEST_F(InputControllerTest, TheLastFingerSteersAndTheOneBeforeGoesOn) {
  struct Case {
    const char *fingers, *way;
  };
  for (const Case& each : {Case{"A", "right"},
                           {"AB", "up"},
                           {"ABa", "up"},
                           {"ABb", "right"},
                           {"ABab", "none"},
                           {"ABba", "none"},
                           {"ABaA", "right"},
                           {"ABaAa", "up"},
                           {"ABbB", "up"},
                           {"AP", "right"},
                           {"PA", "right"},
                           {"PABb", "right"},
                           {"PAa", "none"},
                           {"ACT", "up"},
                           {"CAT", "up"},
                           {"ACTc", "up"},
                           {"ACa", "none"}}) {
    Play();
    for (const char* what = each.fingers; *what; what++) Do(*what);
    EXPECT_EQ(Way(), each.way) << each.fingers;
    CloseAndStartAgain();
    Saved<GameStateSaveData>().Abort();
  }
}

// golden/joystick.txt: where its parts stand and point to, and which way he goes, by how far the thumb was drawn.
TEST_F(InputControllerTest, TheJoystickShowsWhereHeGoes) {
  Play();
  Step(2);
  const SceneObject& joystick = (*InputController::instance)->Object();
  std::string told;
  const std::function<void(const SceneObject&)> tell = [&](const SceneObject& part) {
    if (!part.IsActive()) return;
    const Vec2 place = Vec2(part.LocalPosition());
    told += fmt::format("  {} at {:.0f} {:.0f}, turned {:.0f}\n", part.Name(), place.x, place.y, part.Euler().z);
    for (const SceneObject* each : part.Children()) tell(*each);
  };
  Press(kLeft, 5);
  for (const Vec2 drag : {Vec2(0), Vec2(5, 0), Vec2(60, 0), Vec2(0, 60), Vec2(-200, -200), Vec2(30, -400)}) {
    Move(kLeft + drag, 5);
    Step(3);
    told += fmt::format("drawn by {:.0f} {:.0f}\n", drag.x, drag.y);
    if (hero().hasDirection())
      told += fmt::format("  he goes {:.2f} {:.2f}\n", hero().direction().value.x, hero().direction().value.y);
    tell(joystick);
  }
  ExpectGolden("joystick", told, 1);
}

TEST_F(InputControllerTest, TheJoystickRestsAsIfNobodyHadTouchedIt) {
  Play();
  Step(2);
  const SceneObject& joystick = (*InputController::instance)->Object();
  const std::string before = Seen(joystick);
  for (const char* fingers : {"Aa", "ATa", "ABab"}) {
    std::string held;
    for (const char* what = fingers; *what; what++) {
      if (std::islower(*what) && held.empty()) held = Seen(joystick);
      Do(*what);
      Step(2);
    }
    EXPECT_NE(held, before) << fingers;
    EXPECT_EQ(Seen(joystick), before) << fingers;
  }
}

TEST_F(InputControllerTest, TheKnobFollowsTheThumbButStaysInItsRing) {
  Play();
  Step(2);
  const InputController& joystick = **InputController::instance;
  const float ring = joystick.outerCircle->Size().x / 2;
  Press(kLeft, 5);
  for (const float drag : {30.0f, 60.0f, 200.0f, 500.0f}) {
    Move(kLeft + Vec2(0, drag), 5);
    const Vec2 knob = joystick.circle->AnchoredPosition();
    EXPECT_NEAR(knob.x, 0, 0.1f);
    if (drag < ring / 2) EXPECT_NEAR(knob.y, drag, 0.1f);
    EXPECT_TRUE(knob.y > 0 && knob.y < ring) << drag;
  }
}

// One thumb holds the screen while the other chooses a card.
TEST_F(InputControllerTest, AnyFingerLetsTheRunGoOnAndSteersAtOnce) {
  Play();
  Do('A');
  run().Pause();
  run().UnPauseAfterTouch();
  StepSeconds(0.5);
  EXPECT_TRUE(run().GetPaused());
  Do('B');
  EXPECT_FALSE(run().GetPaused());
  EXPECT_EQ(Way(), "up");
}

// Whoever waits for the run with a thumb on the loading screen has it on the joystick when that is gone.
TEST_F(InputControllerTest, AThumbThatWaitedForTheRunSteers) {
  SceneTransitionManager::LoadNewScene(SceneEnum::Game);
  StepSeconds(0.5);
  Press(kLeft, 5);
  EXPECT_TRUE(*SceneTransitionManager::Loading);
  for (int i = 0; i < 600 && *SceneTransitionManager::Loading; i++) Step();
  Do('T');
  EXPECT_EQ(Way(), "up");
}

// Four fingers come, drag and go at random, some on the pause button: the hero goes where one of them drags that came
// down beside it, and stands when none does.
TEST_F(InputControllerTest, HeGoesWhereAFingerDragsWhateverTheOthersDo) {
  struct Finger {
    bool isDown = false, isFree = false;
    Vec2 start, drag{0};
  } fingers[4];
  RandomGenerator random(5);
  Play();
  for (int i = 0; i < 2000; i++) {
    const int id = random.Range(0, 4);
    Finger& finger = fingers[id];
    if (!finger.isDown) {
      const bool isFree = random.Range(0, 8) > 0;
      const Vec2 place = isFree ? Vec2(random.Range(200, 900), random.Range(300, 1500)) : OnPauseButton();
      finger = {true, isFree, place};
      Press(place, id);
    } else if (random.Range(0, 3) > 0) {
      finger.drag = Vec2(RotateAround({60, 0, 0}, Vec3(0), random.Range(0.0f, 360.0f)));
      Move(finger.start + finger.drag, id);
    } else {
      // Far from the pause button, which would stop the run.
      Move(kLeft, id);
      Release(kLeft, id);
      finger.isDown = false;
    }
    Step(2);
    const Vec2 way = hero().hasDirection() ? Vec2(hero().direction().value) : Vec2(0);
    const auto drags = [](const Finger& each) { return each.isDown && each.isFree && each.drag != Vec2(0); };
    const auto leads = [&](const Finger& each) {
      return drags(each) && glm::distance(Normalized(each.drag), way) < 0.01f;
    };
    ASSERT_TRUE(std::ranges::any_of(fingers, drags) ? std::ranges::any_of(fingers, leads) : way == Vec2(0)) << i;
    if (way == Vec2(0)) continue;
    const Vec2 knob = (*InputController::instance)->circle->AnchoredPosition();
    ASSERT_LT(glm::distance(Normalized(knob), way), 0.01f) << i << ": the knob shows another way";
  }
}

TEST_F(InputControllerTest, WhoWalksOnWithAThumbAtRestDoesNotStandStill) {
  Play();
  game.hasArmor3_1(true);
  Do('A');
  Step();
  Move(kLeft, 5);
  StepSeconds(4);
  EXPECT_EQ(Way(), "right");
  EXPECT_FALSE(state.isStationary());
  Do('a');
  StepSeconds(4);
  EXPECT_TRUE(state.isStationary());
  Do('A');
  Step(2);
  Move(kLeft, 5);
  Step(2);
  EXPECT_FALSE(state.isStationary()) << "he walks on";
}

TEST_F(InputControllerTest, AReleasedStickRestsWhileHeRushesOn) {
  Play();
  Do('A');
  Step(2);
  hero().isInfernoRushing(true);
  Do('a');
  EXPECT_EQ(Way(), "right");
  EXPECT_EQ((*InputController::instance)->circle->AnchoredPosition(), Vec2(0));
}

// Also while the other one steers, and he goes on as before. A number waits so many tenths of a second.
TEST_F(InputControllerTest, EitherThumbFiresTheUltimate) {
  struct Case {
    const char* fingers;
    int times;
    const char* way;
  };
  UltiTrial::Choose(UltiType::SonicLance, 1);
  Play();
  for (const Case& each : {Case{"U", 1, "none"},
                           {"AU", 1, "right"},
                           {"CcCc", 1, "none"},
                           {"Cc1Cc", 1, "none"},
                           {"Cc2Cc", 0, "none"},
                           {"Cc", 0, "none"},
                           {"A3CcCc", 1, "right"},
                           {"B3CcCc", 1, "up"},
                           {"CA", 0, "right"},  // both thumbs press in the same moment
                           {"D", 0, "none"},
                           {"AaCc", 0, "none"}}) {  // a drag isn't a double tap
    StepSeconds(0.5);
    game.ultiEntity()->isReady(true);
    hero().ReplaceUltiUseCount(0);
    for (const char* what = each.fingers; *what; what++) {
      if (*what >= '0' && *what <= '9') {
        StepSeconds(0.1 * (*what - '0'));
      } else {
        Do(*what);
      }
    }
    Step();
    EXPECT_EQ(hero().ultiUseCount().value, each.times) << each.fingers;
    EXPECT_EQ(Way(), each.way) << each.fingers;
    for (const char finger : {'a', 'b', 'c', 'd', 'u'}) Do(finger);
  }
}

}  // namespace
