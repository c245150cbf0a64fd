#pragma once
#include "ecs/Contexts.h"
#include "engine/ui/Text.h"
#include "run/display/ScreenEdge.h"

// Shows the way to a chest or another place that the hero can reach, and how far it is. Of chests in one direction only
// the nearest has its marker.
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
  ecs::EntityRef<GameEntity> entity;  // none: it is going
  engine::Vec3 targetPos{0};
  engine::Vec2 place{0};  // at the screen's edge
  float distance = 0;     // of the target, from the hero
  bool isShown = false;
  float arrival = 0;  // it comes from the hero: 1 at the edge
  int shown = -1;     // metres
};

// Points to a flock until it is seen, and shows who comes.
class SwarmAlert final : public EdgeMarker {
 public:
  void Follow(GameEntity& swarmLeader) { leader = &swarmLeader; }
  void Update() override;
  RECORD_OF(SwarmAlert, EdgeMarker)

 private:
  ecs::EntityRef<GameEntity> leader;  // none: it is going
};

// Beside a ScreenEdge: an arrow for each flock that comes.
class SwarmAlertManager final : public engine::Component, public IAnySwarmLeaderListener {
 public:
  void Start() override;
  void OnAnySwarmLeader(GameEntity& leader) override;
  RECORD(SwarmAlertManager)
};

// Beside a ScreenEdge: a marker for each place that is tracked.
class TrackerManager final : public engine::Component, public IAnyTrackedListener {
 public:
  void Start() override;
  void OnAnyTracked(GameEntity& entity) override;
  RECORD(TrackerManager)
};
