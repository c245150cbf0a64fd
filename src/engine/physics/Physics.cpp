#include "engine/physics/Physics.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/glm.hpp>
#include <memory_resource>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/core/Guard.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Static.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Contact.h"
#include "engine/physics/Overlap.h"

namespace engine {
namespace {

constexpr float kLongestStep = 1 / 30.0f;  // a longer frame is split
constexpr float kCrowdShare = 0.5f;        // of an overlap that two movable bodies leave in a step: no trembling

// A collider as it stands in this step.
struct Shape {
  Collider* collider;
  Body* body;
  Footprint footprint;
  Vec2 arm;  // from the body's place to the center
  Vec2 low, high;
  uint32_t bit, pushes, reports;  // its layer, and the layers it meets
  bool trigger;
};

struct Pair {
  Ref<Collider> a, b;
  int layerA, layerB;
  bool trigger;
  bool entered = false;
  uint32_t lastStep = 0;
  uint64_t key;
};

}  // namespace

struct Physics::World {
  World() { reports.fill(~0u); }

  void Step(float delta) {
    step++;
    MoveKinematically();
    Gather();
    const int parts = std::max(1, static_cast<int>(std::ceil(delta / kLongestStep - 1e-3f)));
    for (int i = 0; i < parts; i++) {
      Advance(delta / static_cast<float>(parts));
      Place();
      FindTouching();
      for (const auto& [a, b] : walls) {
        if (const auto overlap = FindOverlap(a->footprint, b->footprint)) Separate(*a, *b, *overlap, 1);
      }
    }
    for (Body* body : bodies) {
      if (body->place != body->Position()) body->SetPosition(body->place);
    }
    Report();
  }

  void MoveKinematically() {
    for (Body* body : bodies) {
      if (body->nextPosition) body->SetPosition(*std::exchange(body->nextPosition, {}));
      if (body->nextAngle) body->SetAngle(*std::exchange(body->nextAngle, {}));
      body->place = body->Position();
      body->inverseMass = body->isKinematic ? 0 : 1 / std::max(body->mass, 1e-4f);
    }
  }

  void Gather() {
    shapes.clear();
    for (Collider* collider : colliders) {
      if (collider->IsDoomed()) continue;
      const Footprint footprint = collider->Measure();
      if (footprint.IsEmpty()) continue;
      const int layer = collider->Object().layer;
      Body* body = collider->GetBody();
      shapes.push_back({collider,
                        body,
                        footprint,
                        footprint.center - (body ? body->place : Vec2(0)),
                        {},
                        {},
                        1u << layer,
                        pushes[layer],
                        reports[layer],
                        collider->isTrigger});
    }
  }

  void Advance(float delta) {
    for (Body* body : bodies) {
      body->velocity /= 1 + body->drag * delta;
      body->place += body->velocity * delta;
    }
    for (const Rope* rope : ropes) Pull(*rope);
  }

  void Pull(const Rope& rope) const {
    Body* own = rope.Get<Body>();
    const Body* other = nullptr;
    if (!own) return;
    for (const Body* body : bodies) {
      if (body != own && body->Object().layer == rope.layer &&
          (!other || glm::distance(body->place, own->place) < glm::distance(other->place, own->place))) {
        other = body;
      }
    }
    if (!other) return;
    const Vec2 way = own->place - other->place, out = Normalized(way);
    if (glm::dot(way, way) <= rope.length * rope.length) return;
    own->place = other->place + out * rope.length;
    own->velocity -= out * std::max(0.0f, glm::dot(own->velocity - other->velocity, out));
  }

  // Puts every shape where its body is now, and orders them from the lowest up.
  void Place() {
    order.clear();
    for (size_t i = 0; i < shapes.size(); i++) {
      Shape& shape = shapes[i];
      Footprint& footprint = shape.footprint;
      if (shape.body) footprint.center = shape.body->place + shape.arm;
      Vec2 reach = footprint.half;
      if (!footprint.isCircle) {
        const Vec2 axis = glm::abs(footprint.axis);
        reach = {axis.x * reach.x + axis.y * reach.y, axis.y * reach.x + axis.x * reach.y};
      }
      shape.low = footprint.center - reach;
      shape.high = footprint.center + reach;
      if (shape.low.y < shape.high.y) order.emplace_back(shape.low.y, static_cast<uint32_t>(i));  // false for NaN
    }
    std::sort(order.begin(), order.end());
  }

  // The crowd is pushed apart at once, and only then off the walls, so that it can't push anybody through them.
  void FindTouching() {
    walls.clear();
    for (size_t i = 0; i < order.size(); i++) {
      Shape& a = shapes[order[i].second];
      const uint32_t meets = a.pushes | a.reports;
      for (size_t j = i + 1; j < order.size() && order[j].first < a.high.y; j++) {
        Shape& b = shapes[order[j].second];
        if (!(meets & b.bit) || b.low.x >= a.high.x || b.high.x <= a.low.x) continue;
        Meet(a, b);
      }
    }
  }

  void Meet(Shape& a, Shape& b) {
    const bool trigger = a.trigger || b.trigger;
    if (a.body == b.body && (a.body || !trigger)) return;
    const bool told = a.reports & b.bit;
    if (trigger ? !told : !told && !Movable(a) && !Movable(b)) return;
    const std::optional<Overlap> overlap = FindOverlap(a.footprint, b.footprint);
    if (!overlap) return;
    if (told) Touch(a, b, trigger);
    if (trigger) return;
    if (Movable(a) && Movable(b)) {
      Separate(a, b, *overlap, kCrowdShare);
    } else if (Movable(a) || Movable(b)) {
      walls.emplace_back(&a, &b);
    }
  }

  static bool Movable(const Shape& shape) { return shape.body && shape.body->inverseMass > 0; }

  void Touch(const Shape& first, const Shape& second, bool trigger) {
    const bool inOrder = first.collider->serial < second.collider->serial;
    Collider* a = inOrder ? first.collider : second.collider;
    Collider* b = inOrder ? second.collider : first.collider;
    const uint64_t key = static_cast<uint64_t>(a->serial) << 32 | b->serial;
    const auto [place, isNew] = pairs.try_emplace(key);
    Pair& pair = place->second;
    if (isNew) {
      pair = {a, b, 0, 0, false, false, 0, key};
      byAge.push_back(&pair);
    }
    pair.layerA = a->Object().layer;
    pair.layerB = b->Object().layer;
    pair.trigger = trigger;
    pair.lastStep = step;
  }

  static void Separate(Shape& a, Shape& b, const Overlap& overlap, float share) {
    Vec2 normal = overlap.normal;
    if (normal == Vec2(0)) {  // on one spot: every pair another way, the same in every run
      const float angle = 2.4f * static_cast<float>((a.collider->serial + 7 * b.collider->serial) % 1000);
      normal = {std::cos(angle), std::sin(angle)};
    }
    const float massA = a.body ? a.body->inverseMass : 0, massB = b.body ? b.body->inverseMass : 0;
    const float push = overlap.depth * share / (massA + massB);
    const Vec2 speedA = a.body ? a.body->velocity : Vec2(0), speedB = b.body ? b.body->velocity : Vec2(0);
    const float closing = std::max(0.0f, glm::dot(speedA - speedB, normal)) / (massA + massB);
    Shift(a, -normal * massA, push, closing);
    Shift(b, normal * massB, push, closing);
  }

  static void Shift(Shape& shape, Vec2 way, float push, float closing) {
    if (way == Vec2(0)) return;
    shape.body->place += way * push;
    shape.body->velocity += way * closing;
    shape.footprint.center = shape.body->place + shape.arm;
  }

  void Report() {
    for (size_t i = 0; i < byAge.size(); i++) {
      Pair& pair = *byAge[i];
      if (pair.lastStep == step) {
        if (!IsUsable(pair)) continue;  // an earlier report switched one of the two off
        if (!std::exchange(pair.entered, true)) {
          Tell(pair, &ContactHandler::OnTriggerEnter, &ContactHandler::OnCollisionEnter);
        }
        Tell(pair, &ContactHandler::OnTriggerStay, &ContactHandler::OnCollisionStay);
      } else if (pair.entered) {
        Tell(pair, &ContactHandler::OnTriggerExit, &ContactHandler::OnCollisionExit, true);
      }
    }
    std::erase_if(byAge, [this](const Pair* pair) { return pair->lastStep != step && pairs.erase(pair->key) > 0; });
  }

  // Handlers may have switched off or destroyed one of the two.
  static bool IsUsable(const Pair& pair) { return IsUsable(pair.a) && IsUsable(pair.b); }
  static bool IsUsable(const Collider* collider) {
    return collider && collider->IsActiveAndEnabled() && !collider->IsDoomed();
  }

  using Hook = void (ContactHandler::*)(const Contact&);

  static void Tell(const Pair& pair, Hook ifTrigger, Hook ifSolid, bool over = false) {
    const Hook report = pair.trigger ? ifTrigger : ifSolid;
    TellSide(pair, pair.a, pair.b, pair.layerB, report, over);
    TellSide(pair, pair.b, pair.a, pair.layerA, report, over);
  }

  static void TellSide(const Pair& pair, Collider* own, Collider* other, int layer, Hook report, bool over) {
    if (!own || (!over && !IsUsable(pair))) return;
    const Contact contact{own, other, other ? &other->Object() : nullptr, layer};
    SceneObject& object = own->Object();
    const Body* body = own->GetBody();
    TellObject(object, contact, report);
    if (body && &body->Object() != &object) TellObject(body->Object(), contact, report);
  }

  static void TellObject(SceneObject& object, const Contact& contact, Hook report) {
    for (size_t i = 0; i < object.Components().size(); i++) {
      Component* component = object.Components()[i];
      ContactHandler* handler = CastTo<ContactHandler>::From(component);
      if (handler && component->IsActiveAndEnabled() && !component->IsDoomed()) {
        Guarded("contact", [&] { (handler->*report)(contact); });
      }
    }
  }

  std::vector<Body*> bodies;
  std::vector<Collider*> colliders;
  std::vector<Rope*> ropes;
  std::array<uint32_t, kLayers> pushes{}, reports;
  bool held = false;
  uint32_t step = 0, lastSerial = 0;

  std::vector<Shape> shapes;
  std::vector<std::pair<float, uint32_t>> order;
  std::vector<std::pair<Shape*, Shape*>> walls;
  std::pmr::unsynchronized_pool_resource memory;
  std::pmr::unordered_map<uint64_t, Pair> pairs{&memory};
  std::vector<Pair*> byAge;
};

Physics::World& Physics::Get() {
  static Static<World> world;
  return *world;
}

void Physics::Step(float delta) {
  if (delta > 0 && !Get().held) Get().Step(delta);
}

bool Physics::IsHeld() { return Get().held; }
void Physics::SetHeld(bool value) { Get().held = value; }

Meeting Physics::GetMeeting(int layerA, int layerB) {
  const World& world = Get();
  const uint32_t bit = 1u << layerB;
  return world.reports[layerA] & bit ? Meeting::Report : world.pushes[layerA] & bit ? Meeting::Push : Meeting::None;
}

void Physics::SetMeeting(int layerA, int layerB, Meeting value) {
  const auto write = [value](int own, int other) {
    const uint32_t bit = 1u << other;
    uint32_t &pushes = Get().pushes[own], &reports = Get().reports[own];
    pushes = value == Meeting::Push ? pushes | bit : pushes & ~bit;
    reports = value == Meeting::Report ? reports | bit : reports & ~bit;
  };
  write(layerA, layerB);
  write(layerB, layerA);
}

int Physics::CircleCast(Vec2 origin, float radius, Vec2 direction, float length, uint32_t layers) {
  const Vec2 end = origin + Normalized(direction) * length;
  const std::vector<Collider*>& all = Get().colliders;
  return static_cast<int>(std::count_if(all.begin(), all.end(), [&](const Collider* collider) {
    if (!(layers >> collider->Object().layer & 1) || collider->IsDoomed()) return false;
    const Footprint footprint = collider->Measure();
    return !footprint.IsEmpty() && SweepMeets(origin, end, radius, footprint);
  }));
}

void Physics::Add(Body& body) { Get().bodies.push_back(&body); }
void Physics::Add(Rope& rope) { Get().ropes.push_back(&rope); }
void Physics::Add(Collider& collider) {
  collider.serial = ++Get().lastSerial;
  Get().colliders.push_back(&collider);
}
void Physics::Remove(Body& body) { std::erase(Get().bodies, &body); }
void Physics::Remove(Rope& rope) { std::erase(Get().ropes, &rope); }
void Physics::Remove(Collider& collider) { std::erase(Get().colliders, &collider); }

}  // namespace engine
