#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <map>

#include "Bench.h"
#include "OffScreen.h"
#include "Runs.h"
#include "app/Strip.h"
#include "ecs/Contexts.h"
#include "engine/core/Error.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Collider.h"
#include "engine/world/Camera.h"
#include "engine/world/LineRenderer.h"
#include "engine/world/Picture.h"
#include "engine/world/Screen.h"
#include "player/skills/EntityUtils.h"
#include "run/Pilot.h"
#include "run/combat/Layers.h"
#include "run/spells/AllSkills.h"
#include "run/spells/SpellTrial.h"
#include "run/spells/Ways.h"

using namespace engine;
using M = GameMatcher;

namespace {

constexpr int kLastLevel = 5, kFrameRate = 60, kAlone = 30;  // the layer of what is drawn alone
constexpr float kAgain = 0.3f;                               // seconds from one picture of an object to the next
constexpr size_t kPictures = 3;                              // of each look

void SetLayer(SceneObject& object, int layer) {
  object.layer = layer;
  for (SceneObject* child : object.ChildrenInPlace()) SetLayer(*child, layer);
}

// While one lives, the camera sees nothing but an object, from above its place, so many units to each side.
class Alone {
 public:
  Alone(SceneObject& object, Vec3 place, float reach) : object(object) {
    SceneObject& eye = camera.Object();
    eye.SetPosition({Vec2(Shown(place)), position.z});
    eye.SetRotation({1, 0, 0, 0});
    const float half = reach * Screen::Size().y / Screen::kWidth;
    camera.fieldOfView = glm::degrees(2 * std::atan(half / std::abs(position.z)));
    camera.layers = 1 << kAlone;
    GetSceneLight().hasFog = false;
    SetLayer(object, kAlone);
  }
  ~Alone() {
    SetLayer(object, 0);
    GetSceneLight().hasFog = hadFog;
    camera.layers = layers;
    camera.background = background;
    camera.fieldOfView = view;
    camera.Object().SetPosition(position);
    camera.Object().SetRotation(rotation);
  }
  void Draw(float ground) const {
    camera.background = {ground, ground, ground, 1};
    Camera::DrawAll();
    Batch::Flush();
  }

  Alone(const Alone&) = delete;
  Alone& operator=(const Alone&) = delete;

 private:
  SceneObject& object;
  Camera& camera = *Camera::Main();
  const Vec3 position = camera.Object().Position();
  const Quat rotation = camera.Object().Rotation();
  const float view = camera.fieldOfView;
  const int layers = camera.layers;
  const Color background = camera.background;
  const bool hadFog = GetSceneLight().hasFog;
};

// What enemies feel: some spells have parts that only the hero does, or nobody.
std::vector<Footprint> BodyOf(const GameEntity& object) {
  std::vector<Footprint> body;
  for (const Collider* each : object.physicsGO().gameObject->GetAllInChildren<Collider>()) {
    const int layer = each->Object().layer;
    const bool isHarmful = layer == Layers::HeroAttacks || layer == Layers::MeteorAttacks;
    if (isHarmful && !each->Measure().IsEmpty()) body.push_back(each->Measure());
  }
  return body;
}

// Around it, on the ground.
std::vector<Vec2> OutlineOf(const Footprint& part) {
  const int corners = part.isCircle ? 32 : 4;
  const Vec2 half = part.half * (part.isCircle ? 1 : std::sqrt(2.0f)), up(-part.axis.y, part.axis.x);
  std::vector<Vec2> outline;
  for (int i = 0; i < corners; i++) {
    const float turn = glm::radians(45 + 360.0f * static_cast<float>(i) / static_cast<float>(corners));
    outline.push_back(part.center + part.axis * std::cos(turn) * half.x + up * std::sin(turn) * half.y);
  }
  return outline;
}

float AreaOf(const std::vector<Footprint>& body, float reach) {
  constexpr int kSteps = 200;
  const float step = 2 * reach / kSteps;
  int hit = 0;
  for (int i = 0; i < kSteps * kSteps; i++) {
    const Vec2 place = body[0].center - Vec2(reach) + step * Vec2(i % kSteps, i / kSteps);
    hit += std::ranges::any_of(body, [place](const Footprint& part) {
      const Vec2 way = place - part.center, up(-part.axis.y, part.axis.x);
      if (part.isCircle) return glm::length(way) < part.half.x;
      return std::abs(glm::dot(way, part.axis)) < part.half.x && std::abs(glm::dot(way, up)) < part.half.y;
    });
  }
  return static_cast<float>(hit) * step * step;
}

// Of what covers the ground: light alone doesn't.
float AreaDrawn(const Alone& alone, float reach) {
  constexpr float kGround = 0.3f, kSeenThrough = 0.6f;
  int width = 0, height = 0;
  alone.Draw(0);
  const std::vector<uint32_t> dark = Batch::ReadPixels(width, height);
  alone.Draw(kGround);
  const std::vector<uint32_t> bright = Batch::ReadPixels(width, height);
  int covered = 0;
  for (size_t i = 0; i < dark.size(); i++) {
    const auto difference = [&](int channel) {
      return static_cast<float>(bright[i] >> channel & 255) - static_cast<float>(dark[i] >> channel & 255);
    };
    covered += std::min({difference(0), difference(8), difference(16)}) < kSeenThrough * kGround * 255;
  }
  const float unit = 2 * reach / static_cast<float>(width);
  return static_cast<float>(covered) * unit * unit;
}

SceneObject* Outline(const Footprint& part, float height, float width) {
  auto* line = SceneObject::Make("outline")->Add<LineRenderer>();
  line->Object().layer = kAlone;
  line->color = {1, 0, 0, 1};
  line->width = width;
  line->queue = 4000;
  line->isClosed = true;
  int count = 0;
  for (const Vec2 corner : OutlineOf(part)) {
    line->SetCount(count + 1);
    line->SetPoint(count++, Vec3(corner, height));
  }
  return &line->Object();
}

// Draws it, and tells how large it is.
void Compare(GameEntity& object, const std::vector<Footprint>& body, Strip& strip) {
  float reach = 2.5f;
  for (const Footprint& part : body) {
    reach = std::max(reach, 1.3f * (glm::distance(part.center, body[0].center) + glm::length(part.half)));
  }
  SceneObject& look = *object.visual().gameObject;
  const float height = look.Position().z;
  const Alone alone(look, Vec3(body[0].center, height), reach);
  const float drawn = AreaDrawn(alone, reach), hit = AreaOf(body, reach);
  std::vector<SceneObject*> outlines;
  for (const Footprint& part : body) outlines.push_back(Outline(part, height, reach / 25));
  alone.Draw(0.3f);
  strip.Add();
  for (SceneObject* each : outlines) each->SetActive(false), each->Destroy();  // at the frame's end
  std::printf("%3d  %-36s after %4.1f s: drawn %5.1f, hits %5.1f: %4.2f times as wide\n",
              static_cast<int>(strip.Count()), object.prefab().name.Get().c_str(), Ways::AgeOf(object), drawn, hit,
              std::sqrt(drawn / hit));
}

// Nobody is touched in the first half, or many a bolt would be gone before it is seen.
void Compare(SkillType spell, int level, Strip& strip) {
  std::printf("%s at level %d\n", EnumName(spell).c_str(), level + 1);
  ResetGame();
  Window::ReadSize();
  Random::Seed(1);
  Runs::BeginAlone();
  SpellTrial::Arm(spell, level);
  GameContext& game = Contexts::sharedInstance().game;
  const bool needsWay =
      spell == SkillType::FIERYBOOTS || spell == SkillType::FROSTFIREBOOTS || spell == SkillType::SPELLBOOK;
  Pilot pilot(needsWay ? Pilot::Manner::Flees : Pilot::Manner::Stands);
  // What lies around the hero, or swings around him, is the skill itself.
  const auto sent = game.GetGroup(
      M::AllOf({M::PhysicsGO, M::Visual, M::Prefab}).AnyOf({M::Projectile, M::Spellbook, M::LightningAura}));
  std::map<std::string, std::vector<float>> ages;  // at which each look was drawn
  for (int frame = 0; frame < 16 * kFrameRate; frame++) {
    game.playerEntity()->ReplaceHealth(game.playerEntity()->maxHealth().value);
    SpellTrial::KeepCrowd(3, false, 5);
    for (GameEntity* enemy : game.GetGroup(M::AllOf({M::Enemy, M::Collider})).All()) {
      enemy->collider().value->SetEnabled(frame > 10 * kFrameRate);
    }
    pilot.Steer();
    App::Step(1.0 / kFrameRate, false);
    for (GameEntity* object : sent.Copy()) {
      std::vector<float>& drawn = ages[object->prefab().name.Get()];
      const float age = Ways::AgeOf(*object);
      const bool isNew = drawn.empty() ? age < 0.1f || frame > 5 * kFrameRate : age > drawn.back() + kAgain;
      const std::vector<Footprint> body = BodyOf(*object);
      if (!isNew || drawn.size() == kPictures || body.empty() || object->gettingDestroyed()) continue;
      drawn.push_back(age);
      Compare(*object, body, strip);
    }
  }
}

}  // namespace

void CompareBodies(const std::string& part) {
  const OffScreen drawn(240, 240);
  Strip strip;
  const AllSkills::Names all = AllSkills::OfDefinitions();
  const auto isMeant = [&part](const std::string& name) { return name.find(part) != std::string::npos; };
  for (const std::string& name : all.active) {
    for (const int level : {0, kLastLevel}) {
      if (isMeant(name)) Compare(EntityUtils::StringToSkillType(name), level, strip);
    }
  }
  for (const std::string& name : all.evolved) {
    if (isMeant(name)) Compare(EntityUtils::StringToSkillType(name), kLastLevel, strip);
  }
  if (strip.Count() == 0) throw Error("no spell that touches anybody has '" + part + "' in its name");
  std::filesystem::create_directories(std::string(GAME_FOLDER) + "/build/spells");
  strip.Write(std::string(GAME_FOLDER) + "/build/spells/bodies.png", 10);
  std::printf("build/spells/bodies.png\n");
  ResetGame();
}
