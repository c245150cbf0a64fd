#include "ui/Rows.h"

#include "engine/content/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Entrance.h"

using namespace engine;

void Rows::Take(SceneObject& layout, const AssetRef& row, int count) {
  const auto original = Assets::Load<Template>(row);
  const bool wasEmpty = layout.ChildCount() == 0 || !layout.Child(0)->IsActive();
  while (layout.ChildCount() < count) original->Copy(&layout);
  for (int i = 0; i < layout.ChildCount(); i++) layout.Child(i)->SetActive(i < count);
  if (!wasEmpty) return;
  Entrance* entrance = layout.Get<Entrance>();
  (entrance ? entrance : layout.Add<Entrance>())->Play();
}
