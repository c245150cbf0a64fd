#include "ui/items/RarityHead.h"

#include "base/texts/LanguageManager.h"
#include "engine/core/SceneObject.h"

COMPONENT(RarityHead);

void RarityHead::Show(const GearPtr& gear, const std::string& words) {
  Show(gear->rarity, gear->GetName(),
       LanguageManager::GetString("ui_inventory_itemRarity_" + engine::EnumName(gear->rarity)), words);
  tile->Show(gear);
}

void RarityHead::Show(ItemRarity color, const std::string& name, const std::string& rarityName,
                      const std::string& words) {
  face->color = ribbon->color = colors.Get(color);
  title->SetText(name);
  rarity->SetText(rarityName);
  value->SetText(words);
}
