#include "menu/races/EventLook.h"

#include <algorithm>
#include <utility>

#include "base/save/SaveLoadManager.h"
#include "engine/content/Assets.h"
#include "engine/data/Text.h"
#include "engine/ui/Figure.h"
#include "player/heroes/HeroesData.h"
#include "ui/Landscape.h"

using namespace engine;

COMPONENT(EventLook);
ASSET(EventAssetReferences);

namespace {

void Show(const List<Ref<Image>>& images, const AssetRef& picture) {
  if (!images) return;
  for (Image* each : images) each->SetPicture(picture);
}

AssetRef RacerOf(HeroType hero) { return "races/racers/" + ToLower(EnumName(hero)); }

// Nobody races against himself: somebody who isn't there yet rides in place of the player's hero.
void LetOthersRace(const SceneObject& scene) {
  const AssetRef own = RacerOf(Saved<HeroesData>().GetCurrentHeroType());
  const auto racers = scene.GetAllInChildren<Figure>(true);
  const auto isThere = [&racers](const AssetRef& who) {
    return std::ranges::find(racers, who, &Figure::who) != racers.end();
  };
  for (Figure* each : racers) {
    for (int hero = 0; each->who == own && hero < static_cast<int>(HeroType::count); hero++) {
      const AssetRef other = RacerOf(static_cast<HeroType>(hero));
      if (!isThere(other)) each->Show(other);
    }
  }
}

}  // namespace

std::string EventLook::PathOf(const CollectableEventConfig& event) { return "races/looks/" + event.addressableKey; }

void EventLook::LetPlayerRide(int place) {
  const SceneObject* mount = look ? look->FindDescendant("place" + std::to_string(place + 1)) : nullptr;  // its medal
  Figure* rider = nullptr;
  for (; mount && !rider; mount = mount->Parent()) rider = mount->GetInChildren<Figure>(true);
  if (rider) rider->Show(RacerOf(Saved<HeroesData>().GetCurrentHeroType()));
}

void EventLook::Wear(const CollectableEventConfig& event) {
  const auto references = Assets::Load<EventAssetReferences>(PathOf(event));
  if (look && std::exchange(shown, references->scene) != references->scene) {
    look = Landscape::Replace(*look, references->scene);
  }
  if (look) LetOthersRace(*look);
  if (title) title->SetKey(event.title);
  if (cloths) {
    for (Graphic* each : cloths) each->color = references->cloth;
  }
  Show(badges, references->badge);
  Show(collectables, event.collectableData.spriteReference);
}
