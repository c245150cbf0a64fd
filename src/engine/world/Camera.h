#pragma once
#include <glm/mat4x4.hpp>
#include <memory>
#include <vector>

#include "engine/core/ByOrder.h"
#include "engine/core/Component.h"
#include "engine/core/Tween.h"
#include "engine/data/Record.h"
#include "engine/draw/Sprite.h"

namespace engine {

// Sits above the ground, at negative z, and looks along +z. Half the visible height is 20 at a distance of 30.
class Camera final : public Component {
 public:
  float fieldOfView = 67.4f;  // vertical, in degrees
  int order = 0;
  int layers = -1;  // a bit for each layer that the camera sees
  Color background{0.23f, 0.43f, 0.27f, 1};
  bool drawsPicture = false;  // into a picture for the interface instead of the screen
  Vec2 pictureShape{0};       // width and height of where that is shown; 0: like the screen

  Vec3 ViewportToWorld(Vec2 part, float depth) const;  // 0..1 of the screen
  Vec3 WorldToScreen(Vec3 point) const;                // pixels, and the depth; also outside the screen
  glm::mat4 ToClip() const;

  // An offset that is added after everything that moves the camera.
  void Shake(float seconds, float strength, int vibrato = 10, float randomness = 90, bool fadesOut = true);

  void DrawNow();  // draws the camera's picture once
  std::shared_ptr<const Sprite> Picture() const { return picture; }

  void OnEnable() override;
  void OnDisable() override;
  RECORD(Camera, fieldOfView, order, layers, background, drawsPicture, pictureShape)

  static Camera* Main();  // the first that draws to the screen; null when there is none
  static Ordered<Camera> All();
  static void DrawAll();

 private:
  void DrawWorld() const;
  Vec2 ViewSize() const;
  Color Background() const;
  Vec3 shake{0};
  std::shared_ptr<Sprite> picture;
};

}  // namespace engine
