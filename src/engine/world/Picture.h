#pragma once
#include "engine/content/AssetRef.h"
#include "engine/data/Enum.h"
#include "engine/draw/Batch.h"
#include "engine/world/Renderer.h"

namespace engine {

// What a picture takes from its object's rotation.
ENUM(Stance,
     Standing,  // always upright on the screen; mirrored when its front points to the other side
     Lying,     // flat on the ground, its front turned to where the object's front points
     Free);     // the full rotation

// The side of the drawing that is its front.
ENUM(Side, Right, Up, Left, Down);

// A picture in the world. Its size counts in ground units at scale 1.
class Picture final : public Renderer {
 public:
  AssetRef picture;
  Color color;
  float size = 2;  // of the larger side
  Stance stance = Stance::Standing;
  Side front = Side::Right;
  bool isFlipped = false;
  bool isLit = true;        // tinted by the scene's light
  float shadow = 0;         // width of a soft ellipse under it; 0: none
  float light = 0;          // 0 to 1: adds to what is behind instead of covering it
  Vec2 pivot{0.5f, 0.08f};  // where the object's place is in the drawing: the feet; others have it in the middle
  Vec2 tiles{0};            // repeats over an area of this size instead
  AssetRef feet;            // the drawing of one foot: who has it stands on two, and steps when he walks

  // Moved by animators, on top of everything else.
  struct Foot {
    Vec2 offset{0};  // from where it stands
    float turn = 0;  // degrees
  };
  struct Pose {
    Vec2 offset{0}, scale{1};
    float lean = 0;  // degrees, around the feet
    float spin = 0;  // around the middle
    Foot feet[2];
    float flash = 0, alpha = 1;
  };
  Pose pose;

  void Draw() override;
  void DrawShadow() override;
  bool IsLying() const override { return stance == Stance::Lying; }
  RECORD_OF(Picture, Renderer, picture, color, size, stance, front, isFlipped, isLit, shadow, light, pivot, tiles, feet)

 private:
  void DrawFeet(Vec3 origin, Vec2 scale, float side, const Color& tint, const Effect& effect) const;
};

// How far a drawing turns, in radians, to lie with its front where the object's front points.
float LyingAngle(const SceneObject& object, Side front);

// The front of an object on the ground: its forward axis, or the opposite of its up axis when that one lies there.
Vec2 FrontOf(const SceneObject& object);

// Light and fog of the scene; animated by menus, readable by anyone.
struct SceneLight {
  Color light, ambient{0, 0, 0, 1}, fog{0, 0, 0, 0};  // the fog colors the background by its alpha
  float strength = 1;
  bool hasFog = true;
};
SceneLight& GetSceneLight();
Color Lit(const Color& color);  // as it looks in that light

}  // namespace engine
