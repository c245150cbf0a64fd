#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/world/Animator.h"
#include "engine/world/LineRenderer.h"
#include "engine/world/Particles.h"

// The parts of a visual that a run needs to know. The component sits on the template's top object.
class VisualReferences final : public engine::Component {
 public:
  engine::Ref<engine::Renderer> renderer;
  engine::Ref<engine::Animator> animator;
  engine::Ref<engine::BakedMeshAnimator> bakedAnimator;
  engine::List<engine::Ref<engine::LineRenderer>> lineRenderers;
  engine::List<engine::Ref<engine::ParticleSystem>> particleSystems;
  engine::Ref<engine::SceneObject> mark;  // a ring on the ground that marks special enemies
  // These parts show how strong a spell is: the first appears at its third level, the second at its fifth. For
  // ultimates the stars count.
  engine::List<engine::Ref<engine::SceneObject>> grown;
  // Lists of pictures that replace the renderer's own. A stage chooses one list, and its crowds mix all pictures in it.
  engine::List<engine::List<engine::AssetRef>> palettes;
  engine::List<engine::Color> effectColors;  // colours of the particles, chosen by the same number as `palettes`

  RECORD(VisualReferences, (renderer, engine::Optional()), (animator, engine::Optional()),
         (bakedAnimator, engine::Optional()), (lineRenderers, engine::Optional()),
         (particleSystems, engine::Optional()), (mark, engine::Optional()), (grown, engine::Optional()), palettes,
         effectColors)
};
