#include "menu/shop/StorePanel.h"
#include "menu/tutorials/TutorialManager.h"

using engine::SceneObject;

namespace {

// Wherever the player has scrolled to, the chests come into view first.
SceneObject* SilverKeys() {
  StorePanel* shop = *StorePanel::instance;
  if (!shop) return nullptr;
  shop->GoToCategory(StoreSection::Chests, true);
  return &shop->silver->keys->Object();
}

LESSON(Key, .event = "open_chest", .isDue = &TutorialData::showKeyTutorial, .isDone = &TutorialData::keyTutorialDone,
       .panel = 0, .tabHand = {0, -25},
       .steps = {{&SilverKeys, {0, -55}}});  // the hand points from below the button's words

}  // namespace
