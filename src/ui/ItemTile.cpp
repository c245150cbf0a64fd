#include "ui/ItemTile.h"

#include "base/save/SaveLoadManager.h"
#include "base/texts/CalcUtils.h"
#include "player/config/GameSettings.h"
#include "player/items/Gear.h"

COMPONENT(ItemTile);

void ItemTile::Show(const ItemPtr& shown, const ItemMarks& marks) {
  item = shown;
  pictures.Show(item, background, icon);
  const auto* gear = dynamic_cast<const Gear*>(item.get());
  if (gear && !gear->isJoker) {
    text->Show("ui_levelShort", gear->level);
  } else {
    text->Show("xAmount", CalcUtils::FormatNumber(item->GetAmount()));
  }
  worn->SetActive(marks.isWorn);
  if (marks.isWorn) slotIcon->SetPicture(SaveLoadManager::Refs().itemSettings.blueprintRefs.Get(item->slot));
  arrow->SetActive(marks.canImprove);
  notifGo->SetActive(marks.isNews);
}
