#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/world/Animator.h"
#include "engine/world/LineRenderer.h"
#include "engine/world/Particles.h"

// What the run needs to know of a visual's parts. It stands on the template's top object.
class VisualReferences final : public engine::Component {
 public:
  engine::Ref<engine::Renderer> renderer;
  engine::Ref<engine::Animator> animator;
  engine::Ref<engine::BakedMeshAnimator> bakedAnimator;
  engine::List<engine::Ref<engine::LineRenderer>> lineRenderers;
  engine::List<engine::Ref<engine::ParticleSystem>> particleSystems;
  engine::Ref<engine::SceneObject> mark;  // on the ground, where a special enemy stands
  // One sees by these how strong a spell is: the first comes with its third level, the second with its fifth. The stars
  // of an ultimate do the same.
  engine::List<engine::Ref<engine::SceneObject>> grown;
  // Pictures instead of the renderer's own, of which a stage names one list; its crowds are made of all of them.
  engine::List<engine::List<engine::AssetRef>> palettes;
  engine::List<engine::Color> effectColors;  // of the particles, by the same number

  RECORD(VisualReferences, (renderer, engine::Optional()), (animator, engine::Optional()),
         (bakedAnimator, engine::Optional()), (lineRenderers, engine::Optional()),
         (particleSystems, engine::Optional()), (mark, engine::Optional()), (grown, engine::Optional()), palettes,
         effectColors)
};
