#include "menu/heroes/HeroPanel.h"
#include "menu/heroes/HeroPopup.h"
#include "menu/tutorials/TutorialManager.h"
#include "ui/Popups.h"

using engine::SceneObject;

namespace {

SceneObject* ToHisStars() { return (*HeroPanel::instance)->evolveButton; }
SceneObject* TheStar() {
  CustomPopup* popup = Popups::Opened("popups/hero");
  return popup ? &popup->Object().Need<HeroPopup>()->starUp->Object() : nullptr;
}
bool IsThePopupOpen() {
  const CustomPopup* popup = Popups::Opened("popups/hero");
  return popup && popup->visualOpen;
}

LESSON(Hero, .event = "hero", .isDue = &TutorialData::showHeroTutorial, .isDone = &TutorialData::heroTutorialDone,
       .panel = 3, .tabHand = {0, -25}, .steps = {{.target = &ToHisStars, .isNextReady = &IsThePopupOpen}, {&TheStar}});

}  // namespace
