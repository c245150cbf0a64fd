#pragma once
#include <string>

#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"

namespace engine {

// What stands on its object pops in one after the other, whenever that is shown and something is there: rows, tiles.
// Only drawing knows of it: everything stands where it belongs from the start, and can be tapped.
//
// In templates: "stagger": 0.04, the seconds from one to the next.
class Entrance final : public Component {
 public:
  float stagger = 0.04f;
  float after = 0;       // seconds until the first one comes
  float seconds = 0.3f;  // seconds that each of them takes
  float scale = 0.6f;    // the size at which they begin
  Vec2 from{0};          // units away from their places
  std::string landing;   // a timeline that each child plays when it arrives, such as a flash

  void Play();    // again, after the children were exchanged
  void Finish();  // shows all remaining children at once, as if they had arrived
  bool IsRunning() const { return isRunning && IsActiveAndEnabled(); }
  struct Pose {
    float scale = 1, alpha = 1, way = 0;  // `way`: how much of `from` is left
  };
  Pose PoseOf(int place) const;  // of the child with that index

  void OnEnable() override { Play(); }
  void LateUpdate() override;
  RECORD(Entrance, stagger, after, seconds, scale, from, landing)
  ACTIONS(Entrance, Play)

 private:
  float StartOf(int place) const;
  void Land();
  float time = 0;
  int landed = 0;
  bool isRunning = false;
};

}  // namespace engine
