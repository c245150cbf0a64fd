#include "menu/heroes/HeroStars.h"

COMPONENT(HeroStars);

void HeroStars::Show(int count) {
  for (int i = 0; i < stars.Count(); i++) stars[i]->SetPicture(i < count ? full : empty);
}
