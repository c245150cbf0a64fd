#include "menu/inventory/SalvageAllPopup.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/sounds/SfxManager.h"
#include "menu/inventory/Refund.h"
#include "player/items/GearsData.h"
#include "player/progress/TrackingEventData.h"
#include "player/progress/TutorialData.h"
#include "ui/Popups.h"
#include "ui/Rows.h"
#include "ui/items/UIItem.h"

COMPONENT(SalvageAllPopup);

bool SalvageAllPopup::Trigger() {
  const auto& lessons = Saved<TutorialData>();
  const auto& settings = orvell::OrvellFramework::Settings();
  auto& record = Saved<TrackingEventData>();
  if (lessons.showGearFuseTutorial && !lessons.gearFuseTutorialDone) return false;
  if (record.salvageAllShownCount >= settings.salvageAllShowLimit || !Saved<GearsData>().HasSalvagableGear()) {
    return false;
  }
  record.SetDirty();
  const int needed = record.salvaged ? settings.salvageAllTriggerCountAfterSalvage : settings.salvageAllTriggerCount;
  if (++record.salvageAllTriggerCount < needed) return true;
  record.salvageAllTriggerCount = 0;
  record.salvageAllShownCount++;
  Popups::Open("popups/salvage-all");
  return true;
}

void SalvageAllPopup::Open() {
  GearList levelled = GearList::New();
  for (const GearPtr& gear : Saved<GearsData>().unequippedGears) {
    if (gear->level >= 2 && levelled.Count() < kMostShown) levelled.Add(gear);
  }
  Rows::Fill<UIItem>(itemContainer, "kit/gear", levelled.Count(), [&levelled](UIItem& tile, int index) {
    tile.InitializeItem(levelled[index], false, false);
    tile.UpdateVisuals(false, true);
  });
  CustomPopup::Open();
}

void SalvageAllPopup::SalvageAll() {
  if (!isOpen) return;
  const auto flyBack = [this](const GearList&, int gold, const Refund::Blueprints& blueprints) {
    Refund::Fly(&salvageButton->Object(), gold, blueprints);
  };
  GearsData::OnGearSalvaged->Add(this, flyBack);
  Saved<GearsData>().SalvageAllGear();
  GearsData::OnGearSalvaged->RemoveAll(this);
  SfxManager::PlayOrvellFlowSound(ItemType::Gold);  // no click, which would drown the coins
  Close();
}
