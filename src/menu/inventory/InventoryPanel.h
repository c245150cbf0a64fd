#pragma once
#include "engine/core/Static.h"
#include "engine/ui/RecyclingList.h"
#include "menu/hall/Hall.h"
#include "menu/hall/RecordChanges.h"
#include "menu/hall/RunningValue.h"
#include "ui/CustomPanel.h"
#include "ui/UIItem.h"

// The menu's second panel: the hero with all that he wears, and below him the gear that is left.
class InventoryPanel final : public CustomPanel {
 public:
  static inline engine::Static<engine::Ref<InventoryPanel>> instance;  // of the present menu

  engine::Ref<RecordChanges> changes;
  engine::Ref<Hall> hall;
  engine::List<engine::Ref<UIItem>> gearUIItemList;  // what he wears, by slot
  engine::Ref<RunningValue> totalAp, totalHp;
  engine::Ref<engine::RecyclingList> inventoryGrid;

  void Awake() override;
  void Activate() override;
  void Deactivate() override;
  RECORD_OF(InventoryPanel, CustomPanel, changes, hall, gearUIItemList, totalAp, totalHp, inventoryGrid)

 private:
  void Load();  // shows everything as the records have it
  void UpdateTotalStats();
};
