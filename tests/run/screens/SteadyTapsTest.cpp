#include "engine/App.h"
#include "engine/content/Template.h"
#include "engine/core/SceneObject.h"
#include "run/RunGame.h"
#include "run/display/RunPopup.h"
#include "ui/Popups.h"
#include "ui/SteadyTaps.h"

using engine::Vec2;

namespace {

class SteadyTapsTest : public RunGame {
 protected:
  void BeginAndPause() {
    Play();
    StepSeconds(1);
    engine::App::OnFocus().Raise("test", false);  // a call comes in
    engine::App::OnFocus().Raise("test", true);
    StepSeconds(1);
    ASSERT_TRUE(Popups::Opened("popups/pause"));
  }
  // Presses there and lifts so far beside it.
  void Slip(const char* popup, const char* button, float way) {
    const Vec2 place(Popups::Opened(popup)->Object().FindDescendant(button)->Position()), aside = place + Vec2(way, 0);
    Press(place);
    Move(aside);
    Release(aside);
    StepSeconds(1);
  }
};

TEST_F(SteadyTapsTest, AThumbThatSteersOnGivesNothingUp) {
  BeginAndPause();
  Slip("popups/pause", "quit", 60);
  ASSERT_FALSE(Popups::Opened("popups/quit"));
  Slip("popups/pause", "quit", 40);
  ASSERT_TRUE(Popups::Opened("popups/quit")) << "an ordinary tap slips a little";
  Slip("popups/quit", "yes", 60);
  EXPECT_FALSE(state.hasGameOver());
  Slip("popups/quit", "yes", 40);
  EXPECT_TRUE(state.hasGameOver());
}

TEST_F(SteadyTapsTest, EveryPopupOfARunHasThem) {
  for (const std::string& path : engine::Assets::Below("popups")) {
    const engine::SceneObject& popup = engine::Assets::Load<engine::Template>(path)->Prototype();
    if (popup.Get<RunPopup>()) EXPECT_TRUE(popup.Get<SteadyTaps>()) << path;
  }
}

}  // namespace
