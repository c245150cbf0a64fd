#include <glm/glm.hpp>

#include "Golden.h"
#include "TestGame.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Contact.h"
#include "engine/physics/Overlap.h"
#include "engine/physics/Physics.h"

using namespace engine;

namespace {

struct Ear : Component, ContactHandler {
  void OnTriggerEnter(const Contact& contact) override {
    heard += " enters";
    met.push_back(contact.layer);
  }
  void OnTriggerExit(const Contact&) override { heard += " leaves"; }
  void OnCollisionEnter(const Contact&) override { heard += " hits"; }
  void OnCollisionExit(const Contact&) override { heard += " parts"; }
  std::string heard;
  std::vector<int> met;  // layers of the bodies that it met
};

std::string Told(Vec2 v) {
  v = glm::round(v * 100.0f) / 100.0f + 0.0f;  // no "-0.00"
  return fmt::format("{:.2f} {:.2f}", v.x, v.y);
}

}  // namespace

class MeetingsTest : public TestGame {};

// Each shape beside each other: how far the first has to move to leave the second, and whom a shot on its way meets.
TEST_F(MeetingsTest, ShapesOverlapAsBefore) {
  const Vec2 turned(std::cos(0.5f), std::sin(0.5f));
  const std::pair<const char*, Footprint> shapes[] = {{"circle", {{0, 0}, {1, 0}, {1, 1}, true}},
                                                      {"large circle", {{0, 0}, {1, 0}, {3, 3}, true}},
                                                      {"box", {{0, 0}, {1, 0}, {2, 1}, false}},
                                                      {"high box", {{0, 0}, {1, 0}, {0.5f, 3}, false}},
                                                      {"turned box", {{0, 0}, turned, {2, 1}, false}}};
  std::string text;
  for (const auto& [nameA, a] : shapes) {
    for (const auto& [nameB, b] : shapes) {
      text += fmt::format("{} and {}\n", nameA, nameB);
      for (const Vec2 way : {Vec2(0, 0), Vec2(0.4f, 0.1f), Vec2(-0.2f, 0.9f), Vec2(1.7f, -1.2f), Vec2(-2.6f, 0.3f),
                             Vec2(0.3f, 3.2f), Vec2(-3.4f, -2.4f), Vec2(5.5f, 0)}) {
        Footprint there = b;
        there.center = way;
        const std::optional<Overlap> overlap = FindOverlap(a, there);
        text += "  at " + Told(way) +
                (overlap ? fmt::format(" by {:.2f} toward {}\n", overlap->depth, Told(overlap->normal)) : " none\n");
      }
    }
  }
  for (const auto& [name, shape] : shapes) {
    text += fmt::format("shots at {}:", name);
    for (const float radius : {0.1f, 0.8f}) {
      for (int i = 0; i < 40; i++) {
        const Vec2 from(-6 + i % 8 * 1.6f, 4.5f - static_cast<float>(i / 8) * 0.9f);
        text += SweepMeets(from, from + Vec2(2.5f, -3.1f), radius, shape) ? "x" : ".";
      }
      text += " ";
    }
    text += SweepMeets({0.5f, 0}, {0.5f, 0}, 0.1f, shape) ? "x" : ".";
    text += SweepMeets({5, -5}, {5, 5}, 0.1f, shape) ? "x\n" : ".\n";
  }
  ExpectGolden("overlaps", text, 0.011);
}

// Everybody runs into everybody, slowly, fast and aslant: where both are afterwards, how fast, and what they heard.
TEST_F(MeetingsTest, WhoRunsIntoWhomGoesOnAsBefore) {
  struct Kind {
    const char* name;
    bool isBox, hasBody, isKinematic, isTrigger;
    float mass, degrees;
  };
  const Kind kinds[] = {
      {"enemy", false, true, false, false, 1, 0},   {"ogre", false, true, false, false, 3, 0},
      {"boss", false, true, false, false, 50, 0},   {"crate", true, true, false, false, 2, 20},
      {"platform", true, true, true, false, 1, 0},  {"area", false, true, true, true, 1, 0},
      {"pillar", false, false, false, false, 1, 0}, {"wall", true, false, false, false, 1, 35},
      {"gate", true, false, false, true, 1, 0},
  };
  const auto make = [](const Kind& kind, Vec2 place, Vec2 velocity) {
    SceneObject* object = SceneObject::Make(kind.name);
    object->SetPosition(Vec3(place, 0));
    object->SetEuler({0, 0, kind.degrees});
    Collider* collider =
        kind.isBox ? static_cast<Collider*>(object->Add<BoxCollider>()) : object->Add<CircleCollider>();
    collider->isTrigger = kind.isTrigger;
    if (kind.hasBody) {
      auto* body = object->Add<Body>();
      body->isKinematic = kind.isKinematic;
      body->mass = kind.mass;
      body->velocity = velocity;
    }
    object->Add<Ear>();
    return object;
  };
  std::string text;
  for (const Kind& own : kinds) {
    if (!own.hasBody) continue;
    text += std::string(own.name) + "\n";
    for (const Kind& other : kinds) {
      for (const auto& [how, place, velocity] : {std::tuple("slowly", Vec2(-1.2f, 0.1f), Vec2(2, 0)),
                                                 {"fast", Vec2(-4, 0.2f), Vec2(90, 0)},
                                                 {"aslant", Vec2(-1, -1.1f), Vec2(4, 5)}}) {
        SceneObject *a = make(own, place, velocity), *b = make(other, {0, 0}, {-0.5f, 0});
        text += fmt::format("  {} against {}:", how, other.name);
        for (int i = 0; i < 16; i++) {
          Physics::Step(0.025f);
          if (i % 5 != 0) continue;
          text += " " + Told(Vec2(a->Position())) + " and " + Told(Vec2(b->Position())) + " |";
        }
        text += " speed " + Told(a->Get<Body>()->velocity) + a->Get<Ear>()->heard + "\n";
        EXPECT_EQ(a->Get<Ear>()->heard, b->Get<Ear>()->heard);
        a->SetActive(false), b->SetActive(false);
        Step();
      }
    }
  }
  ExpectGolden("meetings", text, 0.03);
}

// On objects of any size and direction: where on the ground each collider lies.
TEST_F(MeetingsTest, CollidersFollowTheirObjects) {
  SceneObject* above = SceneObject::Make("above");
  above->SetPosition({3, -2, 1});
  SceneObject* object = SceneObject::Make("object", above);
  object->SetLocalPosition({1, 0.5f, 0});
  std::string text;
  for (const Vec3 scale : {Vec3(1), Vec3(2, 0.5f, 1), Vec3(-1, 3, 1), Vec3(0, 1, 1)}) {
    for (const Vec3 angles : {Vec3(0), Vec3(0, 0, 90), Vec3(0, 0, 200), Vec3(90, 0, 30), Vec3(0, 90, 0)}) {
      above->SetEuler(angles);
      object->SetLocalScale(scale);
      text += fmt::format("scale {} {} turned {} {} {}:", scale.x, scale.y, angles.x, angles.y, angles.z);
      auto *circle = object->Add<CircleCollider>(), *dot = object->Add<CircleCollider>();
      auto *box = object->Add<BoxCollider>(), *nothing = object->Add<BoxCollider>();
      dot->radius = 0.1f, dot->offset = {1, 0.5f};
      box->size = {3, 0.2f}, box->offset = {-1, 0};
      nothing->size = {-1, 1};
      for (Collider* each : std::initializer_list<Collider*>{circle, dot, box, nothing}) {
        const Footprint found = each->Measure();
        text += fmt::format(" | {} at {} half {} along {}{}", found.isCircle ? "circle" : "box", Told(found.center),
                            Told(found.half), Told(found.axis), found.IsEmpty() ? " empty" : "");
        each->Destroy();
      }
      text += "\n";
      Step();
    }
  }
  ExpectGolden("colliders", text, 0.011);
}

// Bodies that begin at one place, with and without walls: where they are after some steps.
TEST_F(MeetingsTest, AHeapFlowsApartAsBefore) {
  std::string text;
  for (const bool isBetweenWalls : {false, true}) {
    std::vector<SceneObject*> all;
    for (int i = 0; i < 24; i++) {
      SceneObject* object = all.emplace_back(SceneObject::Make("enemy"));
      object->SetPosition({i % 5 * 0.01f, i % 3 * 0.01f, 0});
      object->Add<CircleCollider>()->radius = i % 7 == 0 ? 1.5f : 0.6f;
      object->Add<Body>()->mass = i % 7 == 0 ? 6 : 1;
      object->Get<Body>()->velocity = {i % 2 ? 3 : 0, 0};
    }
    for (const float side : {-1.0f, 1.0f}) {
      if (!isBetweenWalls) continue;
      SceneObject* wall = all.emplace_back(SceneObject::Make("wall"));
      wall->SetPosition({0, side * 2.5f, 0});
      wall->Add<BoxCollider>()->size = {40, 1};
    }
    for (const int steps : {1, 1, 3, 15, 40}) {
      for (int i = 0; i < steps; i++) Physics::Step(0.02f);
      text += fmt::format("{}after {} more:", isBetweenWalls ? "between walls, " : "", steps);
      for (const SceneObject* each : all) text += " | " + Told(Vec2(each->Position()));
      text += "\n";
    }
    for (SceneObject* each : all) each->Destroy();
    Step();
  }
  ExpectGolden("heaps", text, 0.05);
}

// The first body that it meets may stop it.
TEST_F(MeetingsTest, AFastShotMeetsAllInTheirOrder) {
  constexpr float kPlaces[] = {1, 2.2f, 3, 4.5f, 5.8f, 7, 7.9f, 9};
  for (const float way : {1.0f, -1.0f}) {
    for (int i : {7, 3, 5, 1, 6, 0, 2, 4}) {  // the order in which they were made
      SceneObject* object = SceneObject::Make("enemy");
      object->layer = i;
      object->SetPosition({way * kPlaces[i], i % 3 * 0.2f, 0});
      i % 2 ? object->Add<BoxCollider>()->SetEnabled(true) : object->Add<CircleCollider>()->SetEnabled(true);
    }
    SceneObject* shot = SceneObject::Make("shot");
    auto* collider = shot->Add<CircleCollider>();
    collider->radius = 0.1f;
    collider->isTrigger = true;
    shot->Add<Body>()->velocity = {way * 400, 0};
    auto* ear = shot->Add<Ear>();
    Physics::Step(0.025f);
    EXPECT_EQ(ear->met, (std::vector<int>{0, 1, 2, 3, 4, 5, 6, 7})) << way;
    shot->SetActive(false);
  }
}
