#pragma once
#include <vector>

#include "engine/content/AssetRef.h"
#include "engine/core/Random.h"
#include "engine/core/Static.h"
#include "engine/world/Particles.h"
#include "engine/world/Picture.h"

namespace engine {

// What lies and stands on a square of the world, the same for the same seed. Another square beside it goes on without a
// seam. What lies are marks, hundreds of them, and no objects of their own.
class Ground final : public Renderer {
 public:
  // Drawn in the order of the list.
  struct Layer {
    AssetRef picture;             // lies flat, as large as it was drawn
    AssetRef thing;               // or a template, in place of a picture
    List<Color> colors{Color()};  // tints of the picture, each used equally often
    Vec2 scale{1, 1};             // the smallest and the largest factor
    float light = 0;              // 0 to 1: adds to what is behind instead of covering it

    // For what is strewn about:
    int count = 0;
    float room = 3;      // least distance between two things
    float clear = 0;     // least distance from the middle of the way
    float free = 0;      // least distance of what is strewn later
    float together = 0;  // 0 to 1: how many of them grow close to another one

    // For what lies along the way:
    float width = 0;     // width of a strip
    float every = 0;     // distance along the way between single things
    Vec2 across{0, 0};   // range of the distance from the middle of the way
    bool turns = false;  // turned at random, instead of with the way
    RECORD(Layer, picture, thing, colors, scale, light, count, room, clear, free, together, width, every, across, turns)
  };
  int seed = 1;
  float size = 75;
  List<Vec2> way;     // as long and as wide as the square: it goes on in the next one
  Vec2 wayBegins{0};  // offset of the way's first point
  List<Layer> layers;

  // Settings for Daylight.h.
  Color glow{1, 1, 1, 0}, edge{0, 0, 0, 0}, beams{1, 1, 1, 0};
  ParticleLook air;

  List<Color> day;  // colours of the light during a day, if they differ from the usual ones

  // How often the player has been here before. Each time other things stand there, and every other time the way leads
  // to the other side.
  static inline Static<int> visits;
  static const Ground* Now();  // the one that came last, or null
  static void ShowLandmarks();

  void Awake() override;
  void OnEnable() override;
  void OnDisable() override;
  void Draw() override;
  RECORD_OF(Ground, Renderer, seed, size, way, wayBegins, layers, glow, edge, beams, air, day)

 private:
  struct Spot {
    Vec2 place;
    float scale, turn;  // radians
    Color color;
  };
  std::vector<Spot> Strewn(const Layer& layer, RandomGenerator& chance);
  std::vector<Spot> AlongWay(const Layer& layer, RandomGenerator& chance) const;
  float FromWay(Vec2 place) const;
  Vec2 Shortest(Vec2 way) const;  // the shortest way to a point that repeats in every square
  void DrawMarks(const Sprite& sprite, const Layer& layer, const std::vector<Spot>& spots, Vec2 middle) const;
  void DrawWay(const Sprite& sprite, const Layer& layer, Vec2 middle) const;

  struct Kept {
    Vec2 place;
    float radius;
  };
  std::vector<Vec2> course;  // points of the way after all offsets
  // What may hide a hero: it lets landmarks be seen.
  struct Tall {
    Ref<Picture> picture;
    Vec2 middle;  // from the middle of the square
    float half;   // half of its height
    float alpha = 1;
  };
  std::vector<Tall> tall;
  std::vector<Kept> kept;                // what comes later leaves these free
  std::vector<std::vector<Spot>> marks;  // marks of each layer
};

// What must be found, such as a hero or a warning on the ground: tall things before it let it be seen.
class Landmark final : public Component {
 public:
  float radius = 0;  // of the area that tall things must leave in sight
  void OnEnable() override;
  void OnDisable() override;
  RECORD(Landmark, radius)
};

}  // namespace engine
