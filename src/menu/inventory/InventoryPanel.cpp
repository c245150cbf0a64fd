#include "menu/inventory/InventoryPanel.h"

#include "base/save/SaveLoadManager.h"
#include "player/economy/Utils.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"

COMPONENT(InventoryPanel);

void InventoryPanel::Awake() {
  instance = this;
  changes->OnRefresh.Add(this, &InventoryPanel::Load);
}

void InventoryPanel::Activate() {
  CustomPanel::Activate();
  changes->SetEnabled(true);
  changes->RefreshNow();
  isReady = true;
}

void InventoryPanel::Deactivate() {
  CustomPanel::Deactivate();
  changes->SetEnabled(false);
}

void InventoryPanel::Load() {
  const GearsData& gears = Saved<GearsData>();
  hall->ShowWorn(Saved<HeroesData>().GetCurrentHeroType());
  for (int i = 0; i < gearUIItemList.Count(); i++) {
    gearUIItemList[i]->InitializeItem(gears.equippedGears[static_cast<size_t>(i)], true, true);
  }
  UpdateTotalStats();
  const GearList spare = gears.unequippedGears;
  inventoryGrid->Fill<UIItem>("kit/gear", spare.Count(),
                              [spare](UIItem& tile, int index) { tile.InitializeItem(spare[index], true, true); });
}

void InventoryPanel::UpdateTotalStats() {
  const BaseStats& stats = Saved<GearsData>().RecalculateAndGetBaseStats();
  totalAp->Show(Utils::GetDisplayValue(stats.attackPower, true, true, false));
  totalHp->Show(Utils::GetDisplayValue(stats.maxHealth, false, true, false));
}
