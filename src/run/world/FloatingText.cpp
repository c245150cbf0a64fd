#include "run/world/FloatingText.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/Tweens.h"
#include "engine/world/WorldText.h"
#include "player/config/GameSettings.h"
#include "run/world/PoolManager.h"

using engine::SceneObject;
using engine::Tweens;

namespace {

constexpr float kAboveAll = -3;  // z: in front of everything else

}  // namespace

SceneObject* FloatingText::Show(engine::Vec3 place, SceneObject* parent) const {
  place.z = kAboveAll;
  SceneObject* object =
      (*PoolManager::instance)->Instantiate(SaveLoadManager::Refs().floatingTextRef, place, nullptr, {1, 0, 0, 0});
  object->SetActive(true);
  if (parent) object->SetParent(parent);
  auto* shown = object->Need<engine::WorldText>();
  shown->text = text;
  shown->color = color;
  Tweens::Scale(object, size, 0.6f / pace);
  Tweens::MoveLocalAxis(object, 1, object->LocalPosition().y + rise, 1 / pace).Eased(engine::Ease::InOutQuad);
  Tweens::To(
      shown, [shown] { return shown->color.a; }, [shown](float alpha) { shown->color.a = alpha; }, 0.0f, 0.3f / pace)
      .Delayed(0.7f / pace)
      .OnComplete({object, [object] { (*PoolManager::instance)->DestroyObject(object, false); }});
  return object;
}
