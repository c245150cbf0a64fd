#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Math.h"
#include "engine/core/Random.h"

// A flock: thirty enemies that cross the screen together.
namespace Flocks {

constexpr int kSize = 30;
constexpr float kSpread = 2, kBeyond = 1.6f;

// From the middle of the screen to a random point of its edge, times `kBeyond`: nobody sees the flock appear.
engine::Vec3 OutOfSight();

// `fill` gives each enemy of the flock what differs. The first one leads: the screen points to it.
template <class Fill>
void Make(engine::Vec3 centre, Fill fill) {
  Contexts& contexts = Contexts::sharedInstance();
  for (int i = 0; i < kSize; i++) {
    GameEntity& e = *contexts.game.CreateEntity();
    e.isEnemy(true);
    e.isSwarm(true);
    e.isSwarmLeader(i == 0);
    e.AddLastActiveTime(contexts.gameState.time().value);
    fill(e,
         centre + engine::Vec3(engine::Random::Range(-kSpread, kSpread), engine::Random::Range(-kSpread, kSpread), 0));
  }
}

}  // namespace Flocks
