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
  // Pictures instead of the renderer's own, of which a stage names one list; its crowds are made of all of them.
  engine::List<engine::List<engine::AssetRef>> palettes;
  engine::List<engine::Color> effectColors;  // of the particles, by the same number

  RECORD(VisualReferences, (renderer, engine::Optional()), (animator, engine::Optional()),
         (bakedAnimator, engine::Optional()), (lineRenderers, engine::Optional()),
         (particleSystems, engine::Optional()), (mark, engine::Optional()), palettes, effectColors)
};
