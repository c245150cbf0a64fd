#pragma once
#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/content/AssetRef.h"
#include "engine/core/Math.h"
#include "engine/draw/Batch.h"

namespace engine {

// Named values that change how a picture is drawn. A name that it doesn't know does nothing.
//
// A value has four places, from the strongest: one renderer's property block, its own copy of the material, the shared
// material, and the global values.
class Material {
 public:
  void SetFloat(std::string_view name, float value);
  float GetFloat(std::string_view name) const;  // the usual value when it was never set
  void SetColor(std::string_view name, const Color& value);
  Color GetColor(std::string_view name) const;  // white
  void SetTexture(std::string_view name, const AssetRef& picture);
  void SetSwitch(std::string_view name, bool value);
  void Clear() { *this = {}; }

  // All numbers and colors between a and b; a weight of 1 copies b.
  void Interpolate(const Material& a, const Material& b, float weight);

  static void SetGlobalFloat(std::string_view name, float value);
  static float GetGlobalFloat(std::string_view name);

  // What a picture needs of it, with the values of `over` on top.
  struct Drawing {
    Effect effect;
    Color tint;
    const AssetRef* picture = nullptr;  // instead of the renderer's own
  };
  Drawing ForDrawing(const Material* over) const;

 private:
  enum Float { HitEffect, HitEffectBlend, Saturation, GreyscaleBlend, Glow, FillPhase, HoloProgress, ShineRotate,
               ShineLocation, ShineWidth, ShineGlow, FloatCount };
  enum Tint { AlbedoColor, DetailColor, TintCount };

  static int FindFloat(std::string_view name);
  static int FindTint(std::string_view name);

  std::array<std::optional<float>, FloatCount> floats;
  std::array<std::optional<Color>, TintCount> tints;
  std::optional<AssetRef> texture;
  std::optional<bool> shines;
};
using MaterialPropertyBlock = Material;

}  // namespace engine
