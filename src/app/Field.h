#pragma once
#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/physics/Body.h"
#include "engine/world/Camera.h"

// A ground to try the world on until there are runs: the hero follows the drag, a crowd follows the hero.
struct Crowd {
  struct Kind {
    engine::AssetRef creature;
    int count = 0;
    float speed = 3;
    RECORD(Kind, creature, count, speed)
  };
  engine::List<Kind> kinds;
  float nearest = 8, farthest = 30;  // from the hero at the start
  RECORD(Crowd, kinds, nearest, farthest)
};

class Field final : public engine::Component {
 public:
  engine::AssetRef crowd;
  engine::Ref<engine::Body> hero;
  engine::Ref<engine::SceneObject> rig, ground;
  float heroSpeed = 7;

  void Start() override;
  void Update() override;
  RECORD(Field, crowd, hero, rig, ground, heroSpeed)

 private:
  struct Member {
    engine::Ref<engine::Body> body;
    float speed;
  };
  std::vector<Member> members;
  engine::Vec2 touchStart{0};
};
