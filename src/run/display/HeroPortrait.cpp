#include "run/display/HeroPortrait.h"

#include "engine/world/Picture.h"
#include "run/flow/GameController.h"

using engine::Picture;
using engine::Vec2;

COMPONENT(HeroPortrait);

namespace {

constexpr Vec2 kFist{0.424f, -0.445f};  // where the weapon is held: from the portrait's middle, in parts of its size
constexpr float kSizeInRun = 2.58f;     // how large the hero's picture is in the run

}  // namespace

void HeroPortrait::OnEnable() {
  if (!GameController::HasWorld()) return;
  const engine::SceneObject& hero = *(*GameController::instance)->mainHeroObject;
  const engine::AssetRef& foot = hero.FindDescendant("body")->Need<Picture>()->feet;
  for (engine::Image* each : feet) each->SetPicture(foot);
  for (const Weapon* each : hero.GetInChildren<HeroController>(true)->weapons) {
    if (each && each->Object().IsActive()) Hold(each->Get<Picture>());
  }
}

void HeroPortrait::Hold(const Picture* held) {
  weapon->Object().SetActive(held);
  if (!held) return;
  weapon->SetPicture(held->picture);
  engine::Rect& place = weapon->GetRect();
  place.pivot = held->pivot;
  place.SetSize(portrait->sizeDelta * (held->size / kSizeInRun));
  place.SetAnchoredPosition(portrait->AnchoredPosition() + kFist * portrait->sizeDelta);
  place.Object().SetLocalEuler({0, 0, -held->turn});
}
