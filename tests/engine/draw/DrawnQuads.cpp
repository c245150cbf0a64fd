/*
 * Catches what a callback adds to the batch and puts it into words. A collector takes the batch's
 * place while the callback runs; afterwards the gathered vertices are walked run by run, a run
 * being one texture with a count of vertices, and four vertices at a time become one line. Views
 * change apart from runs, so stretches, which hold from some run on, are followed alongside, and a
 * change of clip gets a line of its own. Picture names come from looking textures up among the
 * sprites.
 */
#include "engine/draw/DrawnQuads.h"

#include <tuple>
#include <unordered_map>

#include "engine/App.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/draw/Batch.h"

namespace engine {
namespace {

std::string Number(float value) {
  // A small negative value such as -0.04 is rounded to "-0.0"; writing "0.0" keeps the sign of a
  // rounding error out of the text.
  const std::string text = fmt::format("{:.1f}", value);
  return text == "-0.0" ? "0.0" : text;
}

std::string Hex(const std::array<uint8_t, 4>& color) {
  return fmt::format("#{:02x}{:02x}{:02x}{:02x}", color[0], color[1], color[2], color[3]);
}

std::string Points(std::initializer_list<Vec2> points, float scale = 1) {
  std::string text;
  for (const Vec2 point : points) text += fmt::format(" {} {}", Number(point.x * scale), Number(point.y * scale));
  return text;
}

template <class Vertex>
std::string LineOf(const Texture& texture, const Vertex* corners, const Batch::View& view) {
  Vec2 at[4];
  for (int i = 0; i < 4; i++) {
    const glm::vec4 place = view.toClip * glm::vec4(corners[i].position, 1);
    // After division by w the screen runs from -1 to 1; adding 1 and halving gives a share of its
    // size, so 0.5 lies at three quarters.
    at[i] = (Vec2(place) / place.w + Vec2(1)) / 2.0f * Screen::Size();
  }
  const bool isGlyph = texture.GetKind() == Texture::Kind::Distance;
  std::string text = isGlyph ? "letter" : DrawnQuads::NameOf(texture);
  // Level lower and upper edges and plumb sides, within 0.02 pixels in sum, let one corner and a
  // size tell the whole place.
  const bool isUpright = std::abs(at[0].y - at[1].y) + std::abs(at[3].y - at[2].y) + std::abs(at[0].x - at[3].x) +
                             std::abs(at[1].x - at[2].x) <
                         0.02f;
  text += isUpright ? " at" + Points({at[0]}) + " size" + Points({at[2] - at[0]})
                    : " corners" + Points({at[0], at[1], at[2], at[3]});
  const Vec2 uvs[] = {corners[0].uv, corners[1].uv, corners[2].uv, corners[3].uv};
  const bool isWhole = uvs[0] == Vec2(0, 1) && uvs[1] == Vec2(1) && uvs[2] == Vec2(1, 0) && uvs[3] == Vec2(0);
  if (!isGlyph && !isWhole) text += " part" + Points({uvs[0], uvs[1], uvs[2], uvs[3]}, 100);

  const auto &lower = corners[0].color, &upper = corners[3].color;
  const auto &effect = corners[0].effect, &shine = corners[0].shine;
  if (lower != upper) text += " from " + Hex(upper) + " to " + Hex(lower);
  if (lower == upper && lower != std::array<uint8_t, 4>{255, 255, 255, 255}) text += " " + Hex(lower);
  const char* const names[2][4] = {{"flash", "grey", "glow", "light"}, {"edge", "outline", "bold", "light"}};
  for (size_t i = 0; i < 4; i++)
    if (effect[i] > 0) text += fmt::format(" {} {}", names[isGlyph][i], effect[i]);
  if (isGlyph ? effect[1] > 0 || shine[2] > 0 : effect[0] > 0) text += " with " + Hex(corners[0].second);
  if (isGlyph && shine[2] > 0) text += fmt::format(" shadow {}", shine[2]);
  if (!isGlyph && shine[3] > 0) {
    text += fmt::format(" shine {} of {} as broad as {:.2f} across {} {} to {} {}", shine[3], shine[2],
                        corners[0].shineWidth, shine[0], shine[1], corners[2].shine[0], corners[2].shine[1]);
  }
  return text;
}

}  // namespace

// The batch's data are private. An explicit instantiation may name them all the same.
auto Opened();
template <auto... kMembers>
struct Opener {
  friend auto Opened() { return std::tuple(kMembers...); }
};
// Opened gets its body, and so its return type, from this instantiation, which must therefore
// stand before Of. The members come in the order in which Of unpacks them.
template struct Opener<&Batch::SetAside, &Batch::Kept::runs, &Batch::Kept::vertices>;

std::string DrawnQuads::Of(const std::function<void()>& draw) {
  const auto [setAside, runsOf, verticesOf] = Opened();
  // Starts with the batch's present view, which holds until the callback sets another.
  std::remove_pointer_t<decltype(setAside(nullptr))> drawn{.view = Batch::Now(), .quads = {}, .stretches = {}};
  auto* const outer = setAside(&drawn);
  draw();
  setAside(outer);
  const auto& runs = drawn.quads.*runsOf;
  const auto& vertices = drawn.quads.*verticesOf;
  std::string text;
  std::optional<Batch::Clip> clip;
  size_t stretch = 0, vertex = 0;
  // Moves on to the last stretch that begins at or before this run. Several may begin at the same
  // one: with first runs 0, 2, 2, 5, run 2 belongs to the third.
  for (size_t run = 0; run < runs.size(); run++) {
    while (stretch + 1 < drawn.stretches.size() && drawn.stretches[stretch + 1].firstRun <= run) stretch++;
    const Batch::View& view = drawn.stretches[stretch].view;
    if (view.clip != clip) {
      clip = view.clip;
      text += clip ? "cut to" + Points({clip->low, clip->high}) : "not cut";
      if (clip && clip->ends != SoftEnds())
        text += ", soft" + Points({clip->ends.low, clip->ends.high, clip->ends.fromLow, clip->ends.fromHigh});
      text += "\n";
    }
    const auto& [texture, size] = runs[run];
    for (const size_t end = vertex + size; vertex < end; vertex += 4)
      text += LineOf(*texture, &vertices[vertex], view) + "\n";
  }
  return text;
}

std::string DrawnQuads::OfFrame() { return Of(&App::Draw); }

std::string DrawnQuads::NameOf(const Texture& texture) {
  static std::vector<std::string> names;
  static std::unordered_map<const Texture*, std::string> known;
  if (&texture == Sprites::White().texture.get()) return "area";
  if (names.empty()) {
    const Json index = Json::Parse(Files::Read(GAME_PICTURES "/index.json").value());
    for (const auto& [name, entry] : index.Find("pictures")->AsObject()) names.push_back(name);
  }
  // Textures are loaded anew with a new window, and may get the address of another one.
  const auto found = known.find(&texture);
  const Sprite* named = found != known.end() ? Sprites::Find(found->second) : nullptr;
  // A remembered name counts only if its sprite still has this very texture; otherwise the whole
  // map is made anew. Where names share a texture, the last one wins.
  if (!named || named->texture.get() != &texture) {
    known.clear();
    for (const std::string& name : names) {
      if (const Sprite* each = Sprites::Find(name)) known[each->texture.get()] = name;
    }
  }
  return known.contains(&texture) ? known[&texture] : "made";
}

}  // namespace engine
