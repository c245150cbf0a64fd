#pragma once
#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/physics/Body.h"
#include "engine/world/Animator.h"
#include "engine/world/Camera.h"

// A ground to try the world on until there are runs: the hero follows the drag, a crowd follows the hero, and two of
// his spells keep it away.
struct Crowd {
  struct Kind {
    engine::AssetRef creature;
    int count = 0;
    float speed = 3;
    int hits = 1;  // that it takes
    RECORD(Kind, creature, count, speed, hits)
  };
  engine::List<Kind> kinds;
  float nearest = 8, farthest = 30;  // from the hero at the start
  engine::AssetRef orbs, lightning, hit, death, gem, number, criticalNumber;
  RECORD(Crowd, kinds, nearest, farthest, orbs, lightning, hit, death, gem, number, criticalNumber)
};

class Field final : public engine::Component {
 public:
  engine::AssetRef crowd, ground;
  engine::Ref<engine::Body> hero;
  engine::Ref<engine::SceneObject> rig;
  float heroSpeed = 7;

  void Start() override;
  void Update() override;
  RECORD(Field, crowd, ground, hero, rig, heroSpeed)

 private:
  struct Member {
    engine::Ref<engine::Body> body;
    engine::Ref<engine::Animator> animator;
    float speed;
    int hits, hitsLeft;
    double safeUntil = 0;
  };
  void Steer();
  void MoveCrowd();
  void TurnOrbs();
  void CastLightning();
  void TakeGems();
  void Hit(Member& member, float damage);
  void Kill(Member& member);
  engine::Vec3 PlaceAround(float nearest, float farthest) const;

  std::shared_ptr<const Crowd> definition;
  std::vector<Member> members;
  std::vector<engine::Ref<engine::SceneObject>> gems;
  engine::Ref<engine::SceneObject> orbs;
  std::vector<engine::Ref<engine::SceneObject>> grounds;  // two by two
  engine::Vec2 touchStart{0};
  double nextLightning = 1;
};
