#include <algorithm>
#include <cmath>

#include "engine/core/Random.h"
#include "run/RunGame.h"

using engine::Vec2;
using M = GameMatcher;

namespace {

// Somebody of moderate skill plays from the first creature to his end, by joystick. Whoever changes how strong spells,
// creatures or waves are sees here what becomes of it.
class FightTest : public RunGame {
 protected:
  static constexpr float kTooLong = 600;

  float Fight(int seed) {
    Configure(engine::Json::Parse(R"({ "waveDuration": 8 })"));
    engine::Random::Seed(seed);
    Play();
    Press(kJoystick);
    float lost = 0, before = Health();
    for (int second = 0; !hero().isDead() && state.time().value < kTooLong; second++) {
      for (int i = 0; i < 15 && !hero().isDead(); i++) {
        Move(kJoystick + Vec2(1, -1) * Steer() * 80.0f);
        Step(3, 1 / 60.0);
        lost += std::max(0.0f, before - Health());
        before = Health();
      }
      if (second % 60 == 59) Tell(std::exchange(lost, 0.0f));
    }
    Tell(lost);
    const float time = state.time().value;
    Release(kJoystick);
    CloseAndStartAgain();
    Saved<GameStateSaveData>().Abort();
    return time;
  }

 private:
  static constexpr Vec2 kJoystick{400, 500};

  float Health() { return static_cast<float>(hero().health().value); }
  void Tell(float lost) {
    printf("%4.0f s: wave %2d, level %2d, %3d kills, %3d creatures, health %3.0f after %3.0f lost\n",
           state.time().value, state.wave().value + 1, hero().level().value + 1, hero().killCount().value,
           enemies.Count(), Health(), lost);
  }

  // To the gem that is nearest and least guarded, around whoever stands in the way.
  Vec2 Steer() {
    const Vec2 place(hero().position().value), goal = Goal(place);
    Vec2 best(0);
    float least = 1e9f;
    for (int i = 0; i < 24; i++) {
      const float angle = static_cast<float>(i) * 0.2618f;
      const Vec2 way(std::cos(angle), std::sin(angle));
      const float danger = Danger(place, way) - 0.5f * glm::dot(way, goal) - 0.1f * glm::dot(way, last);
      if (danger < least) least = danger, best = way;
    }
    return last = best;
  }
  Vec2 Goal(Vec2 place) {
    Vec2 goal = engine::Normalized(Vec2(-place.y, place.x) - 0.2f * place);  // in a circle
    float nearest = 14;
    for (const GameEntity* gem : gems.All()) {
      const Vec2 there(gem->position().value);
      float cost = glm::distance(there, place);
      for (const GameEntity* enemy : enemies.All())
        cost += glm::distance(Vec2(enemy->position().value), there) < 2.5f ? 4 : 0;
      if (cost < nearest) nearest = cost, goal = engine::Normalized(there - place);
    }
    return goal;
  }
  float Danger(Vec2 place, Vec2 way) {
    float danger = 0;
    for (const GameEntity* enemy : enemies.All()) {
      const Vec2 there = Vec2(enemy->position().value) - place;
      const float ahead = glm::dot(there, way), aside = std::abs(there.x * way.y - there.y * way.x);
      if (glm::length(there) < 2.5f) danger += 1.2f * glm::dot(way, engine::Normalized(there));
      if (ahead > 0 && ahead < 5 && aside < 2) danger += 1.5f / (ahead + 0.5f);
    }
    return danger;
  }

  ecs::GroupOf<GameEntity> enemies = game.GetGroup(M::AllOf({M::Enemy, M::Position}));
  ecs::GroupOf<GameEntity> gems = game.GetGroup(M::AllOf({M::Xp, M::Position}));
  Vec2 last{0};
};

TEST_F(FightTest, LastsForMinutesButNotForEver) {
  std::vector<float> times;
  for (int seed = 1; seed <= 5; seed++) times.push_back(Fight(seed));
  std::sort(times.begin(), times.end());
  EXPECT_GT(times[0], 45);
  EXPECT_GT(times[2], 90);
  EXPECT_LT(times[2], kTooLong);
}

}  // namespace
