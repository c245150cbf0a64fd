#include "AtHome.h"
#include "base/save/SaveLoadManager.h"
#include "menu/inventory/FusePanel.h"
#include "menu/inventory/InventoryPanel.h"
#include "menu/shell/NavMenuController.h"
#include "player/items/GearsData.h"
#include "ui/Popups.h"

using namespace engine;

namespace {

// The inventory with a thousand pieces.
InventoryPanel& GearPanel() {
  NavMenuController& menu = AtHome::Begin();
  auto& gears = Saved<GearsData>();
  while (gears.unequippedGears.Count() < 1000) gears.AddGear(Gear::GetRandomGear(), false);
  if (!menu.ChangePanel(1)) throw Error("there is no gear panel");
  AtHome::Wait(120);
  return **InventoryPanel::instance;
}

// Milliseconds of the worst frame after a change.
double AfterChanges() {
  GearPanel();
  auto& gears = Saved<GearsData>();
  GearList common = GearList::New();
  for (const GearPtr& gear : gears.unequippedGears) {
    if (gear->rarity == ItemRarity::Common && common.Count() < 300) common.Add(gear);
  }
  const std::function<void()> changes[] = {[&] { gears.unequippedGears[500]->Equip(); },
                                           [&] { gears.AddGear(Gear::GetRandomGear(), true); },
                                           [&] { gears.GainBluePrint(ItemSlot::Ring, 10); },
                                           [&] { (*InventoryPanel::instance)->OnSortingPressed(); },
                                           [&] { gears.SalvageAllGear(); },
                                           [&] { gears.MergeAll(common); }};
  double worst = 0;
  for (const auto& change : changes) {
    change();
    const double start = ProcessorTime();
    AtHome::Frame();
    worst = std::max(worst, ProcessorTime() - start);
    AtHome::Wait(60);
  }
  return 1000 * worst;
}

// Milliseconds of the worst frame from the tap on "Fuse all" until the last piece that has come of them stands there.
double MergingAtTheForge() {
  NavMenuController& menu = AtHome::Begin();
  auto& gears = Saved<GearsData>();
  for (int i = 0; i < 300; i++) {
    const GearPtr gear = Gear::GetBaseSetItem(static_cast<ItemSlot>(i % 6), i / 6 % 4);
    gear->rarity = ItemRarity::Common;
    gear->level = i % 5 + 1;
    gears.AddGear(gear, false);
  }
  if (!menu.ChangePanel(1)) throw Error("there is no gear panel");
  AtHome::Wait(60);
  (*InventoryPanel::instance)->OpenFusePanel();
  AtHome::Wait(60);
  const double worst = AtHome::WorstOf(300, [] { (*FusePanel::instance)->OnMergeAllPressed(); });
  if (!Popups::Opened("popups/merge-all")) throw Error("nothing merges");
  return worst;
}

const Bench gear("menu-gear", "ms, a frame of the gear panel with 1,000 pieces at rest", 1, [] {
  GearPanel();
  return 1000 * TimeOf(&AtHome::Frame);
});
const Bench gearScroll("menu-gear-scroll", "ms, a frame while it scrolls", 1, [] {
  InventoryPanel& panel = GearPanel();
  return AtHome::InMotion([&panel](int round) { panel.ResetScroll(false, round % 2 == 0 ? 9000.0f : 0.0f); });
});
const Bench gearChange("menu-gear-change", "ms, the worst frame after a change, such as merging 300 pieces", 5,
                       &AfterChanges);
const Bench merging("menu-merge", "ms, the worst frame while the forge merges 300 pieces", 5, &MergingAtTheForge);
const Bench gearCalls("menu-gear-draw-calls", "draw calls of the gear panel, off screen", 40, [] {
  GearPanel();
  return DrawCallsOffScreen();
});

}  // namespace
