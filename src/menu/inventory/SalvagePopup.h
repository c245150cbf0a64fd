#pragma once
#include "ui/CustomPopup.h"
#include "ui/items/RewardRow.h"
#include "ui/items/UIItem.h"

// Takes a piece of gear back to where it began, and gives back what went into it: its levels, or also its grades.
class SalvagePopup final : public CustomPopup {
 public:
  engine::Ref<UIItem> salvagePopMainItem;
  engine::Ref<engine::SceneObject> tabs;  // hidden when there is only one choice
  engine::Ref<CustomButton> levelTab, gradeTab;
  engine::Ref<RewardRow> items;  // tiles of what the player gets back
  engine::Ref<engine::Text> infoText;
  engine::Ref<CustomButton> confirm;

  using CustomPopup::Open;
  void Open(const GearPtr& gear);
  void OnTabPressed(bool isGradeDownTab);
  void Salvage();
  RECORD_OF(SalvagePopup, CustomPopup, salvagePopMainItem, tabs, levelTab, gradeTab, items, infoText, confirm)
  ACTIONS_OF(SalvagePopup, CustomPopup, OnTabPressed, Salvage)

 private:
  ItemList Yields() const;

  GearPtr selectedItem;
  bool isGradeDown = true;
};
