#include "menu/inventory/SalvagePopup.h"

#include "base/save/SaveLoadManager.h"
#include "base/sounds/SfxManager.h"
#include "player/items/GearsData.h"
#include "player/progress/ConvertedPlayerData.h"

COMPONENT(SalvagePopup);

void SalvagePopup::Open(const GearPtr& gear) {
  selectedItem = gear;
  tabs->SetActive(gear->subRarity > 0 && gear->level > 1);
  OnTabPressed(gear->level < 2);
  CustomPopup::Open();
}

void SalvagePopup::OnTabPressed(bool isGradeDownTab) {
  isGradeDown = isGradeDownTab;
  levelTab->Object().FindDescendant("open")->SetActive(!isGradeDown);
  gradeTab->Object().FindDescendant("open")->SetActive(isGradeDown);
  const std::string what = isGradeDown ? "ui_gradeDown" : "ui_levelDown";
  infoText->Show(what + "_info");
  confirm->text->Show(what);

  salvagePopMainItem->InitializeItem(selectedItem, false, false);
  salvagePopMainItem->UpdateVisuals(false, true);
  items->Show(Yields());
}

// The piece itself is the first reward.
ItemList SalvagePopup::Yields() const {
  ItemList yields = selectedItem->GetSalvageYields();
  if (!isGradeDown) return yields;
  std::dynamic_pointer_cast<Gear>(yields[0])->subRarity = 0;
  if (const std::shared_ptr<Joker> jokers = selectedItem->GetJokerYield()) yields.Insert(1, jokers);
  return yields;
}

// Levels first: their costs come back while the piece still has its grade.
void SalvagePopup::Salvage() {
  if (!isOpen || (isGradeDown ? selectedItem->subRarity == 0 : selectedItem->level == 1)) return;
  if (isGradeDown) {
    Saved<GearsData>().SalvageGear(selectedItem, false);
    selectedItem->Downgrade();
  } else {
    selectedItem->Salvage();
  }
  Saved<ConvertedPlayerData>().SetDirty();
  SfxManager::PlayOrvellFlowSound(ItemType::Gold);  // no click, which would drown the coins
  items->Flow();
  Close();
}
