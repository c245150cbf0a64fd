#include "run/spells/Ways.h"

#include <algorithm>
#include <cmath>

#include "base/sounds/SfxManager.h"
#include "engine/core/Error.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/data/Numbers.h"
#include "engine/physics/Body.h"
#include "engine/world/LineRenderer.h"
#include "player/skills/EntityUtils.h"
#include "run/combat/Hits.h"
#include "run/spells/CastClock.h"
#include "run/spells/Targets.h"

using engine::Vec2;
using engine::Vec3;
using E = GameEntity;

namespace {

constexpr float kTick = 0.2f;    // seconds between two hits of objects whose damage counts by the second
constexpr float kCaught = 1.5f;  // units from the hero at which he catches an object
constexpr float kOverGround = -2.5f;

GameContext& Game() { return Contexts::sharedInstance().game; }
float Now() { return Contexts::sharedInstance().gameState.time().value; }

// Damage by the second is paid out in ticks. At each tick an enemy in reach is hit: then this returns true.
bool Tick(E& object, E& enemy, bool isReached) {
  const float since = Now() - object.lastActiveTime().value;
  if (since < kTick) return false;
  object.ReplaceLastActiveTime(Now());
  if (isReached) Hits::Strike(enemy, object, object.damage().value * static_cast<double>(since));
  return isReached;
}

void SetAngle(E& beam, float degrees) {
  beam.rigidbody().value->MoveRotation(degrees);
  beam.visual().gameObject->SetEuler({0, 0, degrees});
}

void SetLines(E& object, int index, Vec3 place) {
  for (const engine::Ref<engine::LineRenderer>& line : object.lineRenderer().value) {
    line->SetCount(std::max(line->Count(), index + 1));
    line->SetPoint(index, place);
  }
}

}  // namespace

namespace Ways {

E* TargetOf(const E& object) {
  const auto target = object.hasTargetEntity() ? GetEntityWithId(Game(), object.targetEntity().id) : nullptr;
  return target && !target->gettingDestroyed() ? &*target : nullptr;
}

float AgeOf(const E& object) { return Now() - object.lastActiveTime().value; }

bool IsTime(E& object, float seconds) {
  if (!object.hasLastFiredTime()) object.AddLastFiredTime(Now());
  const float last = object.lastFiredTime().value;
  if (!CastClock::IsOver(last, seconds)) return false;
  object.ReplaceLastFiredTime(CastClock::NextAfter(last, seconds));
  return true;
}

void Place(E& object, Vec3 place) {
  object.ReplacePosition(place);
  if (object.hasRigidbody()) object.rigidbody().value->MovePosition(Vec2(place));
}

// ---- Around the hero

void StayWithHero(E& object) { object.rigidbody().value->MovePosition(Vec2(Targets::HeroPlace())); }

void CircleHero(E& object) {
  constexpr float kTurn = 18;  // degrees a second, for each unit of speed
  const Vec3 way = engine::RotateAround(object.distanceToPlayer().value, Vec3(0),
                                        kTurn * object.speed().value * engine::Time::Delta());
  object.ReplaceDistanceToPlayer(way);
  object.rigidbody().value->MovePosition(Vec2(Targets::HeroPlace() + way));
}

void ReturnToHero(E& object) {
  const Vec2 way(Targets::HeroPlace() - object.position().value);
  object.ReplaceDirection(Vec3(engine::Normalized(way), 0));
  if (glm::length(way) <= kCaught) object.gettingDestroyed(true);
}

void OutAndBack(E& object, float seconds) {
  constexpr float kSlowest = 0.1f, kBackIn = 0.6f;  // part of its speed when it turns; of `seconds`, to get fast again
  if (!object.hasTargetSpeed()) object.AddTargetSpeed(object.speed().value);
  const float full = object.targetSpeed().value, out = AgeOf(object) / seconds;
  object.ReplaceSpeed(out < 1 ? engine::SmoothStep(full, kSlowest * full, out)
                              : engine::SmoothStep(kSlowest * full, full, (out - 1) / kBackIn));
  if (out >= 1) ReturnToHero(object);
}

void Swell(E& object, float size) {
  const float half = object.duration().value / 2;
  const Vec3 scale(size * std::max(0.0f, 1 - std::abs(AgeOf(object) - half) / half));
  object.visual().gameObject->SetLocalScale(scale);
  if (object.hasPhysicsGO()) object.physicsGO().gameObject->SetLocalScale(scale);
}

// ---- Beams

void Point(E& beam, Vec3 way, float delay) {
  if (Game().hasRing3_2()) delay /= 2;
  const float now = beam.rigidbody().value->Angle(), goal = glm::degrees(std::atan2(way.y, way.x)) - 90;
  if (delay <= 0 || !beam.hasRotation()) {  // a new beam points there at once
    beam.ReplaceRotation(-way);
    return SetAngle(beam, goal);
  }
  constexpr float kFrame = 1 / 60.0f;  // the turn is worked out for this frame time, and is the same on each device
  float speed = 0;
  const float part = std::pow(engine::SmoothDamp(1, 0, speed, delay, kFrame), engine::Time::Delta() / kFrame);
  SetAngle(beam, goal - part * std::remainder(goal - now, 360.0f));  // the beam turns the shorter way round
}

void PointFromHead(E& beam, Vec3 way) {
  Place(beam, Game().playerHead().transform->Position());
  Point(beam, way);
}

void PointAhead(E& beam) { PointFromHead(beam, Targets::HeroWay()); }

void BreatheAhead(E& breath) {
  PointAhead(breath);
  Point(breath, Targets::HeroWay(), 0);
}

void Turn(E& beam, float degrees) { SetAngle(beam, beam.rigidbody().value->Angle() + degrees * engine::Time::Delta()); }

// ---- Riders: objects that stay on another one

E& Carry(E& carrier, const SpellObject& rider) {
  E& created = Spell::Of(carrier).Put(rider, carrier.position().value);
  created.AddTargetEntity(carrier.id().value);
  return created;
}

E* Ride(E& rider) {
  if (!rider.hasTargetEntity()) throw engine::Error("it rides on nobody: Ways::Carry puts a rider onto its carrier");
  E* carrier = TargetOf(rider);
  if (carrier) {
    Place(rider, carrier->position().value);
  } else {
    rider.gettingDestroyed(true);
  }
  return carrier;
}

// ---- Hunters, and trails

E* Hunt(E& hunter, AttackStrategy strategy, bool evenInTheAir) {
  constexpr float kReach = 3, kSpeed = 10;  // units; speed for each unit of the hunter's own
  E* enemy = TargetOf(hunter);
  if (!enemy) enemy = Targets::ChoosePrey(strategy, evenInTheAir);
  if (!enemy) return nullptr;
  hunter.ReplaceTargetEntity(enemy->id().value);
  engine::Body& body = *hunter.rigidbody().value;
  const Vec2 way = Vec2(enemy->position().value) - body.Position();
  body.drag = 1;
  const float farthest = glm::length(way) / engine::Time::Delta();  // faster, the hunter would fly past its prey
  body.velocity = engine::Normalized(way) * std::min(kSpeed * hunter.speed().value, farthest);
  const bool isHit = Tick(hunter, *enemy, glm::length(way) < kReach);
  if (isHit && enemy->isContainer()) {
    hunter.RemoveTargetEntity();  // a box far from the hero can't be broken: the hunter would never leave it
  } else if (isHit) {
    SfxManager::PlayOnSkill(EntityUtils::GetSkillTypeFromEntity(hunter), OnWhen::HIT,
                            enemy->hasVisual() ? enemy->visual().gameObject.Get() : nullptr);
  }
  return enemy;
}

void LieAlong(E& object, Vec3 way) {
  object.AddDirection(way);
  object.AddRotation(way);
}

void Trail(E& object, float length, const SpellObject& patch) {
  const Vec3 place = object.position().value;
  if (!object.hasLastPosition()) object.AddLastPosition(place);
  Vec3 last = object.lastPosition().value;
  const Vec3 way = engine::Normalized(place - last);
  for (auto count = static_cast<int>(glm::distance(place, last) / length); count > 0; count--) {
    last += way * length;
    LieAlong(Spell::Of(object).Put(patch, last), way);
  }
  object.ReplaceLastPosition(last);
}

// ---- Lightning

void MakeFifthCritical(E& skill, const SpellObjects& strikes) {
  if (!Game().hasRing4_2()) return;
  for (E* strike : strikes) {
    const int before = skill.hasCount() ? skill.count().value : 0;
    if (before == 4) strike->ReplaceCritChance(100);
    skill.ReplaceCount((before + 1) % 5);
  }
}

void Chain(E& chain, int count, const std::function<void(E&)>& onLink,
           E* (*choose)(EnemyTargeter::List left, Vec3 from)) {
  constexpr double kStronger = 0.005;  // with the perk for it, damage that each leap adds
  Vec3 from = chain.position().value;
  SetLines(chain, 0, from);
  const EnemyTargeter::List near = Game().closeEnemies().list.Copy();
  E* enemy = TargetOf(chain);  // the first enemy may be one that has been hit already
  for (int i = 0; i < count; i++) {
    if (!enemy) {
      enemy = choose ? choose(near, from) : EnemyTargeter::SelectTarget(AttackStrategy::CHAINLIGHTNING, near, count);
    }
    if (!enemy) break;
    from = enemy->position().value;
    SetLines(chain, i + 1, from + Vec3(0, 0, kOverGround));
    Hits::Strike(*enemy, chain, chain.damage().value * (Game().hasAmulet4_2() ? 1 + kStronger * i : 1));
    if (onLink && !enemy->isContainer()) onLink(*enemy);
    enemy = nullptr;
  }
  chain.gettingDestroyed(true);
}

E* TakeNearest(EnemyTargeter::List left, Vec3 from) {
  E* nearest = nullptr;
  for (E* each : left) {
    const auto distance = [from](const E& enemy) { return glm::distance(Vec2(enemy.position().value), Vec2(from)); };
    if (!nearest || distance(*each) < distance(*nearest)) nearest = each;
  }
  if (nearest) left.Remove(nearest);
  return nearest;
}

E* Channel(E& channel, Vec3 from, AttackStrategy strategy) {
  E* enemy = TargetOf(channel);
  // Another enemy for each channel, or they would lie on top of each other.
  if (!enemy && (enemy = Targets::ChooseOther(channel, strategy))) Take(channel, *enemy);
  if (!enemy || enemy->distanceToPlayerSqr().value >= EnemyTargeter::playerAttackRange) {
    channel.gettingDestroyed(true);
    return nullptr;
  }
  Hold(channel, from, *enemy);
  return enemy;
}

void Take(E& channel, E& enemy) {
  channel.ReplaceTargetEntity(enemy.id().value);
  channel.ReplaceStartTime(Now());
  channel.ReplaceLastActiveTime(Now() + kTick);
  SfxManager::PlayOnSkill(SkillType::CHANNELLIGHTNING, OnWhen::CAST);  // the same sound for evolved spells
}

void Hold(E& channel, Vec3 from, E& enemy) {
  Stretch(channel, from, enemy, 5 * *ChannelLightningLineSpeed * (Now() - channel.startTime().value));
  Tick(channel, enemy, true);
}

void Stretch(E& channel, Vec3 from, const E& enemy, float part) {
  constexpr float kTipHeight = -2, kOut = 0.2f;  // height of the tip; units between the start and the first point
  const Vec2 way(enemy.position().value - from), out = engine::Normalized(way);
  const Vec3 begin = from + Vec3(out * kOut, 0), tip(Vec2(from) + way * std::min(1.0f, part), kTipHeight);
  channel.ReplacePosition(begin);
  SetLines(channel, 0, begin);
  SetLines(channel, 1, tip);
  if (channel.hasHitEffectObject()) {
    channel.hitEffectObject().value->SetPosition(tip);
    channel.hitEffectObject().value->SetActive(true);
  }
}

void Hide(E& channel) {
  for (const engine::Ref<engine::LineRenderer>& line : channel.lineRenderer().value) line->SetCount(0);
  if (channel.hasHitEffectObject()) channel.hitEffectObject().value->SetActive(false);
}

}  // namespace Ways
