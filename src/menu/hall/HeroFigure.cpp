#include "menu/hall/HeroFigure.h"

#include "base/save/SaveLoadManager.h"
#include "engine/world/Picture.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"

COMPONENT(HeroFigure);

void HeroFigure::ShowWorn(HeroType type) {
  const GearPtr& worn = Saved<GearsData>().equippedGears[0];
  worn ? Show(type, worn->archetypeIndex + 1, worn->GetHeldSpriteRef()) : Show(type, kEmptyHands);
}

void HeroFigure::Show(HeroType type, int weapon) {
  if (weapon == kEmptyHands) return Show(type, weapon, {});
  Show(type, weapon, SaveLoadManager::GetArchetype(ItemSlot::Weapon, weapon - 1).heldSpriteRefs.Last());
}

void HeroFigure::Show(HeroType type, int weapon, const engine::AssetRef& picture) {
  const bool takesUp = type != shown || weapon != held || picture != heldPicture;
  shown = type;
  held = weapon;
  heldPicture = picture;
  figure->Show(Saved<HeroesData>().GetHeroData(type).uiPrefabRef);
  if (engine::Animator* animator = figure->GetAnimator();
      animator && movements.IsValid() && animator->controller != movements) {
    animator->SetController(movements);
  }
  for (int i = 0; i < weapons.Count(); i++) {
    engine::SceneObject* holder = figure->Object().FindDescendant(weapons[i]);
    if (!holder) continue;
    holder->SetActive(i == held);
    if (i == held && held != kEmptyHands) holder->Need<engine::Picture>()->picture = heldPicture;
  }
  if (takesUp && held < gestures.Count()) figure->Play(gestures[held]);
}

void HeroFigure::Update() {
  if (shown != HeroType::Placeholder && figure->who != Saved<HeroesData>().GetHeroData(shown).uiPrefabRef) {
    Show(shown, held, heldPicture);
  }
}
