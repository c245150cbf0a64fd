#include "menu/talents/UpgradesPanel.h"
#include "menu/tutorials/TutorialManager.h"

using engine::SceneObject;

namespace {

SceneObject* FirstTalent() {
  const TalentGroup* group = (*UpgradesPanel::instance)->Group(0);
  return group ? &group->talents[0]->Object() : nullptr;
}
SceneObject* BuyButton() { return &(*UpgradesPanel::instance)->tooltipButton->Object(); }

LESSON(PermanentUpgrade, .event = "permanent_upgrade", .isDue = &TutorialData::showPermanentUpgradeTutorial,
       .isDone = &TutorialData::permanentUpgradeTutorialDone, .panel = 4,
       .steps = {{&FirstTalent}, {&BuyButton, {100, -50}}});

}  // namespace
