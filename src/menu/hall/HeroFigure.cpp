#include "menu/hall/HeroFigure.h"

#include "base/save/SaveLoadManager.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"

COMPONENT(HeroFigure);

int HeroFigure::WornWeapon() {
  const GearPtr& worn = Saved<GearsData>().equippedGears[0];
  return worn ? worn->archetypeIndex + 1 : kEmptyHands;
}

void HeroFigure::ShowWorn(HeroType type) { Show(type, WornWeapon()); }

void HeroFigure::Show(HeroType type, int weapon) {
  const bool takesUp = type != shown || weapon != held;
  shown = type;
  held = weapon;
  figure->Show(Saved<HeroesData>().GetHeroData(type).uiPrefabRef);
  if (engine::Animator* animator = figure->GetAnimator();
      animator && movements.IsValid() && animator->controller != movements) {
    animator->SetController(movements);
  }
  for (int i = 0; i < weapons.Count(); i++) {
    if (engine::SceneObject* holder = figure->Object().FindDescendant(weapons[i])) holder->SetActive(i == held);
  }
  if (takesUp && held < gestures.Count()) figure->Play(gestures[held]);
}

void HeroFigure::Update() {
  if (shown != HeroType::Placeholder && figure->who != Saved<HeroesData>().GetHeroData(shown).uiPrefabRef) {
    Show(shown, held);
  }
}
