#include "base/save/SaveLoadManager.h"
#include "engine/core/Tweens.h"
#include "menu/inventory/InventoryPanel.h"
#include "menu/tutorials/TutorialManager.h"
#include "player/items/GearsData.h"
#include "ui/Popups.h"

using engine::SceneObject;

namespace {

constexpr float kSeen = 1;  // seconds in which he sees what the level has brought

SceneObject* FirstSpare() {
  InventoryPanel& panel = **InventoryPanel::instance;
  return panel.inventoryList.IsEmpty() ? nullptr : panel.BringIntoView(panel.inventoryList[0]);
}
SceneObject* Upgradeable() {
  const GearPtr gear = Saved<GearsData>().GetUpgradeableGear();
  return gear ? (*InventoryPanel::instance)->BringIntoView(gear) : nullptr;
}

SceneObject* InPopup(const char* name) {
  const CustomPopup* popup = Popups::Opened("popups/gear");
  return popup ? popup->Object().FindDescendant(name) : nullptr;
}
SceneObject* Equip() { return InPopup("equip"); }
SceneObject* LevelUp() { return InPopup("levelUp"); }

void CloseOnceSeen() {
  if (CustomPopup* popup = Popups::Opened("popups/gear")) {
    engine::Tweens::Delay(popup, kSeen, &CustomPopup::Close).Unscaled();
  }
}

LESSON(GearEquip, .event = "gear_equip", .isDue = &TutorialData::showGearEquipTutorial,
       .isDone = &TutorialData::gearEquipTutorialDone, .panel = 1, .tabHand = {0, -25},
       .steps = {{&FirstSpare}, {&Equip, {100, -50}}});

LESSON(GearUpgrade, .event = "gear_upgrade", .isDue = &TutorialData::showGearUpgradeTutorial,
       .isDone = &TutorialData::gearUpgradeTutorialDone, .panel = 1, .tabHand = {0, -25},
       .steps = {{&Upgradeable}, {&LevelUp, {130, -50}}}, .tidyUp = &CloseOnceSeen);

}  // namespace
