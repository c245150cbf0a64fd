#include "ui/Landscape.h"

#include "engine/content/Template.h"
#include "engine/ui/Rect.h"
#include "engine/ui/Timelines.h"

using namespace engine;

SceneObject* Landscape::Replace(SceneObject& before, const AssetRef& scene) {
  SceneObject* look = Assets::Load<Template>(scene)->Copy(before.Parent());
  look->SetSiblingIndex(before.SiblingIndex());
  look->Need<Rect>()->sizeDelta = before.Need<Rect>()->sizeDelta;
  look->Need<Timelines>()->start = before.Need<Timelines>()->start;
  before.Destroy();
  return look;
}
