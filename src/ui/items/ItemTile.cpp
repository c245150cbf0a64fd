#include "ui/items/ItemTile.h"

#include "base/save/SaveLoadManager.h"
#include "base/texts/CalcUtils.h"
#include "player/config/GameSettings.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/items/Gear.h"

COMPONENT(ItemTile);

void ItemTile::Show(const ItemPtr& shown, const ItemMarks& marks) {
  item = shown;
  const auto* gear = dynamic_cast<const Gear*>(item.get());
  pictures.Show(item, background, icon, gear ? raritySprites[gear->GetCumRarity()] : engine::AssetRef());
  UpdateText();
  worn->SetActive(marks.isWorn);
  if (marks.isWorn) slotIcon->SetPicture(SaveLoadManager::Refs().itemSettings.blueprintRefs.Get(item->slot));
  arrow->SetActive(marks.canImprove);
  notifGo->SetActive(marks.isNews);
}

void ItemTile::UpdateText() {
  const auto* gear = dynamic_cast<const Gear*>(item.get());
  if (gear && !gear->isJoker) {
    if (gear->level == 0) return text->SetText("");  // level 0: the player lacks this piece
    text->Show("ui_levelShort", gear->level);
  } else if (item->type == ItemType::BossRushEnergy) {  // shows how much the player has in all
    text->Show("xAmount", CalcUtils::FormatNumber(Saved<SecondaryCurrencyData>().bossRushEnergy));
  } else {
    text->Show("xAmount", CalcUtils::FormatNumber(item->GetAmount()));
  }
}
