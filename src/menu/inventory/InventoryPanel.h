#pragma once
#include <vector>

#include "engine/core/Static.h"
#include "engine/core/Task.h"
#include "engine/ui/RecyclingList.h"
#include "menu/hall/Hall.h"
#include "menu/hall/RecordChanges.h"
#include "menu/hall/RunningValue.h"
#include "ui/CustomPanel.h"
#include "ui/KitPart.h"
#include "ui/items/UIItem.h"

// The menu's second panel: the hero with all that he wears, and below him the gear that is left.
class InventoryPanel final : public CustomPanel {
 public:
  static inline engine::Static<engine::Ref<InventoryPanel>> instance;  // of the present menu

  engine::Ref<RecordChanges> changes;
  engine::Ref<Hall> hall;
  engine::List<engine::Ref<UIItem>> gearUIItemList;  // what he wears, by slot; each stands on its empty place
  engine::Ref<RunningValue> totalAp, totalHp;
  engine::List<engine::Ref<KitPart>> materialList;  // blueprints, by slot
  engine::Ref<engine::Text> sortText;
  engine::Ref<engine::SceneObject> mergeButton, fuseNotificationGo;
  engine::Ref<engine::RecyclingList> inventoryGrid;

  GearList inventoryList = GearList::New();  // gear that he doesn't wear, in the order shown

  void OnSlotPressed(int slotIndex);
  void OnSortingPressed();
  void OpenFusePanel();
  void OnGearClicked(const GearPtr& gear);
  engine::SceneObject* BringIntoView(const GearPtr& gear);  // its tile; null: it is there in the next frame

  void Awake() override;
  void Activate() override;
  void Deactivate() override;
  void Update() override;
  RECORD_OF(InventoryPanel, CustomPanel, changes, hall, gearUIItemList, totalAp, totalHp, materialList, sortText,
            mergeButton, fuseNotificationGo, inventoryGrid)
  ACTIONS(InventoryPanel, OnSlotPressed, OnSortingPressed, OpenFusePanel)

 private:
  void Load();  // shows everything as the records have it
  void ShowSpareGear();
  void UpdateMaterials();
  void UpdateMergeButton();
  void UpdateTotalStats();
  engine::Task<> OfferToSalvage();

  // A piece that is put on or taken off is in neither place until it lands; its cell among the others waits for it.
  struct Departure {
    GearPtr gear;
    engine::Vec3 from;
  };
  void OnItemEquipped(const GearPtr& gear);
  void OnItemUnequipped(const GearPtr& gear, bool replaced);
  void Leave(const GearPtr& gear, engine::Vec3 from);
  void Fly(const Departure& departure);
  void Land(const GearPtr& gear);
  bool IsInAir(const GearPtr& gear) const;
  engine::Vec3 PlaceOf(ItemSlot slot) const;
  engine::Vec3 PlaceInGrid(const GearPtr& gear) const;

  std::vector<GearPtr> inAir;         // pieces in flight; one that turned back is there twice
  std::vector<Departure> departures;  // flights of this frame: they start after the layout
  bool areTotalsDue = false;
  bool hasCountedVisit = false;  // for the offer to salvage all
};
