#include "run/screens/EvolveHint.h"

COMPONENT(EvolveHint);

void EvolveHint::Initialize(bool owned, const engine::AssetRef& iconRef) {
  Object().SetActive(true);
  bg->SetPicture(owned ? ownedSprite : defaultSprite);
  icon->SetPicture(iconRef);
  checkmark->SetActive(owned);
}
