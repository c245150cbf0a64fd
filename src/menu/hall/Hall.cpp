#include "menu/hall/Hall.h"

#include "base/content/CustomResourceManager.h"
#include "base/save/SaveLoadManager.h"
#include "engine/ui/Group.h"
#include "player/heroes/HeroesData.h"

COMPONENT(Hall);

namespace {

constexpr float kChange = 0.15f;  // seconds in which the hall changes its colours

}  // namespace

void Hall::ShowWorn(HeroType type) {
  hero->ShowWorn(type);
  Surround(type);
}

void Hall::ShowOwn(HeroType type) {
  hero->Show(type, ownWeapons.Get(type, HeroFigure::kEmptyHands));
  Surround(type);
}

void Hall::Surround(HeroType type) {
  const Hero* owned = Saved<HeroesData>().GetHero(type);
  const bool isLocked = !owned || !owned->IsUnlocked();
  const HeroRarity rarity = Saved<HeroesData>().GetHeroData(type).rarity;
  TakeColours(isLocked ? HeroRarity::Locked : rarity);
  for (int i = 0; i < decorations.Count(); i++) {
    decorations[i]->SetActive(i == static_cast<int>(rarity));
    decorations[i]->Need<engine::Group>()->grey = isLocked ? 1 : 0;
  }
}

void Hall::TakeColours(HeroRarity newTheme) {
  if (hasColours && theme == newTheme) return;
  const float seconds = hasColours ? kChange : 0;
  theme = newTheme;
  hasColours = true;
  const RarityData& colours = CustomResourceManager::LoadRarityData(theme);
  const std::pair<engine::Graphic*, engine::Color> parts[] = {{wall, colours.wallColor},
                                                              {shade, colours.topGradientColor},
                                                              {glass, colours.bgGlowColor},
                                                              {leftPillar, colours.platformColor},
                                                              {rightPillar, colours.platformColor},
                                                              {ground, colours.groundColor},
                                                              {stage, colours.magicCircleGlowColor}};
  for (const auto& [part, colour] : parts) engine::Tint(part, colour, seconds).Unscaled();
}
