#pragma once
#include "engine/content/AssetRef.h"
#include "engine/core/Memory.h"
#include "engine/ui/Graphic.h"
#include "engine/world/Animator.h"

namespace engine {

// Somebody of the world on a canvas: a hero, a boss. He stands where its place is, and moves as he does in the world.
class Figure final : public Graphic {
 public:
  AssetRef who;     // the template of the figure
  float unit = 80;  // canvas units for one unit of the ground

  Figure() { catchesTouches = false; }
  void Show(const AssetRef& somebody);
  void Play(const std::string& movement);  // of his animator; an unknown one does nothing
  Animator* GetAnimator() const;           // null: he has none

  void Awake() override;
  void Draw(const Frame& frame) override;
  RECORD_OF(Figure, Graphic, (who, Optional()), unit)
  ACTIONS(Figure, Play)

 private:
  Ref<SceneObject> shown;
  FreeListVector<Ref<Picture>> pictures;
};

}  // namespace engine
