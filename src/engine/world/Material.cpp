/*
 * Keeps a small, fixed set of named drawing values and turns them into the effect, tint and
 * picture that renderers draw with. Names are looked up in tables, and a value that was never set
 * stays an empty optional, which lets ForDrawing tell it from one set to its usual value.
 * ReadMaterial fills a material from a designer's file, and loaded materials are shared as const,
 * so a component that changes one goes through OwnCopy first.
 */
#include "engine/world/Material.h"

#include <algorithm>
#include <map>

#include "engine/content/Assets.h"
#include "engine/core/Static.h"

namespace engine {
namespace {

// The order must be that of the enum Float: FindFloat returns a place in this list, while
// ForDrawing reads the same array by the enum. A new name needs its place here, in kUsual and in
// the enum.
constexpr std::string_view kFloats[] = {"_HitEffect",     "_HitEffectBlend", "_Saturation",   "_GreyscaleBlend",
                                        "_Glow",          "_FillPhase",      "_HoloProgress", "_ShineRotate",
                                        "_ShineLocation", "_ShineWidth",     "_ShineGLow"};
constexpr float kUsual[] = {0, 0, 1, 0, 0, 0, 0, 0, 0, 0.1f, 0.5f};
constexpr std::string_view kTints[] = {"_AlbedoColor", "_DetailColor"};
constexpr std::string_view kTexture = "_AlbedoMap", kShine = "SHINE_ON";

// The transparent comparison lets a string_view be looked up without making a string of it.
Static<std::map<std::string, float, std::less<>>> globals;

template <size_t N>
int Find(const std::string_view (&names)[N], std::string_view name) {
  const auto found = std::find(std::begin(names), std::end(names), name);
  return found == std::end(names) ? -1 : static_cast<int>(found - names);
}

// Whoever is hit all the time must still be known: the white of a blow's first moment comes from his animator.
float HitLight(float effect) { return 0.25f * effect * effect; }

}  // namespace

// Stricter than the setters: they ignore an unknown name, but here it is an error, so that a
// misspelt name in a file is noticed.
std::shared_ptr<void> ReadMaterial(const std::string&, const Json& data) {
  const AssetReading reading;
  auto material = std::make_shared<Material>();
  for (const auto& [name, value] : data.AsObject()) {
    if (name == "kind") continue;
    json::At(name, [&material, &name = name, &value = value] {
      if (Material::FindFloat(name) >= 0) {
        material->SetFloat(name, static_cast<float>(value.AsNumber()));
      } else if (Material::FindTint(name) >= 0) {
        Color tint;
        ReadJson(value, tint);
        material->SetColor(name, tint);
      } else if (name == kTexture) {
        ReadJson(value, material->texture.emplace());
      } else if (name == kShine) {
        material->shines = value.AsBool();
      } else {
        throw JsonError("no material has such a value");
      }
    });
  }
  reading.ThrowFaults();
  return material;
}

namespace {
// Registers the reader while the program's globals are set up; the comma only gives the constant a
// value to hold.
const bool isKind = (Assets::AddKind({&typeid(Material), "Material", ReadMaterial}), true);
}

void ReadJson(const Json& from, std::shared_ptr<const Material>& material) {
  material = from.IsNull() ? nullptr : Assets::Load<Material>(from.AsText());
}
// Writes null, which the reader above takes for no material. The pointer alone doesn't tell which
// asset it came from.
void WriteJson(const std::shared_ptr<const Material>&, Json& to) { to = nullptr; }
void ReadJson(const Json& from, Materials& materials) {
  materials.clear();
  for (const Json& each : from.AsList()) ReadJson(each, materials.emplace_back());
}
void WriteJson(const Materials&, Json& to) { to = nullptr; }

// The two pointers are equal as long as the copy is in use. If another material has been put into
// `used` since, they differ and that one is copied anew, so earlier changes to the old copy don't
// carry over. Without a material the component gets an empty one.
Material& OwnCopy(std::shared_ptr<const Material>& used, std::shared_ptr<Material>& own) {
  if (!own || own != used) used = own = used ? std::make_shared<Material>(*used) : std::make_shared<Material>();
  return *own;
}

int Material::FindFloat(std::string_view name) { return Find(kFloats, name); }
int Material::FindTint(std::string_view name) { return Find(kTints, name); }

void Material::SetFloat(std::string_view name, float value) {
  if (const int index = FindFloat(name); index >= 0) floats[static_cast<size_t>(index)] = value;
}
float Material::GetFloat(std::string_view name) const {
  const int index = FindFloat(name);
  return index < 0 ? 0 : floats[static_cast<size_t>(index)].value_or(kUsual[index]);
}
void Material::SetColor(std::string_view name, const Color& value) {
  if (const int index = FindTint(name); index >= 0) tints[static_cast<size_t>(index)] = value;
}
Color Material::GetColor(std::string_view name) const {
  const int index = FindTint(name);
  return index < 0 ? Color() : tints[static_cast<size_t>(index)].value_or(Color());
}
void Material::SetTexture(std::string_view name, const AssetRef& picture) {
  if (name == kTexture) texture = picture;
}
void Material::SetSwitch(std::string_view name, bool value) {
  if (name == kShine) shines = value;
}

void Material::SetGlobalFloat(std::string_view name, float value) {
  const auto found = globals->find(name);
  // Looks first, so that a string is made only for a name that is new.
  if (found == globals->end()) {
    globals->emplace(name, value);
  } else {
    found->second = value;
  }
}
float Material::GetGlobalFloat(std::string_view name) {
  const auto found = globals->find(name);
  return found == globals->end() ? 0 : found->second;
}

// Each value is decided for itself: first `over`, which may be null, then this material, then the
// usual value. The offset comes from this material alone. The picture in the result points into
// one of the two materials, so it must not be used after they change or go.
Material::Drawing Material::ForDrawing(const Material* over) const {
  const auto value = [&](Float index) {
    const auto i = static_cast<size_t>(index);
    return over && over->floats[i] ? *over->floats[i] : floats[i].value_or(kUsual[i]);
  };
  const auto tint = [&](Tint index) {
    const auto i = static_cast<size_t>(index);
    return over && over->tints[i] ? *over->tints[i] : tints[i].value_or(Color());
  };
  Drawing drawing;
  // The strongest of the three wins instead of their sum. _HitEffect is weakened on the way: 1
  // gives a flash of only 0.25, while 1 in either of the others gives a full one.
  drawing.effect.flash = std::max({HitLight(value(HitEffect)), value(HitEffectBlend), value(FillPhase)});
  // Saturation is greyness the other way round: 0.3 gives 0.7. A saturation above 1 would be
  // negative here, but the usual blend of 0 keeps it at 0.
  drawing.effect.grey = std::max(1 - value(Saturation), value(GreyscaleBlend));
  drawing.effect.glow = value(Glow) / 100;
  // A switch set to false in `over` beats a true one here. The two other kinds of shine are still
  // tried then, rotation before holo.
  if (over && over->shines ? *over->shines : shines.value_or(false)) {
    drawing.effect.shinePlace = value(ShineLocation);
    drawing.effect.shineStrength = value(ShineGlow);
    drawing.effect.shineWidth = value(ShineWidth);
  } else if (const float turned = value(ShineRotate); turned > 0) {
    // Radians become a part of a full turn: 3.14 lies at 0.5.
    drawing.effect.shinePlace = turned / 6.28f;
    drawing.effect.shineStrength = 0.6f;
  } else if (const float holo = value(HoloProgress); holo > 0) {
    drawing.effect.shinePlace = holo / 5;
    drawing.effect.shineStrength = 0.6f;
  }
  drawing.tint = tint(AlbedoColor) * tint(DetailColor);
  drawing.offset = offset;
  drawing.picture = over && over->texture ? &*over->texture : texture ? &*texture : nullptr;
  return drawing;
}

}  // namespace engine
