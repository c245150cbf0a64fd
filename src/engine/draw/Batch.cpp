/*
 * Gathers quads and draws them together, in one draw call where their textures and views allow it.
 * Add packs a quad into four vertices and appends it to runs of one texture; a changed matrix or
 * clip first makes Flush draw what was gathered before. Flush lets Fading draw its pages, then
 * Draw gives each run a page or texture unit through Place and hands stretches of vertices to
 * Send, which issues the draw calls. While an Aside is set, quads and views are collected there
 * instead. Everything shares one static state.
 */
#include "engine/draw/Batch.h"

#include <epoxy/gl.h>

#include <array>
#include <cstddef>
#include <glm/gtc/type_ptr.hpp>
#include <utility>

#include "engine/core/Error.h"
#include "engine/data/Files.h"
#include "engine/data/Numbers.h"
#include "engine/draw/Fading.h"
#include "engine/draw/Png.h"
#include "engine/draw/Window.h"
#include "engine/world/Screen.h"

namespace engine {
namespace {

constexpr int kPictures = 0, kGlyphs = 1, kOthers = 2;  // units of the graphics card
// Must match the size of `others` in the fragment shader and the cases in its Picture().
constexpr size_t kMostOthers = 4;
constexpr size_t kFirstOther = 256;  // for textures by themselves; smaller numbers are layers of pages
// 4 * 8192 is 32768 vertices, so the highest index, 32767, fits into 16 bits.
constexpr size_t kMostQuads = 8192, kMostVertices = 4 * kMostQuads;  // of a draw call

// The locations are those that OpenCard gives to the fields of a vertex.
constexpr const char* kVertexShader = R"(#version 300 es
uniform mat4 toClip;
layout(location=0) in vec3 position;
layout(location=1) in vec2 uv;
layout(location=2) in vec4 color;
layout(location=3) in vec4 second;
layout(location=4) in vec4 effect;
layout(location=5) in vec2 unit;  // page or texture, width of the shine
layout(location=6) in vec4 shine;
out vec2 vUv;
out vec4 vColor;
out vec4 vSecond;
out vec4 vEffect;
out vec4 vShine;
flat out vec2 vUnit;
void main() {
  gl_Position = toClip * vec4(position, 1.0);
  vUv = uv;
  vColor = color;
  vSecond = second;
  vEffect = effect;
  vShine = shine;
  vUnit = unit;
})";

// The shader's text repeats both numbers as REACH and SHADOW, so a change in Texture must be made
// there too.
static_assert(Texture::kReach == 14 && Texture::kShadow == 12);
// Colors are premultiplied by alpha. A fraction in vUnit.x marks a glyph: layer 3 arrives as 3.5,
// and floor gives 3 again. Lowering only the alpha at the end of DrawWhole leaves more of the
// background, so at light 1 the color is purely added. The soft ends scale all four channels,
// which fades without darkening.
constexpr const char* kFragmentShader = R"(#version 300 es
precision highp float;
precision mediump sampler2DArray;
const float REACH = 14.0, SHADOW = 12.0;
uniform sampler2DArray pictures, glyphs;
uniform sampler2D others[4];
uniform vec4 ends, softness;  // left, lower, right, upper
in vec2 vUv;
in vec4 vColor;
in vec4 vSecond;
in vec4 vEffect;
in vec4 vShine;
flat in vec2 vUnit;
out vec4 result;

// Software rendering pays for each texture access of a pixel: there are as few as possible.
vec4 Picture() {
  int place = int(vUnit.x);
  if (place < 256) return texture(pictures, vec3(vUv, vUnit.x));
  if (place == 256) return texture(others[0], vUv);
  if (place == 257) return texture(others[1], vUv);
  if (place == 258) return texture(others[2], vUv);
  return texture(others[3], vUv);
}

float Distance(float above) { return texture(glyphs, vec3(vUv.x, vUv.y - above / vUnit.y, floor(vUnit.x))).r; }

void DrawWhole() {
  vec2 across = dFdx(vUv), down = dFdy(vUv);
  if (fract(vUnit.x) > 0.25) {  // a glyph: 0.5 is its edge
    float here = Distance(0.0);
    float soft = 0.5 * vUnit.y * sqrt(dot(across, across) + dot(down, down)) / (2.0 * REACH);
    float edge = 0.5 - vEffect.z * 0.5;
    float inside = smoothstep(edge - soft, edge + soft, here);
    vec4 fill = vec4(vColor.rgb, 1.0) * vColor.a;
    if (vEffect.x > 0.0) {
      float above = Distance(3.5);
      fill.rgb = mix(fill.rgb, vec3(fill.a), vEffect.x * smoothstep(edge + soft, edge - soft, above));
    }
    result = fill * inside;
    if (vEffect.y + vShine.z > 0.0) {
      float nearest = max(here, Distance(vShine.z * SHADOW));
      edge -= vEffect.y * 0.5;
      result = mix(vec4(vSecond.rgb, 1.0) * vSecond.a * smoothstep(edge - soft, edge + soft, nearest), fill, inside);
    }
    result.a *= 1.0 - vEffect.w;
    return;
  }
  vec4 texel = Picture();
  vec4 color = texel * vec4(vColor.rgb * vColor.a, vColor.a);
  float luma = dot(color.rgb, vec3(0.3, 0.59, 0.11));
  color.rgb = mix(color.rgb, vec3(luma), vEffect.y);
  float drawn = max(texel.r, max(texel.g, texel.b)) / max(texel.a, 0.01);
  color.rgb = mix(color.rgb, vSecond.rgb * color.a, vEffect.x * smoothstep(0.2, 0.42, drawn));  // rims stay dark
  color.rgb += color.rgb * vEffect.z;
  float band = abs((vShine.x + vShine.y * 0.4) / 1.4 * 0.7 + 0.15 - vShine.z);
  float fill = smoothstep(0.15, 0.5, max(color.r, max(color.g, color.b)));  // dark rims stay dark
  color.rgb += color.a * vShine.w * fill * smoothstep(vUnit.y, 0.0, band);
  result = vec4(color.rgb, color.a * (1.0 - vEffect.w));
}

void main() {
  DrawWhole();
  vec4 seen = smoothstep(0.0, 1.0, vec4(gl_FragCoord.xy - ends.xy, ends.zw - gl_FragCoord.xy) * softness);
  result *= seen.x * seen.y * seen.z * seen.w;
})";

struct Card {
  GLuint program = 0, vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
  GLint toClip = -1, ends = -1, softness = -1;
};

GLuint Compile(GLenum kind, const char* text) {
  const GLuint shader = glCreateShader(kind);
  glShaderSource(shader, 1, &text, nullptr);
  glCompileShader(shader);
  GLint good = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
  if (good) return shader;
  char log[1024];
  glGetShaderInfoLog(shader, sizeof(log), nullptr, log);
  throw Error(std::string("a shader doesn't compile: ") + log);
}

// A template because Batch::Vertex is private: code outside the class can't name it, so Send
// passes it in.
template <class Vertex>
Card OpenCard() {
  Card card;
  card.program = glCreateProgram();
  glAttachShader(card.program, Compile(GL_VERTEX_SHADER, kVertexShader));
  glAttachShader(card.program, Compile(GL_FRAGMENT_SHADER, kFragmentShader));
  glLinkProgram(card.program);
  // glUniform1i writes to the program in use, so this comes before the samplers get their units.
  glUseProgram(card.program);
  card.toClip = glGetUniformLocation(card.program, "toClip");
  card.ends = glGetUniformLocation(card.program, "ends");
  card.softness = glGetUniformLocation(card.program, "softness");
  glUniform1i(glGetUniformLocation(card.program, "pictures"), kPictures);
  glUniform1i(glGetUniformLocation(card.program, "glyphs"), kGlyphs);
  for (int i = 0; i < static_cast<int>(kMostOthers); i++) {
    glUniform1i(glGetUniformLocation(card.program, ("others[" + std::to_string(i) + "]").c_str()), kOthers + i);
  }

  glGenVertexArrays(1, &card.vertexArray);
  glBindVertexArray(card.vertexArray);
  glGenBuffers(1, &card.vertexBuffer);
  glBindBuffer(GL_ARRAY_BUFFER, card.vertexBuffer);
  // The vertex array remembers the buffer that is bound during this call, so both must be bound
  // before. `offset` counts bytes within a Vertex.
  const auto attribute = [](GLuint index, GLint size, GLenum type, GLboolean normalized, size_t offset) {
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, size, type, normalized, sizeof(Vertex), reinterpret_cast<const void*>(offset));
  };
  attribute(0, 3, GL_FLOAT, GL_FALSE, offsetof(Vertex, position));
  attribute(1, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, uv));
  attribute(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, color));
  attribute(3, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, second));
  attribute(4, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, effect));
  attribute(5, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, unit));
  attribute(6, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, shine));

  std::vector<uint16_t> indices;
  for (size_t i = 0; i < kMostQuads; i++) {
    // Two triangles for each quad: quad 1 gets 4, 5, 6 and 4, 6, 7. The indices can stay the same
    // because the vertices of each draw call start at 0.
    for (const size_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(static_cast<uint16_t>(i * 4 + corner));
  }
  glGenBuffers(1, &card.indexBuffer);
  // The vertex array, still bound, remembers this binding, so Send needn't repeat it.
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, card.indexBuffer);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices.size() * 2), indices.data(), GL_STATIC_DRAW);
  glEnable(GL_BLEND);
  // For premultiplied colors: the source is added whole, and the background keeps what the
  // source's alpha leaves of it.
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  return card;
}

// Turns 0 to 1 into a byte. What is no number becomes 0.
uint8_t Byte(float part) { return static_cast<uint8_t>(LimitPart(part) * 255 + 0.5f); }
std::array<uint8_t, 4> Bytes(const Color& c) { return {Byte(c.r), Byte(c.g), Byte(c.b), Byte(c.a)}; }

void ApplyClip(const Screen::Area& area, const std::optional<Batch::Clip>& clip) {
  if (!clip) {
    glScissor(area.x, area.y, area.width, area.height);
    return;
  }
  const float scale = static_cast<float>(area.width) / Screen::kWidth;
  const Vec2 size(area.width, area.height);  // a picture that is drawn to may be taller than the screen
  // Clamping keeps a clip from reaching into the window beside the area.
  const Vec2 low = glm::clamp(clip->low * scale, Vec2(0), size), high = glm::clamp(clip->high * scale, Vec2(0), size);
  const auto whole = [](float value) { return static_cast<int>(std::lround(value)); };
  // Both edges are rounded, not the width, so that clips which touch share a pixel edge: 10.4 to
  // 20.6 starts at 10 and is 11 wide. Crossed edges give 0, as glScissor refuses negative sizes.
  glScissor(area.x + whole(low.x), area.y + whole(low.y), std::max(0, whole(high.x) - whole(low.x)),
            std::max(0, whole(high.y) - whole(low.y)));
}

// Sends the shader the edges in pixels of the target, as gl_FragCoord counts them, and one over
// the width of each soft stretch. With 20 units at scale 2 the softness is 1/40, so a pixel 20
// inside the edge is half visible.
void ApplyEnds(const Card& card, const Screen::Area& area, const SoftEnds& ends) {
  const float scale = static_cast<float>(area.width) / Screen::kWidth;
  const Vec2 corner(area.x, area.y);
  // An axis without a soft end keeps an edge so far away that the shader's smoothstep gives 1.
  // This also avoids dividing by a width of 0.
  glm::vec4 edges(-1e6f, -1e6f, 1e6f, 1e6f), softness(1);
  for (int axis = 0; axis < 2; axis++) {
    if (ends.fromLow[axis] > 0) {
      edges[axis] = corner[axis] + ends.low[axis] * scale;
      softness[axis] = 1 / (ends.fromLow[axis] * scale);
    }
    if (ends.fromHigh[axis] > 0) {
      edges[axis + 2] = corner[axis] + ends.high[axis] * scale;
      softness[axis + 2] = 1 / (ends.fromHigh[axis] * scale);
    }
  }
  glUniform4fv(card.ends, 1, glm::value_ptr(edges));
  glUniform4fv(card.softness, 1, glm::value_ptr(softness));
}

}  // namespace

struct Batch::State {
  std::optional<Card> card;
  Kept gathered, waiting;              // to be drawn next, and while something else is drawn first
  std::vector<const Texture*> others;  // in this draw call, that lie on no page
  // Neither this nor `aside` is owned: what they point to must live as long as it is set.
  Kept* keeping = nullptr;
  Aside* aside = nullptr;
  View view;
  int drawCalls = 0;

  // Changes how quads are drawn; those added before keep the old way.
  template <class T>
  void Change(T View::* part, const T& value) {
    // An aside draws nothing yet: the change only makes the next quads start a new stretch.
    if (aside) {
      aside->view.*part = value;
      aside->isNewView = true;
    } else if (view.*part != value) {
      // Must come before the assignment, since Send draws with the view it finds in the state.
      Flush();
      view.*part = value;
    }
  }
};
Batch::State Batch::state;

void Batch::Begin(const glm::mat4& toClip) { state.Change(&View::toClip, toClip); }
void Batch::SetClip(const std::optional<Clip>& clip) { state.Change(&View::clip, clip); }

const Batch::View& Batch::Now() { return state.aside ? state.aside->view : state.view; }

// The caller gets the previous one so that it can put it back, which lets asides nest.
Batch::Aside* Batch::SetAside(Aside* aside) { return std::exchange(state.aside, aside); }

void Batch::Aside::BeginStretch() {
  // Runs before quads are appended, because it notes where they will start. Several changes of
  // view with nothing drawn in between become one stretch.
  if (isNewView) stretches.push_back({view, quads.runs.size(), quads.vertices.size()});
  isNewView = false;
}

void Batch::Add(const Texture& texture, const Quad& quad, const Color& upper, const Color& lower,
                const Effect& effect) {
  const bool isGlyph = texture.GetKind() == Texture::Kind::Distance;
  Vertex vertex{.second = Bytes(effect.second)};
  // The same bytes mean different things for glyphs and pictures, and the shader tells them apart
  // by the half in `unit`. Lengths are stored as parts of their maximum: an outline of 7 with a
  // reach of 14 is 0.5, which becomes byte 128.
  if (isGlyph) {
    vertex.effect = {Byte(effect.upperEdge), Byte(effect.outline / Texture::kReach),
                     Byte(effect.bold / Texture::kReach), Byte(effect.light)};
    vertex.shine[2] = Byte(effect.shadow / Texture::kShadow);
    vertex.unit = 0.5f;
    vertex.shineWidth = static_cast<float>(texture.Width());
  } else {
    vertex.effect = {Byte(effect.flash), Byte(effect.grey), Byte(effect.glow), Byte(effect.light)};
    vertex.shine = {0, 0, Byte(effect.shinePlace), Byte(effect.shineStrength)};
    vertex.shineWidth = effect.shineWidth;
  }
  const std::array<uint8_t, 4> colors[] = {Bytes(lower), Bytes(upper)};
  Vertex packed[4];
  for (size_t i = 0; i < 4; i++) {
    // Corners 0 and 1 are the lower ones, 2 and 3 the upper ones.
    vertex.color = colors[i / 2];
    vertex.position = quad.corners[i];
    vertex.uv = quad.uvs[i];
    vertex.shine[0] = Byte(i == 1 || i == 2 ? quad.partHigh.x : quad.partLow.x);
    vertex.shine[1] = Byte(i >= 2 ? quad.partHigh.y : quad.partLow.y);
    packed[i] = vertex;
  }
  if (state.aside) {
    state.aside->BeginStretch();
    // A run may not reach back over the start of the stretch, or its later quads would be drawn in
    // the older view.
    state.aside->quads.Append(texture, packed, state.aside->stretches.back().firstRun);
  } else {
    state.gathered.Append(texture, packed);
  }
  // Recorded before Place changes anything, so the uvs are still those of the texture and the
  // recording stays valid when its page changes.
  if (state.keeping) state.keeping->Append(texture, packed);
}

void Batch::Kept::Append(const Texture& texture, std::span<const Vertex> quads, size_t firstRun) {
  // A run ends at another texture, at the start of a stretch, or when it would outgrow a draw
  // call. Draw relies on the last: each run fits into a call by itself. The run shares ownership
  // of its texture, which therefore lives until it is drawn.
  const bool goesOn = runs.size() > firstRun && runs.back().texture.get() == &texture &&
                      runs.back().size + quads.size() <= kMostVertices;
  if (!goesOn) runs.push_back({texture.shared_from_this(), 0});
  runs.back().size += quads.size();
  vertices.insert(vertices.end(), quads.begin(), quads.end());
}

void Batch::Add(const Kept& kept) {
  if (!state.aside) return Add(kept, 0, kept.runs.size(), 0);
  state.aside->BeginStretch();
  Kept& quads = state.aside->quads;
  // Copied as separate runs, not joined to the one before, so the start of the stretch stays a
  // start of a run.
  quads.runs.insert(quads.runs.end(), kept.runs.begin(), kept.runs.end());
  quads.vertices.insert(quads.vertices.end(), kept.vertices.begin(), kept.vertices.end());
}

void Batch::Add(const Kept& kept, size_t firstRun, size_t lastRun, size_t firstVertex) {
  // Runs know only their sizes, so `firstVertex` must be where the vertices of `firstRun` begin.
  std::span<const Vertex> quads = std::span(kept.vertices).subspan(firstVertex);
  for (size_t i = firstRun; i < lastRun; i++) {
    state.gathered.Append(*kept.runs[i].texture, quads.first(kept.runs[i].size));
    quads = quads.subspan(kept.runs[i].size);
  }
}

Batch::Keeping::Keeping(Kept& kept) {
  kept.Clear();
  state.keeping = &kept;
}
Batch::Keeping::~Keeping() { state.keeping = nullptr; }

void Batch::Flush() {
  if (Fading::IsWaiting()) {
    // DrawPages gathers and flushes quads of its own. Those from before step aside meanwhile,
    // since they may show the very pages that are drawn now.
    std::swap(state.gathered, state.waiting);
    Fading::DrawPages();
    std::swap(state.gathered, state.waiting);
  }
  Draw();
  state.gathered.Clear();
  // Only after Draw, as the quads just drawn may show these pages.
  Fading::FreePages();
}

// With one call as long as everything has its place on the graphics card.
void Batch::Draw() {
  const std::span<Vertex> all = state.gathered.vertices;
  // Vertices from `first` to `end` have their places but are not yet sent.
  size_t first = 0, end = 0;
  for (const auto& [texture, size] : state.gathered.runs) {
    const std::span<Vertex> quads = all.subspan(end, size);
    // The size is checked first, because Place changes the vertices and must succeed just once for
    // each run; where it returns false it has changed nothing. With five textures by themselves
    // the fifth finds no unit, the first four are sent, and it then gets 256.
    if (end + size - first > kMostVertices || !Place(*texture, quads)) {
      Send(all.subspan(first, end - first));
      first = end;
      Place(*texture, quads);
    }
    end += size;
  }
  Send(all.subspan(first));
}

// Tells the quads where their texture lies. False when there is no room for it before others are drawn.
bool Batch::Place(const Texture& texture, std::span<Vertex> quads) {
  size_t unit = 0;
  if (texture.GetKind() == Texture::Kind::Picture) {
    const PicturePages::Place* place = texture.OnPage();
    if (!place) return false;
    unit = static_cast<size_t>(place->page);
    // From the whole texture to its part of the page: with low 0.25 and size 0.5, a uv of 1
    // becomes 0.75.
    for (Vertex& vertex : quads) vertex.uv = place->low + vertex.uv * place->size;
  } else if (texture.GetKind() == Texture::Kind::Distance) {
    unit = static_cast<size_t>(texture.Layer());
  } else {
    auto other = std::ranges::find(state.others, &texture);
    if (other == state.others.end()) {
      if (state.others.size() == kMostOthers) return false;
      other = state.others.insert(other, &texture);
    }
    unit = kFirstOther + static_cast<size_t>(other - state.others.begin());
  }
  // Added, not assigned, to keep the half that marks a glyph.
  for (Vertex& vertex : quads) vertex.unit += static_cast<float>(unit);
  return true;
}

void Batch::Send(std::span<const Vertex> quads) {
  // Without a window nothing is drawn, but the units are still given up below, so Draw goes on as
  // usual.
  if (!quads.empty() && Window::IsOpen()) {
    if (!state.card) state.card = OpenCard<Vertex>();
    ApplyClip(state.view.area, state.view.clip);
    glUseProgram(state.card->program);
    glUniformMatrix4fv(state.card->toClip, 1, GL_FALSE, glm::value_ptr(state.view.toClip));
    // Sent even without a clip, since uniforms keep their values and old soft ends would stay.
    ApplyEnds(*state.card, state.view.area, state.view.clip ? state.view.clip->ends : SoftEnds());
    for (const auto& [unit, pages] :
         {std::pair(kPictures, PicturePages::Handle()), {kGlyphs, Texture::GlyphsHandle()}}) {
      glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
      glBindTexture(GL_TEXTURE_2D_ARRAY, pages);
    }
    // Where there is none, nothing old stays bound: a driver may build the shader anew for each mixture.
    for (size_t i = 0; i < kMostOthers; i++) {
      glActiveTexture(GL_TEXTURE0 + kOthers + static_cast<GLenum>(i));
      glBindTexture(GL_TEXTURE_2D, i < state.others.size() ? state.others[i]->Handle() : 0);
    }
    glActiveTexture(GL_TEXTURE0);
    glBindVertexArray(state.card->vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, state.card->vertexBuffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(quads.size_bytes()), quads.data(), GL_STREAM_DRAW);
    // Six indices for four vertices: 8 vertices take 12.
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(quads.size() / 4 * 6), GL_UNSIGNED_SHORT, nullptr);
    state.drawCalls++;
  }
  state.others.clear();
  PicturePages::Release();
}

void Batch::SetArea(const Screen::Area& area) {
  // Unlike Change this doesn't flush, so quads gathered for the old area must be drawn before.
  state.view.area = area;
  if (Window::IsOpen()) glViewport(area.x, area.y, area.width, area.height);
}

void Batch::BeginFrame(const Color& background) {
  state.drawCalls = 0;
  state.gathered.Clear();  // drops what was drawn outside of a frame
  state.view.clip.reset();
  const Screen::Area area = Screen::InWindow();
  SetArea(area);
  if (!Window::IsOpen()) return;
  // The first clearing blackens the whole window, the second fills only the screen's part, so the
  // rest stays black. The scissor test then remains on, as ApplyClip needs it.
  glDisable(GL_SCISSOR_TEST);
  glClearColor(0, 0, 0, 1);
  glClear(GL_COLOR_BUFFER_BIT);
  glEnable(GL_SCISSOR_TEST);
  glScissor(area.x, area.y, area.width, area.height);
  glClearColor(background.r, background.g, background.b, 1);
  glClear(GL_COLOR_BUFFER_BIT);
}

int Batch::DrawCalls() { return state.drawCalls; }

// Reads what is already drawn; quads still gathered are missing until Flush. OpenGL gives the
// lowest row first, so the rows are copied in reverse.
std::vector<uint32_t> Batch::ReadPixels(int& width, int& height) {
  const Screen::Area area = Screen::InWindow();
  width = area.width;
  height = area.height;
  std::vector<uint32_t> rows(static_cast<size_t>(width * height)), pixels;
  glReadPixels(area.x, area.y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, rows.data());
  for (int y = height; y-- > 0;) {
    pixels.insert(pixels.end(), rows.begin() + static_cast<ptrdiff_t>(y) * width,
                  rows.begin() + static_cast<ptrdiff_t>(y + 1) * width);
  }
  for (uint32_t& pixel : pixels) pixel |= 0xFF000000;
  return pixels;
}

void Batch::SavePicture(const std::string& path) {
  int width, height;
  const std::vector<uint32_t> pixels = ReadPixels(width, height);
  Files::Write(path, EncodePng(pixels, width, height));
}

void Batch::Close() {
  Fading::Close();
  // Also forgets the card, so a later draw call would make a new one.
  state = {};
}

}  // namespace engine
