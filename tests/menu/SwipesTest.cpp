#include <cmath>
#include <functional>

#include "Golden.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/App.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/world/Screen.h"
#include "menu/shell/NavMenuController.h"
#include "player/RichPlayer.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "ui/Popups.h"

using namespace engine;

namespace {

// A thumb moves on every page of the menu, in every way there is: golden/swipes.txt has where the pages, what they show
// and the light of the lower bar are meanwhile, and where all of it comes to rest.
class SwipesTest : public RunGame {
 protected:
  struct Swipe {
    const char* name;
    Vec2 way;       // pixels, upwards and to the right
    int frames;     // how many frames the swipe takes
    int rests = 0;  // how many frames the finger rests before it is lifted
  };

  SwipesTest() {
    UseSteadyNumbers();
    orvell::OrvellFramework::Settings().skipTutorial = true;
    auto& features = Saved<FeatureUnlockData>();
    features.newFeaturePopupShopComplete = features.newFeaturePopupInventoryComplete = true;
    features.newFeaturePopupHeroComplete = features.newFeaturePopupUpgradesComplete = true;
    Random::Seed(1);
    for (int i = 0; i < 3; i++) GrowRich();  // more gear than fits on the screen
    Saved<ConvertedPlayerData>().ShowAllXp();
    Saved<StageProgressData>().showNewStagePopup = Saved<StageProgressData>().showEndGameFlow = false;
    Go(SceneEnum::UI);
    StepSeconds(4);
  }
  static NavMenuController& Menu() { return **NavMenuController::instance; }
  static CustomPanel& Page() {
    return *Menu().panelParent->Object().Child(Menu().currentPanelIndex)->Get<CustomPanel>();
  }

  // Adds only what has changed since the last call.
  void Tell(const char* when) {
    const auto whole = [](float value) { return static_cast<int>(std::lround(value)); };
    const CustomPanel& page = Page();
    std::string now =
        fmt::format("{}, pages at {} light at {}", Menu().GetCurrentPanelName(),
                    whole(Menu().panelParent->AnchoredPosition().x), whole(Menu().tabs->light->AnchoredPosition().x));
    if (page.scrollRectTransform)
      now += fmt::format(" content at {}", whole(page.scrollRectTransform->AnchoredPosition().y));
    if (Menu().IsInputBlocked()) now += ", deaf";
    if (*CustomPopup::count > 0) now += ", a popup";
    if (now != last) told += fmt::format("  {}: {}\n", when, now);
    last = now;
  }
  void Draw(const Swipe& swipe, const std::function<void()>& meanwhile = {}) {
    told += std::string(swipe.name) + "\n";
    Press(kFrom);
    for (int i = 1; i <= swipe.frames; i++) {
      Move(kFrom + swipe.way * (static_cast<float>(i) / static_cast<float>(swipe.frames)));
      if (i == swipe.frames / 2) Tell("half way");
      if (i == swipe.frames / 2 && meanwhile) meanwhile(), Tell("then");
    }
    Step(swipe.rests);
    Tell("held");
    Release(kFrom + swipe.way);
    Tell("let go");
    StepSeconds(0.1), Tell("soon");
    StepSeconds(0.4), Tell("later");
    StepSeconds(1.5), Tell("at rest");
    if (*CustomPopup::count == 0) return;
    App::OnBack()();
    StepSeconds(1), Tell("closed");
  }

  static constexpr Vec2 kFrom{540, 1200};
  std::string told, last;
};

TEST_F(SwipesTest, PagesFollowTheThumbAsBefore) {
  constexpr Swipe kAlong[] = {{"rolls a little", {9, 12}, 4},
                              {"up, slowly", {0, 400}, 20, 8},
                              {"up, fast", {20, 300}, 4},
                              {"up, far beyond the end", {0, 800}, 5, 8},
                              {"down, slowly", {-30, -300}, 20, 8},
                              {"down, fast", {0, -500}, 5},
                              {"down, beyond the end", {0, -700}, 8, 8},
                              {"to the left, half-hearted", {-400, 40}, 30, 8},
                              {"to the right, half-hearted", {400, -100}, 30, 8}};
  for (int page = 0; page < 5; page++) {
    Menu().ChangePanel(page);
    StepSeconds(2);
    told += "on " + Menu().GetCurrentPanelName() + "\n";
    Tell("at first");
    for (const Swipe& each : kAlong) Draw(each);
    Page().RepositionScroll(true);
    Tell("sent back");
  }
  for (const Swipe& each : {Swipe{"over the last page", {-600, 0}, 8},
                            {"a page back, slowly", {700, 0}, 40, 8},
                            {"a page back, fast", {150, 30}, 3},
                            {"and one", {150, 0}, 3},
                            {"and one", {150, 0}, 3},
                            {"over the first", {600, 0}, 8},
                            {"forth", {-150, 0}, 3},
                            {"forth", {-150, 0}, 3}}) {
    Draw(each);
  }
  constexpr Swipe kSideways{"aside", {-500, 0}, 20};
  Draw(kSideways, [] { Popups::Open("popups/quit"); });
  Draw(kSideways, [] { Screen::SetWindowSize(1536, 2048); });
  Draw(kSideways, [] { Press({300, 700}, 1), Move({700, 700}, 1), Release({700, 700}, 1); });
  ExpectGolden("swipes", told, 1);
}

}  // namespace
