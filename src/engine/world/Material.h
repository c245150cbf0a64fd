#pragma once
#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/AssetRef.h"
#include "engine/core/Math.h"
#include "engine/core/Memory.h"
#include "engine/draw/Batch.h"

namespace engine {

class Json;

// Named values that change how a picture is drawn. A name that it doesn't know does nothing.
//
// A value has four places, from the strongest: one renderer's property block, its own copy of the material, the shared
// material, and the global values.
//
// Designers' files name what they set: { "kind": "Material", "_Glow": 20, "_AlbedoColor": "gold", "SHINE_ON": true }.
class Material : public Pooled {
 public:
  void SetFloat(std::string_view name, float value);
  float GetFloat(std::string_view name) const;  // the usual value when it was never set
  void SetColor(std::string_view name, const Color& value);
  Color GetColor(std::string_view name) const;  // white when it was never set
  void SetTexture(std::string_view name, const AssetRef& picture);
  void SetSwitch(std::string_view name, bool value);
  // Moves the main texture, in its own sizes, where it repeats.
  void SetTextureOffset(Vec2 value) { offset = value; }
  Vec2 TextureOffset() const { return offset; }
  void Clear() { *this = {}; }

  static void SetGlobalFloat(std::string_view name, float value);
  static float GetGlobalFloat(std::string_view name);

  // The values that a picture is drawn with; those of `over` win.
  struct Drawing {
    Effect effect;
    Color tint;
    const AssetRef* picture = nullptr;  // replaces the renderer's own picture
    Vec2 offset{0};
  };
  Drawing ForDrawing(const Material* over) const;

 private:
  enum Float {
    HitEffect,
    HitEffectBlend,
    Saturation,
    GreyscaleBlend,
    Glow,
    FillPhase,
    HoloProgress,
    ShineRotate,
    ShineLocation,
    ShineWidth,
    ShineGlow,
    FloatCount
  };
  enum Tint { AlbedoColor, DetailColor, TintCount };

  friend std::shared_ptr<void> ReadMaterial(const std::string& path, const Json& data);
  static int FindFloat(std::string_view name);
  static int FindTint(std::string_view name);

  std::array<std::optional<float>, FloatCount> floats;
  std::array<std::optional<Color>, TintCount> tints;
  std::optional<AssetRef> texture;
  std::optional<bool> shines;
  Vec2 offset{0};
};
using MaterialPropertyBlock = Material;

using Materials = std::vector<std::shared_ptr<const Material>>;

// The material that a component uses, made its own on the first call: assets and other users stay as they are.
Material& OwnCopy(std::shared_ptr<const Material>& used, std::shared_ptr<Material>& own);

// Templates name a component's material by its asset.
void ReadJson(const Json& from, std::shared_ptr<const Material>& material);
void WriteJson(const std::shared_ptr<const Material>& material, Json& to);
void ReadJson(const Json& from, Materials& materials);
void WriteJson(const Materials& materials, Json& to);

}  // namespace engine
