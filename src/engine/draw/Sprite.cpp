#include "engine/draw/Sprite.h"

#include <glm/glm.hpp>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/Guard.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/data/Record.h"
#include "engine/draw/PackedPixels.h"

namespace engine {
namespace {

// The index that tools/atlas writes.
struct Entry {
  int first = 0, bytes = 0;  // position and length in the common file
  int pixels = 0;            // total of all its sizes
  int width = 0, height = 0, left = 0, top = 0, fullWidth = 0, fullHeight = 0;
  std::array<int, 4> border{};  // left, bottom, right, top
  RECORD(Entry, first, bytes, pixels, width, height, left, top, fullWidth, fullHeight, border)
};
struct Index {
  Map<std::string, Entry> pictures;
  RECORD(Index, pictures)
};

// Everything that is drawn looks its picture up in each frame, by a name that it doesn't own.
struct NameHash : std::hash<std::string_view> {
  using is_transparent = void;
};

struct Atlas {
  bool isLoaded = false;
  std::unordered_map<std::string, Sprite, NameHash, std::equal_to<>> sprites;
  Sprite white;
};

void Load(Atlas& atlas) {
  atlas.white.texture = std::make_shared<Texture>(1, 1, [] { return std::string_view("\xFF\xFF\xFF\xFF"); });
  const std::string folder = GAME_PICTURES;
  const std::optional<std::string> text = Files::Read(folder + "/index.json");
  if (!text) return;
  Index index;
  ReadJson(Json::Parse(*text), index);
  Files::Mapped file;  // read ahead by the system: no frame waits for a slow disk
  Guarded("the pictures", [&] { file = Files::Map(folder + "/pixels"); });
  for (const auto& [name, e] : index.pictures) {
    Sprite sprite;
    const auto read = [file, first = static_cast<size_t>(e.first), bytes = static_cast<size_t>(e.bytes),
                       count = static_cast<size_t>(e.pixels)] {
      // Each is on the graphics card when the next one is read. In the same memory, which the processor has at hand.
      static std::vector<uint32_t> pixels;
      if (pixels.size() < count) pixels.resize(count);
      PackedPixels::Unpack(file.bytes.substr(first, bytes), std::span(pixels).first(count));
      return std::string_view(reinterpret_cast<const char*>(pixels.data()), 4 * count);
    };
    sprite.texture = std::make_shared<Texture>(e.width, e.height, read, Texture::Kind::Picture);
    sprite.size = Vec2(e.fullWidth, e.fullHeight);
    sprite.low = Vec2(e.left, e.fullHeight - e.top - e.height) / sprite.size;
    sprite.high = Vec2(e.left + e.width, e.fullHeight - e.top) / sprite.size;
    sprite.borderLow = Vec2(e.border[0], e.border[1]);
    sprite.borderHigh = Vec2(e.border[2], e.border[3]);
    atlas.sprites.emplace(name, std::move(sprite));
  }
}

Atlas& Kept() {
  static Atlas atlas;
  return atlas;
}

Atlas& Get() {
  Atlas& atlas = Kept();
  if (!std::exchange(atlas.isLoaded, true)) Load(atlas);
  return atlas;
}

}  // namespace

IVec2 CountTiles(Vec2 area, Vec2 tile) {
  constexpr float kMost = 1000;
  const Vec2 count = glm::ceil(area / tile);
  const bool isSound = count.x > 0 && count.y > 0 && count.x <= kMost && count.y <= kMost;
  return isSound ? IVec2(count) : IVec2(0);
}

const Sprite* Sprites::Find(std::string_view name) {
  const auto& sprites = Get().sprites;
  const auto found = sprites.find(name);
  return found == sprites.end() ? nullptr : &found->second;
}

const Sprite& Sprites::White() { return Get().white; }
bool Sprites::Has(std::string_view name) { return Find(name); }

void Sprites::DropTextures() { Kept() = {}; }

}  // namespace engine
