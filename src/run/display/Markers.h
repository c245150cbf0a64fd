#pragma once
#include "ecs/Contexts.h"
#include "engine/ui/Text.h"
#include "run/display/ScreenEdge.h"

// Shows the way to a chest or another place that the hero can reach, and how far it is. Of several in one
// direction only the nearest has a marker, and a chest gives way to a map or place.
class Tracker final : public EdgeMarker, public IStopTrackingListener {
 public:
  engine::AssetRef eventSprite, chestSprite;
  engine::Ref<engine::Text> distanceText;

  void Follow(GameEntity& target);
  void OnStopTracking(GameEntity& target) override;
  void Update() override;
  RECORD_OF(Tracker, EdgeMarker, eventSprite, chestSprite, distanceText)

 private:
  bool IsBehindAnother() const;
  void ShowDistance(engine::Vec2 direction);
  void Explain();
  ecs::EntityRef<GameEntity> entity;  // none: the marker fades out
  engine::Vec3 targetPos{0};
  engine::Vec2 place{0};  // where the marker stands at the screen's edge
  float distance = 0;     // from the hero to the target
  bool isShown = false;
  float arrival = 0;  // the marker moves from the hero (0) to the screen's edge (1)
  int shown = -1;     // the distance that the text shows, in metres
};

// Points to a flock until it is in sight, with a picture of its enemies.
class SwarmAlert final : public EdgeMarker {
 public:
  void Follow(GameEntity& swarmLeader) { leader = &swarmLeader; }
  void Update() override;
  RECORD_OF(SwarmAlert, EdgeMarker)

 private:
  ecs::EntityRef<GameEntity> leader;  // none: the marker fades out
};

// Adds an arrow for each flock that comes. It sits on the object of a ScreenEdge.
class SwarmAlertManager final : public engine::Component, public IAnySwarmLeaderListener {
 public:
  void Start() override;
  void OnAnySwarmLeader(GameEntity& leader) override;
  RECORD(SwarmAlertManager)
};

// Adds a marker for each tracked place. It sits on the object of a ScreenEdge.
class TrackerManager final : public engine::Component, public IAnyTrackedListener {
 public:
  void Start() override;
  void OnAnyTracked(GameEntity& entity) override;
  RECORD(TrackerManager)
};
