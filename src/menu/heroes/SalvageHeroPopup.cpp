#include "menu/heroes/SalvageHeroPopup.h"

#include "base/save/SaveLoadManager.h"
#include "base/sounds/SfxManager.h"
#include "menu/heroes/HeroPanel.h"
#include "player/heroes/HeroesData.h"
#include "player/items/ItemKinds.h"

COMPONENT(SalvageHeroPopup);

void SalvageHeroPopup::Open() {
  const HeroPanel* panel = *HeroPanel::instance;
  Open(panel ? panel->GetActiveHeroType() : type);
}

void SalvageHeroPopup::Open(HeroType whom) {
  CustomPopup::Open();
  type = whom;
  const Hero& hero = *Saved<HeroesData>().GetHero(type);
  for (HeroCard* card : {before.Get(), after.Get()}) {
    card->Initialize(type);
    card->UpdateVisuals(true);
  }
  levelBefore->Show("ui_level", hero.GetLevel());
  levelAfter->Show("ui_level", 1);
  gold->Show(std::make_shared<Currency>(ItemType::Gold, hero.GetSalvageGoldYield()), false);
  runes->Show(std::make_shared<Currency>(ItemType::Rune, hero.GetSalvageRuneYield()), false);
}

void SalvageHeroPopup::OnSalvagePressed() {
  Hero& hero = *Saved<HeroesData>().GetHero(type);
  if (hero.GetLevel() > 1) {
    hero.Salvage();
    SfxManager::PlayOrvellFlowSound(ItemType::Gold);  // no click, which would drown the coins
    for (RewardTile* tile : {gold.Get(), runes.Get()}) {
      if (tile->Shown()->GetAmount() > 0) tile->Flow();
    }
  }
  Close();
}
