#pragma once
#include <glm/mat4x4.hpp>
#include <optional>
#include <vector>

#include "engine/core/ByOrder.h"
#include "engine/core/Component.h"
#include "engine/data/Enum.h"
#include "engine/data/Record.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Rect.h"

namespace engine {

ENUM(CanvasSpace, Screen, Pixels, World);

// What interface objects stand on. Siblings are drawn in their order, later ones on top, and touched the other way
// round; canvases follow their order number.
class Canvas final : public Component {
 public:
  using Needs = Rect;
  CanvasSpace space = CanvasSpace::Screen;  // Pixels: scale 1; World: hangs under an object, drawn by its camera
  int order = 0;
  Vec2 reference{1080, 1920};  // units, when the screen has this shape
  float match = 0;             // the scale follows the width (0) to the height (1)

  float Scale() const;  // screen pixels a unit

  void OnEnable() override;
  void OnDisable() override;
  RECORD(Canvas, space, order, reference, match)

  static Ordered<Canvas> All();  // the active ones
  static void LayoutAll();       // once a frame; at once when sizes are needed
  static void DrawScreen();
  void DrawInWorld(const glm::mat4& toClip, Vec2 viewSize);  // the size in the game's pixels
  // Brings letters and pictures of what will come into sight to the graphics card, between two frames.
  static void DrawUnseen(SceneObject& object);  // without its children

  // The topmost graphic that catches a touch there; null for none.
  static Graphic* GraphicAt(Vec2 screenPoint);

 private:
  // Values that fitting the screen changes, kept in case the canvas turns out to belong to the world.
  struct Fitted {
    Vec3 scale{1}, place{0};
    Vec2 size{0};
    bool operator==(const Fitted&) const = default;
  };
  Fitted Now() const;
  void Write(const Fitted& value);
  void Fit();
  void Draw();

  std::optional<Fitted> own;  // scale, place and size before it was fitted
  Fitted fitted;
};

// Lays out one rectangle and all below it, at once.
void LayoutNow(Rect& rect);
// Lays out from the top what never was: for who needs a size before the first frame, or while it is hidden.
void LayoutFirst(const Rect& rect);

}  // namespace engine
