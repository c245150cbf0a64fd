#include "TestGame.h"
#include "engine/core/SceneObject.h"
#include "engine/world/Camera.h"
#include "engine/world/Picture.h"
#include "engine/world/Screen.h"

using namespace engine;

class CameraTest : public TestGame {
 protected:
  static void ExpectNear(Vec3 found, Vec3 wanted, float by) {
    for (int i = 0; i < 3; i++) EXPECT_NEAR(found[i], wanted[i], by) << "axis " << i;
  }
};

TEST_F(CameraTest, PlacesOfTheScreenAndOfTheWorldMatch) {
  Screen::SetWindowSize(540, 960);
  SceneObject* rig = SceneObject::Make("rig");
  SceneObject* object = SceneObject::Make("camera", rig);
  auto* camera = object->Add<Camera>();
  object->SetLocalPosition({0, 0, -30});
  rig->SetPosition({100, 50, 0});
  EXPECT_EQ(Camera::Main(), camera);

  ExpectNear(camera->ViewportToWorld({0.5f, 1}, 30), {100, 70, 0}, 0.02f);
  ExpectNear(camera->ViewportToWorld({1, 0.5f}, 30), {111.25f, 50, 0}, 0.02f);
  ExpectNear(camera->WorldToScreen({100, 50, 0}), {540, 960, 30}, 0.1f);
  ExpectNear(camera->WorldToScreen({100, 70, 0}), {540, 1920, 30}, 1);
  EXPECT_GT(camera->WorldToScreen({130, 50, 0}).x, 1080) << "points outside the screen have a place too";

  camera->Shake(1, 0.6f);
  StepSeconds(0.3);
  EXPECT_EQ(object->LocalPosition(), Vec3(0, 0, -30)) << "a shake leaves the object alone";
  EXPECT_NE(camera->WorldToScreen({100, 50, 0}), Vec3(540, 960, 30));
  StepSeconds(0.8);
  ExpectNear(camera->WorldToScreen({100, 50, 0}), {540, 960, 30}, 0.1f);
}

TEST_F(CameraTest, TheFrontOfAnObjectFollowsTheAnglesThatSystemsWrite) {
  struct Case {
    Quat rotation;
    Vec2 front;
  };
  const float a = 30 * 3.14159265f / 180;
  const Case cases[] = {
      {LookRotation({1, 0, 0}), {1, 0}},
      {LookRotation({0, -1, 0}), {0, -1}},
      {FromEuler({0, 270, 90}), {-1, 0}},                        // a beam that isn't turned
      {FromEuler({30, 270, 90}), {-std::cos(a), -std::sin(a)}},  // a beam turned by 30 degrees
      {FromEuler({90, 0, 180}), {0, -1}},                        // ground tiles
      {Quat(1, 0, 0, 0), {0, -1}},                               // the rotation of walls
      {FromEuler({0, 0, 30}), {std::sin(a), -std::cos(a)}},      // a rotation without a direction
  };
  SceneObject* object = SceneObject::Make("object");
  for (const Case& each : cases) {
    object->SetRotation(each.rotation);
    const Vec2 front = FrontOf(*object);
    EXPECT_NEAR(front.x, each.front.x, 1e-4f) << "case " << &each - cases;
    EXPECT_NEAR(front.y, each.front.y, 1e-4f) << "case " << &each - cases;
  }
}
