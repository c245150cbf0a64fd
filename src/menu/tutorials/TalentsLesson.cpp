#include "menu/talents/UpgradesPanel.h"
#include "menu/tutorials/TutorialManager.h"

using engine::SceneObject;

namespace {

SceneObject* FirstTalent() {
  const TalentGroup* group = (*UpgradesPanel::instance)->Group(0);
  return group ? &group->talents[0]->Object() : nullptr;
}
// The whole tooltip, with the button that buys: the player reads what the talent gives.
SceneObject* WhatItDoes() { return &(*UpgradesPanel::instance)->tooltip->contentRt->Object(); }

LESSON(PermanentUpgrade, .event = "permanent_upgrade", .isDue = &TutorialData::showPermanentUpgradeTutorial,
       .isDone = &TutorialData::permanentUpgradeTutorialDone, .panel = 4,
       .steps = {{&FirstTalent}, {&WhatItDoes, {100, -105}}});

}  // namespace
