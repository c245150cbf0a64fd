#include "menu/heroes/HeroPanel.h"

#include "base/save/SaveLoadManager.h"
#include "player/heroes/HeroesData.h"

COMPONENT(HeroPanel);

void HeroPanel::Awake() {
  instance = this;
  changes->OnRefresh.Add(this, &HeroPanel::UpdateVisuals);
}

void HeroPanel::Activate() {
  CustomPanel::Activate();
  activeHeroType = Saved<HeroesData>().GetCurrentHeroType();
  changes->SetEnabled(true);
  changes->RefreshNow();
  isReady = true;
}

void HeroPanel::Deactivate() {
  CustomPanel::Deactivate();
  changes->SetEnabled(false);
}

void HeroPanel::ActivateHero(HeroType type) {
  activeHeroType = type;
  changes->Mark();
}

void HeroPanel::UpdateVisuals() { hall->ShowOwn(activeHeroType); }
