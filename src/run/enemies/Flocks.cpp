#include "run/enemies/Flocks.h"

engine::Vec3 Flocks::OutOfSight() {
  const auto& bounds = Contexts::sharedInstance().gameState.screenBounds();
  const float width = 2 * bounds.xBound, height = 2 * bounds.yBound;
  // A random point on the screen's edge: along the upper side, then the right, the lower and the left one.
  float way = engine::Random::Range(0.0f, 2 * (width + height));
  engine::Vec3 point;
  if (way < width) {
    point = {way - width / 2, height / 2, 0};
  } else if ((way -= width) < height) {
    point = {width / 2, way - height / 2, 0};
  } else if ((way -= height) < width) {
    point = {way - width / 2, -height / 2, 0};
  } else {
    point = {-width / 2, way - width - height / 2, 0};
  }
  return point * kBeyond;
}
