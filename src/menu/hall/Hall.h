#pragma once
#include "engine/ui/Graphic.h"
#include "menu/hall/HeroFigure.h"

// The hall where a hero shows himself, screens/hall: in the colours of his rarity, grey while the player lacks him.
// Panels and popups each have their own and only say who stands there.
class Hall final : public engine::Component {
 public:
  engine::Ref<HeroFigure> hero;
  engine::Ref<engine::Graphic> wall, shade, glass, leftPillar, rightPillar, ground, stage;
  engine::List<engine::Ref<engine::SceneObject>> decorations;  // by rarity
  engine::Map<HeroType, int> ownWeapons = engine::Map<HeroType, int>::New();

  void ShowWorn(HeroType type);  // with the weapon that the player wears: on the gear panel
  void ShowOwn(HeroType type);   // with the weapon that suits him
  void Play(const std::string& gesture) { hero->figure->Play(gesture); }  // "select", "unlock": animators/hero-menu
  RECORD(Hall, hero, wall, shade, glass, leftPillar, rightPillar, ground, stage, decorations, ownWeapons)

 private:
  void Surround(HeroType type);  // decorations and colours of his rarity
  void TakeColours(HeroRarity theme);
  HeroRarity theme = HeroRarity::Locked;
  bool hasColours = false;
};
