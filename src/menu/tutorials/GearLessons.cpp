#include "base/save/SaveLoadManager.h"
#include "engine/core/Tweens.h"
#include "menu/inventory/FusePanel.h"
#include "menu/inventory/InventoryPanel.h"
#include "menu/tutorials/TutorialManager.h"
#include "player/items/GearsData.h"
#include "ui/Popups.h"

using engine::SceneObject;

namespace {

constexpr float kSeen = 1;  // seconds in which the player sees what the level has brought

// A weapon if none is worn: the hero is seen to hold it, and his attack rises.
GearPtr FirstToWear(const GearList& spare) {
  if (!Saved<GearsData>().equippedGears[0]) {
    for (const GearPtr& each : spare) {
      if (each->slot == ItemSlot::Weapon) return each;
    }
  }
  return spare.IsEmpty() ? nullptr : spare[0];
}
SceneObject* FirstSpare() {
  InventoryPanel& panel = **InventoryPanel::instance;
  const GearPtr first = FirstToWear(panel.inventoryList);
  return first ? panel.BringIntoView(first) : nullptr;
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

SceneObject* Forge() { return (*InventoryPanel::instance)->mergeButton; }
FusePanel* OpenForge() { return Popups::Opened("popups/fuse") ? *FusePanel::instance : nullptr; }
// Fitting pieces come first, and picked ones before them.
template <int kIndex>
SceneObject* Piece() {
  const FusePanel* forge = OpenForge();
  return forge && forge->inventoryList.Count() > kIndex ? forge->inventoryList[kIndex]->fuseUiItem : nullptr;
}
bool HasLanded() { return !OpenForge() || !OpenForge()->inputBlocked; }
SceneObject* Fuse() { return OpenForge() ? &OpenForge()->mergeButton->Object() : nullptr; }

LESSON(GearEquip, .event = "gear_equip", .isDue = &TutorialData::showGearEquipTutorial,
       .isDone = &TutorialData::gearEquipTutorialDone, .panel = 1, .tabHand = {0, -25},
       .steps = {{&FirstSpare}, {&Equip, {100, -50}}});

LESSON(GearUpgrade, .event = "gear_upgrade", .isDue = &TutorialData::showGearUpgradeTutorial,
       .isDone = &TutorialData::gearUpgradeTutorialDone, .panel = 1, .tabHand = {0, -25},
       .steps = {{&Upgradeable}, {&LevelUp, {130, -50}}}, .tidyUp = &CloseOnceSeen);

LESSON(GearFuse, .event = "gear_fuse", .isDue = &TutorialData::showGearFuseTutorial,
       .isDone = &TutorialData::gearFuseTutorialDone, .panel = 1, .tabHand = {0, -25},
       .steps = {{.target = &Forge, .isNextReady = [] { return !OpenForge() || OpenForge()->visualOpen; }},
                 {.target = &Piece<0>, .isNextReady = &HasLanded},
                 {.target = &Piece<1>, .isNextReady = &HasLanded},
                 {.target = &Piece<2>,
                  .isNextReady = &HasLanded,
                  .isNeeded = [] { return OpenForge() && OpenForge()->PartnersNeeded() > 1; }},
                 {.target = &Fuse}});

}  // namespace
