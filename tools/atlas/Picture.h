#pragma once
#include <cstdint>
#include <string>
#include <vector>

constexpr double kUnit = 48;  // the screen's pixels for a ground unit

// A drawing that a picture is put together from. Places and sizes are parts of the picture's side, counted from its
// middle to the right and up.
struct Shape {
  std::string name;
  std::string svg;
  double x = 0, y = 0, size = 1;
  double turn = 0;  // clockwise, in degrees
  double hue = 0;   // by how many degrees its colours move on the colour wheel
  bool isFlipped = false;
  bool isInside = false;  // true: a part of the shape before it, within the same rim
  double rim = 0;         // width of the rim; 1 is the usual one
};

struct Picture {
  std::string name;
  std::string place;  // the asset that names it first
  double shown = 0;   // its larger side in the world, in ground units; 0: as it was drawn
  bool isGrey = false, isFaded = false;
  bool isComposed = false;  // parts may stick out of it by half its side
  std::vector<Shape> shapes;
  int width = 0, height = 0;  // 0: as drawn. Rims and protruding parts may fill a margin around it.
  int margin = 0;
  std::vector<uint32_t> pixels;                          // colors multiplied by their alpha, with the margin
  int left = 0, top = 0, usedWidth = 0, usedHeight = 0;  // the part that isn't empty

  int FullWidth() const { return width + 2 * margin; }
  int FullHeight() const { return height + 2 * margin; }
};
