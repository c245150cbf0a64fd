#pragma once
#include "engine/content/AssetRef.h"
#include "engine/data/Enum.h"
#include "engine/ui/Graphic.h"
#include "engine/world/Material.h"

namespace engine {

ENUM(ImageKind, Plain, Tiled, Filled);  // nine-slice pictures keep their borders in the first and the last
ENUM(FillWay, Right, Left, Up, Down, Clockwise,
     CounterClockwise);  // a filled one grows that way; turns begin at the top

// A picture, or a plain rectangle when it has none.
class Image : public Graphic {
 public:
  AssetRef picture;
  ImageKind kind = ImageKind::Plain;
  FillWay fillWay = FillWay::Right;
  bool keepsShape = false;  // as large as fits, without being stretched
  Vec2 offset{0};           // tiled: how far the picture has moved, in its own sizes; the material's comes on top
  float tileScale = 1;
  float shadow = 0;  // width of a soft ellipse under it, for what stands free; 0: none

  float FillAmount() const { return fillAmount; }
  void SetFillAmount(float value);  // limited to 0..1; not-a-number is 0
  void SetPicture(const AssetRef& value);
  void TakePictureSize();  // takes the picture's own size, in units

  std::shared_ptr<const Material> material;  // shared; templates name its asset
  Material& OwnMaterial() { return OwnCopy(material, own); }

  void Draw(const Frame& frame) override;
  RECORD_OF(Image, Graphic, picture, kind, fillWay, fillAmount, keepsShape, offset, tileScale, shadow, material)

 private:
  // All that decides how the image is drawn.
  struct Drawn {
    Frame frame;
    Color tint;
    Effect effect;
    const Sprite* sprite;
    const Texture* texture;  // pictures are loaded anew with a new window
    Vec2 offset;
    float tileScale, fillAmount, shadow;
    ImageKind kind;
    FillWay fillWay;
    bool operator==(const Drawn&) const = default;
    void Draw() const;
  };

  float fillAmount = 1;
  std::shared_ptr<Material> own;
  KeptDrawing<Drawn> kept;
};

// Shows any sprite that code gives it, such as what a camera draws.
class LivePicture final : public Graphic {
 public:
  std::shared_ptr<const Sprite> sprite;  // null: nothing
  void Draw(const Frame& frame) override;
  RECORD_OF(LivePicture, Graphic)
};

// The screen behind it as it was when this was switched on, out of focus: popups stand on it.
class BlurredScreen final : public Graphic {
 public:
  void OnEnable() override { sprite = nullptr; }
  void Draw(const Frame& frame) override;
  RECORD_OF(BlurredScreen, Graphic)

 private:
  std::shared_ptr<const Sprite> sprite;
};

Tween Fill(Image* image, float amount, float seconds);

}  // namespace engine
