#include "engine/debug/Overlay.h"

#include <imgui.h>
#include <imgui_internal.h>

#include <glm/glm.hpp>

#include "engine/core/Scene.h"
#include "engine/core/Static.h"
#include "engine/core/Time.h"
#include "engine/draw/Batch.h"
#include "engine/ui/Canvas.h"
#include "engine/world/Pointer.h"
#include "engine/world/Screen.h"

namespace engine {
namespace {

constexpr float kFontSize = 26;  // twice what the built-in font was drawn for
constexpr int kOnTop = 40'000;

struct State {
  Event<> onDraw;
  Ref<Overlay> overlay;
  std::vector<InputField::Key> pressed;  // since the last frame
};
Static<State> state;

// From the window system's y, which grows downwards.
Vec2 Turned(Vec2 point) { return {point.x, Screen::Size().y - point.y}; }
Vec2 OnScreen(const ImVec2& point) { return Turned({point.x, point.y}); }

std::shared_ptr<Texture> MakeFont(ImGuiIO& io) {
  ImFontConfig config;
  config.SizePixels = kFontSize;
  io.Fonts->AddFontDefault(&config);
  unsigned char* covered;
  int width, height;
  io.Fonts->GetTexDataAsAlpha8(&covered, &width, &height);
  std::string pixels;
  for (int i = 0; i < width * height; i++) pixels.append(4, static_cast<char>(covered[i]));
  return std::make_shared<Texture>(width, height, [pixels] { return std::string_view(pixels); });
}

}  // namespace

Event<>& Overlay::OnDraw() {
  if (!state->overlay) {
    SceneObject* canvas = SceneObject::Make("Overlay");
    canvas->Add<Rect>();
    canvas->Add<Canvas>()->space = CanvasSpace::Pixels;
    canvas->Get<Canvas>()->order = kOnTop;
    Scene::KeepAlways(canvas);
    SceneObject* windows = SceneObject::Make("windows", canvas);
    Rect* rect = windows->Add<Rect>();
    rect->SetAnchors(Vec2(0), Vec2(0));
    rect->pivot = Vec2(0);
    state->overlay = windows->Add<Overlay>();
  }
  return state->onDraw;
}

void Overlay::Type(std::string_view written) {
  if (state->overlay) ImGui::GetIO().AddInputCharactersUTF8(std::string(written).c_str());
}
void Overlay::Press(InputField::Key key) {
  if (state->overlay) state->pressed.push_back(key);
}

void Overlay::Awake() {
  ImGui::CreateContext();
  ImGuiIO& io = ImGui::GetIO();
  io.IniFilename = nullptr;
  using Key = InputField::Key;
  for (const auto& [theirs, ours] : {std::pair(ImGuiKey_LeftArrow, Key::Left),
                                     {ImGuiKey_RightArrow, Key::Right},
                                     {ImGuiKey_Home, Key::Home},
                                     {ImGuiKey_End, Key::End},
                                     {ImGuiKey_Backspace, Key::Backspace},
                                     {ImGuiKey_Delete, Key::Delete},
                                     {ImGuiKey_Enter, Key::Enter},
                                     {ImGuiKey_Escape, Key::Escape}}) {
    io.KeyMap[theirs] = static_cast<int>(ours);
  }
  font = MakeFont(io);
  ImGuiStyle& style = ImGui::GetStyle();
  style.ScaleAllSizes(2.5f);
  // The batch wants one color for each triangle.
  style.AntiAliasedFill = style.AntiAliasedLines = false;
}

void Overlay::OnDestroy() { ImGui::DestroyContext(); }

void Overlay::TakeInput() const {
  ImGuiIO& io = ImGui::GetIO();
  const Vec2 size = Screen::Size(), place = Turned(Pointer::Position());
  io.DisplaySize = {size.x, size.y};
  io.DeltaTime = std::max(Time::UnscaledDelta(), 1e-4f);
  io.MousePos = {place.x, place.y};
  io.MouseDown[0] = Pointer::IsHeld();
  std::fill(std::begin(io.KeysDown), std::end(io.KeysDown), false);
  for (const InputField::Key key : state->pressed) io.KeysDown[static_cast<int>(key)] = true;
  state->pressed.clear();
}

void Overlay::Update() {
  TakeInput();
  ImGui::NewFrame();
  state->onDraw.RaiseSafely("debug windows");
  ImGui::Render();
  CoverWindows();
}

void Overlay::CoverWindows() const {
  Vec2 low(INFINITY), high(-INFINITY);
  for (const ImGuiWindow* window : ImGui::GetCurrentContext()->Windows) {
    if (!window->Active || window->Hidden) continue;
    const ImRect area = window->Rect();
    low = glm::min(low, OnScreen(area.GetBL()));
    high = glm::max(high, OnScreen(area.GetTR()));
  }
  GetRect().SetAnchoredPosition(low.x < high.x ? low : Vec2(0));
  GetRect().SetSize(low.x < high.x ? high - low : Vec2(0));
}

void Overlay::Draw(const Frame&) {
  const ImDrawData* data = ImGui::GetDrawData();
  if (!data) return;
  for (int i = 0; i < data->CmdListsCount; i++) {
    const ImDrawList& list = *data->CmdLists[i];
    for (const ImDrawCmd& command : list.CmdBuffer) {
      const ImVec4& clip = command.ClipRect;
      Batch::SetClip(Batch::Clip{Turned({clip.x, clip.w}), Turned({clip.z, clip.y}), {}});
      const ImDrawIdx* indices = list.IdxBuffer.Data + command.IdxOffset;
      for (unsigned int corner = 0; corner < command.ElemCount; corner += 3) {
        Quad quad;
        for (unsigned int j = 0; j < 4; j++) {  // the last corner twice
          const ImDrawVert& vertex =
              list.VtxBuffer[static_cast<int>(command.VtxOffset + indices[corner + std::min(j, 2u)])];
          quad.corners[j] = Vec3(OnScreen(vertex.pos), 0);
          quad.uvs[j] = {vertex.uv.x, vertex.uv.y};
        }
        const ImVec4 color =
            ImGui::ColorConvertU32ToFloat4(list.VtxBuffer[static_cast<int>(command.VtxOffset + indices[corner])].col);
        Batch::Add(*font, quad, {color.x, color.y, color.z, color.w});
      }
    }
  }
  Batch::SetClip(std::nullopt);
}

}  // namespace engine
