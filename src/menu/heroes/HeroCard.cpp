#include "menu/heroes/HeroCard.h"

#include "base/content/CustomResourceManager.h"
#include "base/save/SaveLoadManager.h"
#include "menu/heroes/HeroPanel.h"
#include "player/heroes/HeroesData.h"

COMPONENT(HeroCard);

bool HeroCard::IsSelected() const {
  const HeroPanel* panel = *HeroPanel::instance;
  return panel && panel->GetActiveHeroType() == type;
}
bool HeroCard::IsInUse() const { return Saved<HeroesData>().GetCurrentHeroType() == type; }

void HeroCard::UpdateVisuals(bool inPopup) {
  const HeroesData& roster = Saved<HeroesData>();
  const Hero& hero = *roster.GetHero(type);
  const HeroData& data = roster.GetHeroData(type);
  const RarityData& rarity = CustomResourceManager::LoadRarityData(data.rarity);
  const bool isThere = hero.IsUnlocked(), isListed = !inPopup;
  portrait->SetPicture(isThere ? data.activePortraitRef : data.deactivePortraitRef);
  background->SetPicture(isThere ? rarity.activeBgSpriteRef : rarity.deactiveBgSpriteRef);
  lock->SetActive(!isThere && isListed);
  level->Object().SetActive(isThere && isListed);
  level->Show("ui_levelShort", hero.GetLevel());
  stars->Object().SetActive(isThere && isListed);
  stars->Show(hero.GetStars());
  foot->SetActive(isListed);
  shards->Object().SetActive(isListed && hero.GetStars() < Hero::maxStars);
  shards->Show(hero);
  selected->SetActive(isListed && IsSelected());
  inUse->SetActive(isListed && IsInUse());
  ready->SetActive(isListed && (hero.IsReadyToStarUp() || (isThere && hero.IsReadyToLevelUp())));
}

void HeroCard::OnClick() {
  if (HeroPanel* panel = *HeroPanel::instance) panel->ActivateHero(type);
}
