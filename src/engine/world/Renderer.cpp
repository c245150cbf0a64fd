/*
 * Keeps a list of the enabled renderers and draws them in the order of one sortable number each.
 * OnEnable and OnDisable maintain the list; DrawAll picks the wanted layers, sorts by key and
 * draws group by group, shadows before bodies. MaterialDrawing combines a renderer's first
 * material, its property block and the fades that cover its queue.
 */
#include "engine/world/Renderer.h"

#include <algorithm>
#include <span>

#include "engine/core/Crowd.h"
#include "engine/core/Guard.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Static.h"
#include "engine/draw/Batch.h"

namespace engine {
namespace {

Static<FreeListVector<Renderer*>> renderers;

struct Faded {
  int from, below;
  float opacity;
};
Static<std::vector<Faded>> faded;

struct Entry {
  uint64_t key;
  Renderer* renderer;
};

// Queue, then lying before standing, then depth, then the order of switching on.
uint64_t KeyOf(const Renderer& renderer, size_t index) {
  // Held to 15 bits, the room above bit 49; a negative queue sorts like 0.
  const auto queue = static_cast<uint64_t>(std::clamp(renderer.queue, 0, 0x7FFF));
  const float depth = renderer.IsLying() ? 0 : renderer.Depth();
  // Farther means smaller, so it is drawn first: depth 10 gives 4194304 - 640, depth 2 gives
  // 4194304 - 128. The offset keeps negative depths in order too; beyond 65536 units either way
  // all count the same.
  const auto order =
      static_cast<uint64_t>(std::clamp(static_cast<int64_t>(depth * -64) + (1 << 22), int64_t{0}, int64_t{1 << 23}));
  return queue << 49 | static_cast<uint64_t>(!renderer.IsLying()) << 48 | order << 20 | (index & 0xFFFFF);
}

}  // namespace

// A negative z is height: a thing at y 5 with z -2 is drawn at y 6.2.
Vec3 Shown(Vec3 place) { return {place.x, place.y - place.z * kHeightShown, 0}; }

// Compares with w instead of dividing by it, so that a place behind the camera does not flip into
// view. Only the four sides are tested, not near and far.
bool MayBeSeen(Vec3 shown, float reach) {
  const glm::mat4& toClip = Batch::Now().toClip;
  const glm::vec4 place = toClip * glm::vec4(shown, 1);
  const auto isNear = [&](int axis) {  // how far it reaches sideways, and how much closer to the camera that brings it
    const float across = std::abs(toClip[0][axis]) + std::abs(toClip[1][axis]);
    const float closer = std::abs(toClip[0][3]) + std::abs(toClip[1][3]);
    return std::abs(place[axis]) <= place.w + reach * (across + closer);
  };
  return isNear(0) && isNear(1);
}

void Renderer::OnEnable() { renderers->push_back(this); }
void Renderer::OnDisable() { std::erase(*renderers, this); }

float Renderer::Depth() const { return Object().Position().y; }

Material& Renderer::OwnMaterial() {
  // The first slot has to exist before it can be filled with the own copy.
  if (materials.empty()) materials.emplace_back();
  return OwnCopy(materials[0], own);
}

void Renderer::GetPropertyBlock(MaterialPropertyBlock& value) const {
  value = block ? *block : MaterialPropertyBlock();
}

void Renderer::OnRenew() {
  if (block) *block = MaterialPropertyBlock();  // who died lit must not light up the next one
}

void Renderer::SetPropertyBlock(const MaterialPropertyBlock& value) {
  if (!block) block = std::make_unique<MaterialPropertyBlock>();
  *block = value;
}

Material::Drawing Renderer::MaterialDrawing() const {
  static const Material plain;
  const Material& material = materials.empty() || !materials[0] ? plain : *materials[0];
  Material::Drawing drawing = material.ForDrawing(block.get());
  // Fades that overlap multiply: two of 0.5 leave a quarter of the alpha.
  for (const Faded& each : *faded) {
    if (queue >= each.from && queue < each.below) drawing.tint.a *= each.opacity;
  }
  return drawing;
}

void Renderer::Fade(int from, int below, float opacity) {
  // A fade is known by its `from` alone: a new one replaces the old even if `below` differs, and
  // an opacity of 1 just removes it.
  std::erase_if(*faded, [from](const Faded& each) { return each.from == from; });
  if (opacity < 1) faded->push_back({from, below, opacity});
}

void Renderer::DrawAll(uint32_t layers, const std::function<void()>& behindThem) {
  constexpr int kCrowd = 3000, kFront = 4000;
  static FreeListVector<Entry> entries;
  entries.clear();
  size_t index = 0;
  ForCrowd(
      *renderers, [](const Renderer* renderer) { Fetch(&renderer->Object(), 2); },
      [&](Renderer* renderer) {
        if (layers >> renderer->Object().layer & 1) entries.push_back({KeyOf(*renderer, index), renderer});
        // Counts renderers of other layers too, so that ties are broken the same way whichever
        // layers are drawn.
        index++;
      });
  std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) { return a.key < b.key; });
  const auto drawAll = [](std::span<const Entry> all, const char* name, void (Renderer::*draw)()) {
    ForCrowd(
        all, [](const Entry& each) { Fetch(each.renderer, 6); },
        [](const Entry& each) { Fetch(&each.renderer->Object(), 3); },
        [&](const Entry& each) { Guarded(*each.renderer, name, [&] { (each.renderer->*draw)(); }); });
  };
  // The queue fills the top bits of the key, so the shifted number alone finds the first entry of
  // that queue or a later one.
  const auto first = [](int queue) {
    return std::ranges::lower_bound(entries, static_cast<uint64_t>(queue) << 49, {}, &Entry::key);
  };
  std::span<const Entry> crowd(first(kCrowd), first(kFront));
  bool isBehind = true;
  for (std::span<const Entry> left = entries; !left.empty();) {
    // Pictures of one queue that all lie or all stand.
    const uint64_t group = left.front().key >> 48;
    // Queue 3000 gives group 6000 for what lies and 6001 for what stands; the lowest bit tells
    // them apart below.
    const auto end = std::ranges::find_if(left, [&](const Entry& each) { return each.key >> 48 != group; });
    const auto those = left.first(static_cast<size_t>(end - left.begin()));
    const int queue = those.front().renderer->queue;
    if (isBehind && queue >= kFront) behindThem(), isBehind = false;
    if (group & 1) {  // the shadow of somebody drawn above the crowd still lies below it
      const bool isInCrowd = queue >= kCrowd && queue < kFront;
      // The first standing group of the crowd draws the shadows of the whole crowd and leaves the
      // span empty, so that its later groups draw none again. With standing pictures in 3000 and
      // 3100, both shadows come before the first body.
      drawAll(isInCrowd ? std::exchange(crowd, {}) : those, "DrawShadow", &Renderer::DrawShadow);
    }
    drawAll(those, "Draw", &Renderer::Draw);
    left = left.subspan(those.size());
  }
  // Nothing from queue 4000 on was there to trigger it in the loop.
  if (isBehind) behindThem();
}

}  // namespace engine
