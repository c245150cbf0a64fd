#include "app/Field.h"

#include <fmt/format.h>

#include <glm/glm.hpp>

#include "engine/content/Template.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "engine/core/Tweens.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/world/LineRenderer.h"
#include "engine/world/Particles.h"
#include "engine/world/Pointer.h"

using namespace engine;

COMPONENT(Field);
ASSET(Crowd);

namespace {

constexpr int kEnemies = 7;
constexpr float kCreatureRadius = 0.8f;
constexpr float kGroundSize = 75;
constexpr float kOrbReach = 1.2f, kOrbTurn = 130;
constexpr float kLightningReach = 11, kLightningPause = 0.7f;
constexpr size_t kLightningTargets = 4, kMostGems = 300;
constexpr float kGemReach = 4;

void ShowBurst(const AssetRef& effect, Vec3 place) {
  auto* particles = Assets::Load<Template>(effect)->Copy(place, Quat(1, 0, 0, 0))->Get<ParticleSystem>();
  particles->onStopped.Add(particles, [particles] { particles->Object().Destroy(); });
}

void ShowNumber(const AssetRef& look, Vec3 place, const std::string& value) {
  SceneObject* object = Assets::Load<Template>(look)->Copy(place, Quat(1, 0, 0, 0));
  auto* text = object->Get<WorldText>();
  text->text = value;
  Tweens::Scale(object, 0.4f, 0.15f).FromValue().Eased(Ease::OutBack);
  Tweens::Move(object, place + Vec3(0, 1.2f, 0), 0.7f);
  Tweens::To(
      text, [text] { return text->color.a; }, [text](float alpha) { text->color.a = alpha; }, 0.0f, 0.3f)
      .Delayed(0.4f)
      .OnComplete(object, &SceneObject::Destroy);
}

}  // namespace

void Field::Start() {
  Physics::SetMeeting(kEnemies, kEnemies, Meeting::Push);
  definition = Assets::Load<Crowd>(crowd);
  orbs = Assets::Load<Template>(definition->orbs)->Copy();
  for (int i = 0; i < 4; i++) {
    grounds.emplace_back(Assets::Load<Template>(ground)->Copy(Vec3(0), FromEuler({90, 0, 180})));
  }
  SceneObject* parent = SceneObject::Make("Crowd");
  for (const Crowd::Kind& kind : definition->kinds) {
    const auto creature = Assets::Load<Template>(kind.creature);
    for (int i = 0; i < kind.count; i++) {
      SceneObject* object =
          creature->Copy(PlaceAround(definition->nearest, definition->farthest), Quat(1, 0, 0, 0), parent);
      object->layer = kEnemies;
      object->Add<CircleCollider>()->radius = kCreatureRadius;
      members.push_back(
          {object->Add<Body>(), object->Get<Animator>(), kind.speed * Random::Range(0.8f, 1.2f), kind.hits, kind.hits});
    }
  }
}

Vec3 Field::PlaceAround(float nearest, float farthest) const {
  const Vec3 middle(hero->Position(), 0);
  return RotateAround(middle + Vec3(Random::Range(nearest, farthest), 0, 0), middle, Random::Range(0.0f, 360.0f));
}

void Field::Update() {
  Steer();
  MoveCrowd();
  TurnOrbs();
  if (Time::Now() >= nextLightning) CastLightning();
  TakeGems();
}

void Field::Steer() {
  if (Pointer::IsPressed()) touchStart = Pointer::Position();
  const Vec2 drag = Pointer::IsHeld() ? Pointer::Position() - touchStart : Vec2(0);
  hero->velocity = glm::length(drag) > 10 ? Normalized(drag) * heroSpeed : Vec2(0);
  hero->Get<Animator>()->SetFlag("Idle", hero->velocity == Vec2(0));
  if (hero->velocity.x != 0) hero->Object().SetRotation(LookRotation({hero->velocity.x, 0, 0}));
  const Vec2 middle = hero->Position();
  rig->SetPosition(Vec3(middle, 0));
  for (size_t i = 0; i < grounds.size(); i++) {  // each at the nearest of its places
    const Vec2 first = Vec2(i % 2, i / 2) * kGroundSize;
    grounds[i]->SetPosition(Vec3(first + glm::round((middle - first) / (2 * kGroundSize)) * (2 * kGroundSize), 0));
  }
}

void Field::MoveCrowd() {
  const Vec2 middle = hero->Position();
  for (const Member& member : members) {
    const Vec2 way = middle - member.body->Position();
    member.body->velocity = member.hitsLeft > 0 ? Normalized(way) * member.speed : Vec2(0);
    if (std::abs(way.x) > 0.2f) member.body->Object().SetRotation(LookRotation({way.x, 0, 0}));
  }
}

void Field::TurnOrbs() {
  orbs->SetPosition(Vec3(hero->Position(), 0));
  orbs->SetEuler({0, 0, static_cast<float>(std::fmod(Time::Now() * kOrbTurn, 360))});
  for (const SceneObject* orb : orbs->Children()) {
    const Vec2 place = Vec2(orb->Position());
    for (Member& member : members) {
      if (glm::distance(member.body->Position(), place) < kOrbReach) Hit(member, 300);
    }
  }
}

void Field::CastLightning() {
  nextLightning = Time::Now() + kLightningPause;
  std::vector<Member*> targets;
  Vec2 from = hero->Position();
  while (targets.size() < kLightningTargets) {
    Member* next = nullptr;
    float nearest = kLightningReach;
    for (Member& member : members) {
      const float distance = glm::distance(member.body->Position(), from);
      if (distance > nearest || member.hitsLeft <= 0 || std::ranges::count(targets, &member)) continue;
      next = &member;
      nearest = distance;
    }
    if (!next) break;
    targets.push_back(next);
    from = next->body->Position();
  }
  if (targets.empty()) return;

  SceneObject* bolt = Assets::Load<Template>(definition->lightning)->Copy();
  std::vector<Vec3> points{Vec3(hero->Position(), -2)};
  for (Member* target : targets) {
    const Vec3 start = points.back(), end = target->body->Object().Position() + kUp;
    for (const float part : {0.25f, 0.5f, 0.75f}) {
      points.push_back(start + (end - start) * part + Vec3(Random::Range(-0.5f, 0.5f), Random::Range(-0.5f, 0.5f), 0));
    }
    points.push_back(end);
    Hit(*target, 2400);
  }
  for (auto* line : bolt->GetAllInChildren<LineRenderer>()) {
    line->SetCount(static_cast<int>(points.size()));
    for (int i = 0; i < line->Count(); i++) line->SetPoint(i, points[static_cast<size_t>(i)]);
    Tweens::To(
        line, [line] { return line->width; }, [line](float width) { line->width = width; }, 0.0f, 0.35f)
        .Eased(Ease::InQuad);
  }
  Tweens::Delay(bolt, 0.35f, &SceneObject::Destroy);
}

void Field::TakeGems() {
  std::erase_if(gems, [this](const Ref<SceneObject>& gem) {
    if (glm::distance(Vec2(gem->Position()), hero->Position()) > kGemReach) return false;
    SceneObject* taken = gem.Get();
    Tweens::Move(taken, Vec3(hero->Position(), -1), 0.2f).Eased(Ease::InQuad).OnComplete(taken, &SceneObject::Destroy);
    return true;
  });
}

void Field::Hit(Member& member, float damage) {
  if (member.hitsLeft <= 0 || Time::Now() < member.safeUntil) return;
  member.safeUntil = Time::Now() + 0.4f;
  const Vec3 place = member.body->Object().Position() + kUp;
  damage *= Random::Range(0.7f, 1.4f);
  const bool isCritical = Random::Value() < 0.15f;
  if (isCritical) damage *= 2;
  const std::string value = damage < 1000 ? fmt::format("{:.0f}", damage) : fmt::format("{:.1f}K", damage / 1000);
  ShowNumber(isCritical ? definition->criticalNumber : definition->number, place, isCritical ? value + "!" : value);
  ShowBurst(definition->hit, place);
  if (--member.hitsLeft > 0) return member.animator->SetTrigger("Damage");
  Kill(member);
}

void Field::Kill(Member& member) {
  const Vec3 place = member.body->Object().Position();
  member.animator->SetTrigger("Die");
  ShowBurst(definition->death, place + kUp);
  if (gems.size() < kMostGems)
    gems.emplace_back(Assets::Load<Template>(definition->gem)->Copy(place, Quat(1, 0, 0, 0)));
  Tweens::Delay(this, 0.3f, [this, &member] {  // it comes back from afar
    member.body->SetPosition(Vec2(PlaceAround(definition->farthest * 0.8f, definition->farthest)));
    member.animator->Play("Walk", Random::Value());
    member.hitsLeft = member.hits;
  });
}
