#include "menu/heroes/HeroPanel.h"
#include "menu/heroes/HeroPopup.h"
#include "menu/tutorials/TutorialManager.h"
#include "ui/Popups.h"

using engine::SceneObject;

namespace {

SceneObject* ToHisStars() { return (*HeroPanel::instance)->evolveButton; }
// With all that stars bring: the player reads what he presses for.
SceneObject* TheStar() {
  CustomPopup* popup = Popups::Opened("popups/hero");
  return popup ? popup->Object().FindDescendant("sheet") : nullptr;
}
bool IsThePopupOpen() {
  const CustomPopup* popup = Popups::Opened("popups/hero");
  return popup && popup->visualOpen;
}

LESSON(Hero, .event = "hero", .isDue = &TutorialData::showHeroTutorial, .isDone = &TutorialData::heroTutorialDone,
       .panel = 3, .tabHand = {0, -25},
       .steps = {{.target = &ToHisStars, .isNextReady = &IsThePopupOpen}, {.target = &TheStar, .button = "starUp"}});

}  // namespace
