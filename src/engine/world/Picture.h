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

// In front of or behind which other parts a picture is drawn.
ENUM(Level,
     Before,   // drawn on top of the body
     Behind,   // drawn behind the body and its feet
     Ground);  // below everything that stands, and not moved with him

// What hangs on a picture and moves by itself: a wing, a claw, the sign that tells what a creature does. It costs no
// object. Places and sizes count in ground units, angles in degrees, clockwise, all as in the drawing.
struct Part {
  AssetRef picture;
  Color color;
  float size = 1;          // length of the larger side
  Vec2 at{0};              // place of the part, from the point between his feet
  Vec2 pivot{0.5f, 0.5f};  // the point of the drawing that lies there
  float turn = 0;
  Level level = Level::Before;
  bool isFlipped = false;
  bool isMirrored = false;  // true: there is a mirrored one on the other side
  bool isLoose = false;     // hats and armour: they follow the body a moment later

  float seconds = 1;                               // of a round of these, there and back:
  float swing = 0, hover = 0, sway = 0, grow = 0;  // angle, height, to the right, part of its size
  float spin = 0, orbit = 0;                       // angle a second, around itself and around his middle
  RECORD(Part, picture, color, size, at, pivot, turn, level, isFlipped, isMirrored, isLoose, seconds, swing, hover,
         sway, grow, spin, orbit)
};

// What a creature holds is in its hand, and moves with that.
ENUM(Hand, None, Left, Right, Both);

// A picture in the world. Its size counts in ground units at scale 1.
class Picture final : public Renderer {
 public:
  AssetRef picture;
  Color color;
  float size = 2;  // length of the larger side
  Stance stance = Stance::Standing;
  Side front = Side::Right;
  bool isFlipped = false;
  bool isLit = true;        // tinted by the scene's light
  float shadow = 0;         // width of a soft ellipse under it; 0: none
  float light = 0;          // 0 to 1: adds to what is behind instead of covering it
  Vec2 pivot{0.5f, 0.08f};  // where the object's place is in the drawing: the feet; others have it in the middle
  Vec2 tiles{0};            // repeats over an area of this size instead
  AssetRef feet;            // drawing of a foot: creatures with feet stand on two of them and step as they walk
  AssetRef sleeves;         // drawing of a sleeve, from the shoulder to the hand
  Hand hand = Hand::None;   // the hero's hand that holds it by its pivot
  float turn = 0;           // degrees, clockwise
  List<Part> parts;

  // Moved by animators, on top of everything else. Lengths are in ground units, to his front and up; angles in degrees,
  // to his front.
  struct Foot {
    Vec2 offset{0};  // from where it stands; on the ground, not to his front
    float turn = 0;
    float line = 0;   // 0 to 1: he has both feet in one line
    float shade = 0;  // 0 to 1: darker
  };
  struct Pose {
    Vec2 offset{0}, scale{1};  // of the body, which leans over its feet
    float lean = 0;
    float jump = 0, spin = 0, grow = 1;  // of the whole figure
    Foot feet[2];
    Vec2 hands[2]{Vec2(0), Vec2(0)};  // places of the hands, from the point between his feet
    float hold = 0;                   // how far the weapon is lowered
    Vec2 middle{0};                   // the point around which he spins
    Vec2 loose{0};                    // where loose parts, which follow him late, are now
    float seconds = 0;                // seconds for which its parts have moved
    float flash = 0, alpha = 1;
  };
  Pose pose;

  void Draw() override;
  void DrawShadow() override;
  bool IsLying() const override { return stance == Stance::Lying; }
  float Depth() const override;
  RECORD_OF(Picture, Renderer, picture, color, size, stance, front, isFlipped, isLit, shadow, light, pivot, tiles, feet,
            sleeves, hand, turn, parts)

 private:
  struct Look;  // how it is drawn in this frame
  Look LookNow() const;
  void DrawTiles(const Look& look) const;
  void DrawFeet(const Look& look) const;
  void DrawSleeves(const Look& look) const;
  void DrawHeld(const Look& look) const;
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
Color Lit(const Color& color);  // the colour as it looks in the scene's light

}  // namespace engine
