#include "run/Pilot.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Error.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Collider.h"
#include "engine/world/Pointer.h"
#include "run/screens/OfferedSkills.h"
#include "run/spells/SkillDraw.h"

using engine::Pointer;
using engine::Vec2;
using M = GameMatcher;

namespace {

constexpr float kReaction = 0.2f;  // seconds
constexpr Vec2 kScreen{11, 19};    // from the hero to its edges, in ground units
constexpr Vec2 kThumb{400, 500};
constexpr float kPush = 80;  // pixels

Vec2 Nearest(const std::vector<Vec2>& ways) {
  return *std::min_element(ways.begin(), ways.end(), [](Vec2 a, Vec2 b) { return glm::length(a) < glm::length(b); });
}

// How bad it is to go there: who is close behind it counts, and who stands on the way.
float Danger(const std::vector<Vec2>& enemies, Vec2 way) {
  float danger = 0;
  for (const Vec2 there : enemies) {
    const float ahead = glm::dot(there, way), aside = std::abs(there.x * way.y - there.y * way.x);
    if (glm::length(there) < 2.5f) danger += 1.2f * glm::dot(way, engine::Normalized(there));
    if (ahead > 0 && ahead < 5 && aside < 2) danger += 1.5f / (ahead + 0.5f);
  }
  return danger;
}

}  // namespace

Pilot::Manner Pilot::Named(const std::string& name) {
  if (name == "stands") return Manner::Stands;
  if (name == "flees") return Manner::Flees;
  if (name == "gathers") return Manner::Gathers;
  if (name == "duels") return Manner::Duels;
  throw engine::Error("nobody plays like that: " + name);
}

void Pilot::Steer() {
  Learn();
  const float now = Contexts::sharedInstance().gameState.time().value;
  if (manner == Manner::Stands || now < nextLook) return;
  nextLook = now + kReaction;
  if (!std::exchange(isHolding, true)) Pointer::Feed({Pointer::Change::Press, 0, kThumb});
  Pointer::Feed({Pointer::Change::Move, 0, kThumb + kPush * way});
  way = Choose();
}

// One in each pass: what he got has to act before the next cards are drawn.
void Pilot::Learn() {
  OfferedSkills* const offer = *OfferedSkills::instance;
  if (!offer || offer->lastPlayerLevel >= Game().playerEntity()->level().value) return;
  const std::vector<GameEntity*> cards = SkillDraw(Game()).Draw();
  if (cards.empty()) return;
  const bool isFirst = offer->lastPlayerLevel == 0;  // with one spell alone a run is slow
  SkillDraw::Learn(*cards[isFirst ? 0 : static_cast<size_t>(engine::Random::Range(0, static_cast<int>(cards.size())))]);
  offer->lastPlayerLevel++;
}

void Pilot::Release() {
  if (std::exchange(isHolding, false)) Pointer::Feed({Pointer::Change::Release, 0, kThumb});
  way = Vec2(0);
}

std::vector<Vec2> Pilot::Seen(const ecs::GroupOf<GameEntity>& group) {
  std::vector<Vec2> ways;
  for (const GameEntity* each : group.All()) {
    const Vec2 there = Vec2(each->position().value) - Place();
    if (std::abs(there.x) < kScreen.x && std::abs(there.y) < kScreen.y) ways.push_back(there);
  }
  return ways;
}

Vec2 Pilot::Choose() const {
  if (goal) return glm::distance(*goal, Place()) > 0.5f ? engine::Normalized(*goal - Place()) : Vec2(0);
  if (manner == Manner::Duels || (manner == Manner::Gathers && Game().isBossCage())) return Duel();
  return manner == Manner::Flees ? Flee() : Gather();
}

// The least threatened of all ways, standing still included. Gems are worth some risk.
Vec2 Pilot::Duel() const {
  std::vector<Vec2> near = Seen(gems);
  if (const auto cage = Game().bossCageEntity()) {  // those beyond its walls can wait
    const Vec2 middle = Vec2(cage->position().value) - Place();
    const float half = 15 * cage->size().value;
    std::erase_if(near, [&](Vec2 there) {
      const Vec2 off = glm::abs(there - middle);
      return std::max(off.x, off.y) > half;
    });
  }
  const Vec2 gem = near.empty() ? Vec2(0) : engine::Normalized(Nearest(near));
  Vec2 best(0);
  float least = Threat(best, near.empty());
  for (int i = 0; i < 24; i++) {
    const float angle = static_cast<float>(i) * 0.2618f;
    const Vec2 there(std::cos(angle), std::sin(angle));
    const float threat = Threat(there, near.empty()) - 0.5f * glm::dot(there, way) - 0.4f * glm::dot(there, gem);
    if (threat < least) least = threat, best = there;
  }
  return best;
}

// What would come close to him in the next second, if he went there and everything flew on as it does.
float Pilot::Threat(Vec2 way, bool seeksBoss) {
  GameContext& game = Game();
  float threat = 0;
  for (float time = 0.1f; time < 1.01f; time += 0.1f) {
    const Vec2 place = Place() + way * game.playerEntity()->speed().value * time;
    const auto add = [&](Vec2 there, float reach) {
      threat += std::max(0.0f, reach - glm::distance(place, there)) * (1.1f - time);
    };
    for (const GameEntity* each : game.GetGroup(M::AllOf({M::Position, M::Damage}).NoneOf({M::Player})).All()) {
      if (!each->isEnemy() && !each->isBossSkill() && !each->isRanged()) continue;  // his own
      Vec2 there(each->position().value);
      if (each->hasDirection() && each->hasSpeed()) {
        there += Vec2(each->direction().value) * each->speed().value * time;
      }
      const float radius = each->isEnemy() ? each->radius().value : 0.4f * (each->hasSize() ? each->size().value : 1);
      add(there, radius + (each->isBoss() ? 2.5f : 1.3f));
      if (each->isGuardian() || each->isBossEncounter() || (each->isBoss() && seeksBoss))
        threat += 0.3f * std::max(0.0f, glm::distance(place, there) - 7);  // spells reach nine
    }
    for (const GameEntity* each : game.GetGroup(M::AllOf({M::EnemyRangeLaser, M::Collider})).All()) {
      const engine::Footprint beam = each->collider().value->Measure();
      const Vec2 across(-beam.axis.y, beam.axis.x), from = place - beam.center;
      add(beam.center + beam.axis * std::clamp(glm::dot(from, beam.axis), -beam.half.x, beam.half.x) +
              across * std::clamp(glm::dot(from, across), -beam.half.y, beam.half.y),
          1.5f);
    }
    for (const GameEntity* each : game.GetGroup(M::SkillTargetObject).All()) {
      if (!each->skillTargetObject().value) continue;  // it has just ended
      const engine::SceneObject& mark = *each->skillTargetObject().value;
      if (each->isEnemySkillSmash()) add(Vec2(mark.Position()), 4.5f);
      if (!each->isEnemyCharge()) continue;
      const Vec2 lane = -engine::Normalized(Vec2(mark.Forward())), from = place - Vec2(mark.Position());
      add(Vec2(mark.Position()) + lane * std::max(0.0f, glm::dot(from, lane)), 3.5f);
    }
    if (const auto cage = game.bossCageEntity()) {
      const Vec2 edge = glm::abs(place - Vec2(cage->position().value)) - 15.0f * cage->size().value;
      const Vec2 near = glm::max(Vec2(0), edge + 10.0f);  // or he is cornered
      threat += 0.02f * glm::dot(near, near);
    }
  }
  return threat;
}

Vec2 Pilot::Flee() const {
  const std::vector<Vec2> seen = Seen(enemies);
  return seen.empty() ? Vec2(0) : -engine::Normalized(Nearest(seen));
}

// To the gem that is nearest and least guarded, around whoever stands in the way; without one in a circle.
Vec2 Pilot::Gather() const {
  const std::vector<Vec2> seen = Seen(enemies);
  Vec2 goal = engine::Normalized(Vec2(-Place().y, Place().x) - 0.2f * Place());
  float nearest = 14;
  for (const Vec2 gem : Seen(gems)) {
    const auto guards = std::count_if(seen.begin(), seen.end(), [gem](Vec2 e) { return glm::distance(e, gem) < 2.5f; });
    const float cost = glm::length(gem) + 4 * static_cast<float>(guards);
    if (cost < nearest) nearest = cost, goal = engine::Normalized(gem);
  }
  Vec2 best(0);
  float least = 1e9f;
  for (int i = 0; i < 24; i++) {
    const float angle = static_cast<float>(i) * 0.2618f;
    const Vec2 there(std::cos(angle), std::sin(angle));
    const float danger = Danger(seen, there) - 0.5f * glm::dot(there, goal) - 0.1f * glm::dot(there, way);
    if (danger < least) least = danger, best = there;
  }
  return best;
}
