/*
 * Works the debug panel from outside, with taps and typed keys, and judges it by its effects:
 * callbacks that ran, variables that changed, text ImGui copied, and whether a point of the screen
 * is taken. A panel test adds its DebugOptions, allows the panel and then taps along a column
 * until something happens, so it needs no exact positions. Taps and Canvas count y from the
 * bottom, ImGui counts it from the top, so heights are converted between them. The tests on
 * DrawnGame check through Golden().Expect as well.
 */
#include <imgui.h>
#include <imgui_internal.h>

#include "DrawnGame.h"
#include "Golden.h"
#include "engine/core/Ref.h"
#include "engine/core/SceneObject.h"
#include "engine/debug/DebugPanel.h"
#include "engine/debug/Overlay.h"
#include "engine/ui/Canvas.h"
#include "engine/world/Screen.h"

using namespace engine;

ENUM(Mood, Calm, Wild);

class DebugPanelTest : public TestGame {
 protected:
  // Taps down the left side until `happened` is true.
  static bool TapUntil(const std::function<bool()>& happened) {
    // The condition is asked before each tap and once more at the end, so it must bear being asked
    // often. If it holds at the start, nothing is tapped. A row lower than the step of 16 could be
    // missed.
    for (float y = Screen::Size().y; y > 0 && !happened(); y -= 16) Tap({60, y});
    return happened();
  }
  static bool IsTaken(Vec2 part) {
    // Steps first, so that the answer includes the effect of the last tap. The part is a fraction
    // of the screen: {0.5, 0.6} on 1000 x 2000 is the point (500, 1200).
    Step();
    return Canvas::GraphicAt(Screen::Size() * part);
  }
};

TEST_F(DebugPanelTest, ATapOnAnOptionRunsItAndReachesNothingBelow) {
  int runs = 0;
  auto options = std::make_shared<DebugOptions>();
  // Refers to no object, so the getter of Level has nothing to ask. Heal must still run beside
  // such an option.
  const Ref<SceneObject> gone;
  options->Category("Hero");
  options->Value<int>("Level", [&gone] { return gone->ChildCount(); }, [](int) {});
  options->Action("Heal", [&runs] { runs++; });
  DebugPanel::Add(options);
  EXPECT_FALSE(TapUntil([&runs] { return runs > 0; })) << "nobody has allowed it";

  DebugPanel::Allow();
  // This point is free while the panel is closed and taken once it is open, so it serves as the
  // sign for both from here on.
  EXPECT_FALSE(IsTaken({0.5f, 0.6f}));
  EXPECT_TRUE(TapUntil([] { return IsTaken({0.5f, 0.6f}); })) << "it doesn't open";
  EXPECT_TRUE(TapUntil([&runs] { return runs > 0; }));
  EXPECT_FALSE(IsTaken({0.95f, 0.05f}));
  const Vec2 size = Screen::Size();
  // Taps down a column near three quarters of the width until the middle of the screen is free
  // again.
  for (float y = size.y; y > 0 && IsTaken({0.5f, 0.6f}); y -= 16) Tap({0.75f * size.x - 20, y});
  EXPECT_FALSE(IsTaken({0.5f, 0.6f})) << "it doesn't close";
}

TEST_F(DebugPanelTest, ShowsEachOptionWithItsValue) {
  int level = 12;
  float speed = 0.5f;
  bool isFast = true;
  std::string name = "Ada";
  Mood mood = Mood::Wild;
  auto options = std::make_shared<DebugOptions>();
  options->Category("Hero");
  // The option works on the variable itself, not on a copy: the tap on Fast at the end changes
  // isFast.
  options->Value("Level", level);
  options->Value("Speed", speed);
  options->Value("Fast", isFast);
  options->Category("Others");
  options->Value("Name", name);
  options->Value("Mood", mood);
  // A getter that throws must not spoil the rest: the expected text below has the bare name
  // Nobody, without a value, and Heal after it.
  options->Value<int>("Nobody", []() -> int { throw Error("there is none"); }, [](int) {});
  options->Action("Heal", [] {});
  DebugPanel::Add(options);
  Overlay::OnDraw().Add({}, [] { ImGui::LogToClipboard(9); });  // copies the text of the next window
  DebugPanel::Allow();
  EXPECT_TRUE(TapUntil([] { return IsTaken({0.5f, 0.6f}); }));
  const auto isThere = [](const char* line) {
    return std::string_view(ImGui::GetClipboardText()).find(line) != std::string::npos;
  };
  // The panel is open by now, so these taps unfold Hero, the upper category.
  TapUntil([&] { return isThere("Level"); });
  EXPECT_FALSE(isThere("Heal")) << "each category opens by itself";
  // Goes up from the bottom: Others stands below Hero and is reached first, before a tap could
  // fold Hero or change one of its values.
  const auto tapUpUntil = [](const std::function<bool()>& happened) {
    for (float y = 0; y < Screen::Size().y && !happened(); y += 16) Tap({60, y});
  };
  tapUpUntil([&] { return isThere("Heal"); });
  EXPECT_STREQ(ImGui::GetClipboardText(),
               "Debug\n### Hero ###\n{ 12 } [ - ] [ + ] Level\n{ 0.500 } [ - ] [ + ] Speed\n[x] Fast\n### Others ###\n"
               "{ Ada } Name\n{ Wild } Mood\nNobody\n[ Heal ]\n");
  tapUpUntil([&isFast] { return !isFast; });
  EXPECT_FALSE(isFast);
}

TEST_F(DebugPanelTest, TouchesBesideItsWindowsReachTheGame) {
  bool isShown = true;
  Overlay::OnDraw().Add({}, [&isShown] {
    if (!isShown) return;
    // The windows cover x from 200 to 400 and from 500 to 700, and 300 to 700 from the top. The
    // points below lie at least 5 inside these edges or 10 outside them.
    for (const float x : {200.0f, 500.0f}) {
      ImGui::SetNextWindowPos({x, 300});
      ImGui::SetNextWindowSize({200, 400});
      ImGui::Begin(x < 300 ? "one" : "other");
      // ImGui wants an End for each Begin, whatever Begin returned.
      ImGui::End();
    }
  });
  Step(3);
  const auto isTaken = [](float x, float fromTop) { return Canvas::GraphicAt({x, Screen::Size().y - fromTop}); };
  for (const Vec2 inside : {Vec2(205, 305), Vec2(695, 695), Vec2(300, 500)}) EXPECT_TRUE(isTaken(inside.x, inside.y));
  for (const Vec2 beside : {Vec2(190, 500), Vec2(710, 500), Vec2(450, 290), Vec2(450, 710)})
    EXPECT_FALSE(isTaken(beside.x, beside.y)) << beside.x << ", " << beside.y;
  // The callback stays registered, so the flag is what makes the windows go; their place must then
  // be free again.
  isShown = false;
  Step(3);
  EXPECT_FALSE(isTaken(300, 500));
}

TEST_F(DebugPanelTest, AChoiceIsMadeFromItsList) {
  Mood mood = Mood::Wild;
  auto options = std::make_shared<DebugOptions>();
  options->Category("Hero");
  options->Value("Mood", mood);
  DebugPanel::Add(options);
  DebugPanel::Allow();
  EXPECT_TRUE(TapUntil([] { return IsTaken({0.5f, 0.6f}); }));
  // A reference to ImGui's own stack of open popups, so each look at it sees the effect of the
  // last tap.
  const auto& lists = ImGui::GetCurrentContext()->OpenPopupStack;
  for (int i = 0; i < 3 && lists.empty(); i++) {  // the first round unfolds the category
    for (float y = 0; y < Screen::Size().y && lists.empty(); y += 16) Tap({60, y});
  }
  ASSERT_FALSE(lists.empty());
  Step(3);  // the list finds its place
  const ImVec2 corner = lists[0].Window->Pos;
  // The window's corner is measured from the top, the tap from the bottom. Calm comes first in the
  // enum, so the choice changes Wild to Calm.
  Tap({corner.x + 40, Screen::Size().y - corner.y - 30});  // the first entry of the list
  EXPECT_EQ(mood, Mood::Calm);
}

TEST_F(DebugPanelTest, TextsAreTyped) {
  std::string name = "Ada";
  auto options = std::make_shared<DebugOptions>();
  options->Category("Hero");
  options->Value("Name", name);
  DebugPanel::Add(options);
  DebugPanel::Allow();
  EXPECT_TRUE(TapUntil([] { return IsTaken({0.5f, 0.6f}); }));
  // Types after every tap, because only a tap that hits the field gives the keys a target. End
  // puts the cursor behind Ada, "my" makes it Adamy, Backspace takes the y, and Enter finishes
  // with Adam.
  EXPECT_TRUE(TapUntil([&name] {
    Overlay::Press(InputField::Key::End);
    Step();
    Overlay::Type("my");
    Step();
    Overlay::Press(InputField::Key::Backspace);
    StepSeconds(0.6);  // a short press, not a long one
    Overlay::Press(InputField::Key::Enter);
    Step();
    return name != "Ada";
  }));
  EXPECT_EQ(name, "Adam");
}

TEST_F(DebugPanelTest, ValuesKeepTheirTypes) {
  float speed = 0.5f;
  Mood mood = Mood::Calm;
  DebugOptions options;
  options.Value("Speed", speed);
  options.Value("Mood", mood);
  // Options are numbered in the order they were added. Values pass as Json: a float takes a
  // number, an enum the name of its entry. 0.5 and 0.25 are exact in binary, so they can be
  // compared directly.
  EXPECT_EQ(options.All()[0].get(), Json(0.5f));
  options.All()[0].set(Json(0.25));
  options.All()[1].set(Json("Wild"));
  EXPECT_EQ(speed, 0.25f);
  EXPECT_EQ(mood, Mood::Wild);
}

class DrawnDebugTest : public DrawnGame {};

TEST_F(DrawnDebugTest, ThePanelStandsWhereItDid) {
  int runs = 0, asked = 0, written = 0;
  auto options = std::make_shared<DebugOptions>();
  options->Category("Hero");
  // Counts how often the panel asks for the value, which isUnfolded takes as the sign that the
  // category is open.
  options->Value<int>("Level", [&] { return asked++, 12; }, [&written](int) { written++; });
  options->Action("Heal", [&runs] { runs++; });
  DebugPanel::Add(options);
  DebugPanel::Allow();
  Step(3);
  Golden().Expect("debug-closed");
  const auto isUnfolded = [&asked] {
    // Starts from zero each time, so only questions from the next three steps count.
    asked = 0;
    Step(3);
    return asked > 0;
  };
  for (int i = 0; i < 2; i++) {  // the first time opens the panel
    for (float y = 1700; y > 1400 && !isUnfolded(); y -= 20) Tap({60, y});
  }
  Tap({900, 100});  // closes the list: a tap beside it
  Step(3);
  Golden().Expect("debug-open");
  EXPECT_EQ(runs + written, 0) << "nobody has pressed or changed anything";
}

TEST_F(DrawnDebugTest, LooksAsBefore) {
  Overlay::OnDraw().Add({}, [] {
    ImGui::SetNextWindowPos({100, 200});
    ImGui::SetNextWindowSize({700, 900});
    ImGui::Begin("Debug");
    ImGui::Button("Heal");
    ImGui::BeginChild("cut", {300, 200}, true);
    // ImGui clips what is drawn to the child window, so a label reaching beyond its 300 units is
    // cut off at the edge.
    ImGui::Button("Longer than there is room for");
    ImGui::EndChild();
    ImGui::End();
  });
  Step(3);
  Golden().Expect("debug");
}
