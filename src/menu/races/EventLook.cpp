#include "menu/races/EventLook.h"

#include <utility>

#include "engine/content/Assets.h"
#include "ui/Landscape.h"

using namespace engine;

COMPONENT(EventLook);
ASSET(EventAssetReferences);

namespace {

void Show(const List<Ref<Image>>& images, const AssetRef& picture) {
  if (!images) return;
  for (Image* each : images) each->SetPicture(picture);
}

}  // namespace

std::string EventLook::PathOf(const CollectableEventConfig& event) { return "races/looks/" + event.addressableKey; }

void EventLook::Wear(const CollectableEventConfig& event) {
  const auto references = Assets::Load<EventAssetReferences>(PathOf(event));
  if (look && std::exchange(shown, references->scene) != references->scene) {
    look = Landscape::Replace(*look, references->scene);
  }
  if (title) title->SetKey(event.title);
  if (cloths) {
    for (Graphic* each : cloths) each->color = references->cloth;
  }
  Show(badges, references->badge);
  Show(collectables, event.collectableData.spriteReference);
}
