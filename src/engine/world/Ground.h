#pragma once
#include <vector>

#include "engine/content/AssetRef.h"
#include "engine/core/Random.h"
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
    AssetRef thing;               // or a template
    List<Color> colors{Color()};  // of the picture, so many of each
    Vec2 scale{1, 1};             // the least and the greatest
    float light = 0;              // 0 to 1: adds to what is behind instead of covering it

    // Strewn.
    int count = 0;
    float room = 3;      // between them
    float clear = 0;     // between them and the middle of the way
    float free = 0;      // what is strewn later keeps so far away from them
    float together = 0;  // 0 to 1: how many of them stand beside another one, in beds and groves

    // Or along the way.
    float width = 0;     // a strip
    float every = 0;     // single ones, after so much of the way each
    Vec2 across{0, 0};   // how far beside its middle
    bool turns = false;  // to all sides, instead of with the way
    RECORD(Layer, picture, thing, colors, scale, light, count, room, clear, free, together, width, every, across, turns)
  };
  int seed = 1;
  float size = 75;
  List<Vec2> way;     // as long and as wide as the square: it goes on in the next one
  Vec2 wayBegins{0};  // so far from where its points say
  List<Layer> layers;

  // For Daylight.h.
  Color glow{1, 1, 1, 0}, edge{0, 0, 0, 0}, beams{1, 1, 1, 0};
  ParticleLook air;

  List<Color> day;  // the light on it while a day goes by, where it isn't the usual one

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
  Vec2 Shortest(Vec2 way) const;  // to a point of this square or the same one of another
  void DrawMarks(const Sprite& sprite, const Layer& layer, const std::vector<Spot>& spots, Vec2 middle) const;
  void DrawWay(const Sprite& sprite, const Layer& layer, Vec2 middle) const;

  struct Kept {
    Vec2 place;
    float radius;
  };
  std::vector<Vec2> course;  // of the way, where it really is
  // What may hide a hero: it lets landmarks be seen.
  struct Tall {
    Ref<Picture> picture;
    Vec2 middle;  // from that of the square
    float half;   // its height
    float alpha = 1;
  };
  std::vector<Tall> tall;
  std::vector<Kept> kept;                // from what comes later
  std::vector<std::vector<Spot>> marks;  // of each layer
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
