#pragma once
#include <functional>
#include <glm/mat4x4.hpp>
#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/world/Material.h"

namespace engine {

// What a camera sees: pictures, lines, particles, world texts. Drawn by queue number; within one what lies on the
// ground comes first, then what stands, from far to near.
class Renderer : public Component {
 public:
  int queue = 3000;

  // The list is read and written as a whole: putting the old one back restores exactly what was there.
  const Materials& SharedMaterials() const { return materials; }
  void SetMaterials(Materials value) { materials = std::move(value); }
  Material& OwnMaterial();
  void GetPropertyBlock(MaterialPropertyBlock& block) const;
  void SetPropertyBlock(const MaterialPropertyBlock& block);

  virtual void Draw() = 0;
  virtual void DrawShadow() {}  // on the ground, below everything that stands
  virtual bool IsLying() const { return true; }
  virtual float Depth() const;  // larger values are farther away

  void OnEnable() override;
  void OnDisable() override;
  void OnRenew() override;
  RECORD(Renderer, queue, materials)

  // Sets the opacity of all renderers in queues from `from` to below `below`.
  static void Fade(int from, int below, float opacity);
  // All of these layers, a bit each. From queue 4000 on are those that nothing may hide: `behindThem` draws the rest.
  static void DrawAll(uint32_t layers, const std::function<void()>& behindThem);

 protected:
  Material::Drawing MaterialDrawing() const;

 private:
  Materials materials;
  std::unique_ptr<MaterialPropertyBlock> block;
  std::shared_ptr<Material> own;
};

// Heights are shown as distance up the screen: what falls from the sky comes from above.
constexpr float kHeightShown = 0.6f;
Vec3 Shown(Vec3 place);                   // flat on the ground, where it is drawn
bool MayBeSeen(Vec3 shown, float reach);  // whether the camera that draws now can see a thing of that reach

}  // namespace engine
