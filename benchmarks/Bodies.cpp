#include <algorithm>
#include <array>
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
#include "engine/core/SceneObject.h"
#include "engine/physics/Collider.h"
#include "engine/world/Camera.h"
#include "engine/world/LineRenderer.h"
#include "engine/world/Particles.h"
#include "engine/world/Picture.h"
#include "engine/world/Screen.h"
#include "player/heroes/Hero.h"
#include "player/skills/EntityUtils.h"
#include "run/Pilot.h"
#include "run/combat/Layers.h"
#include "run/spells/AllSkills.h"
#include "run/spells/SpellTrial.h"
#include "run/spells/Ways.h"
#include "run/ultimates/UltiTrial.h"

using namespace engine;
using M = GameMatcher;

namespace {

constexpr int kLastLevel = 5, kFrameRate = 60;
constexpr int kAlone = 30, kLeftOut = 29;       // layers for objects that are drawn alone, and for those left out
constexpr float kBegun = 0.15f, kAgain = 0.3f;  // seconds until an object is drawn, and from one picture to the next
constexpr int kToNextUltimate = 3 * kFrameRate;
constexpr float kMoment = 0.1f;  // seconds before an object's first picture is noticed
constexpr size_t kPictures = 3;  // pictures of each look
constexpr float kMost = 0.1f;    // a picture may be larger or smaller than its body by so much

// What stays behind is a tail. What rises, falls or stands on its foot covers no ground: the mark below it tells how
// far it reaches.
bool IsLeftOut(const SceneObject& object) {
  constexpr float kFoot = 0.25f;  // of a picture's height
  const auto* picture = object.Get<Picture>();
  if (picture && picture->stance == Stance::Standing && picture->pivot.y < kFoot) return true;
  const auto* particles = object.Get<ParticleSystem>();
  return particles && (particles->space != ParticleSpace::Local || particles->isUpright);
}
void SetLayers(SceneObject& object, int layer, int leftOut) {
  object.layer = IsLeftOut(object) ? leftOut : layer;
  for (SceneObject* child : object.ChildrenInPlace()) SetLayers(*child, layer, leftOut);
}

// While one lives, the camera sees nothing but these objects, from above a place, so many units to each side.
class Alone {
 public:
  Alone(std::vector<SceneObject*> objects, Vec3 place, float reach) : objects(std::move(objects)) {
    SceneObject& eye = camera.Object();
    eye.SetPosition({Vec2(Shown(place)), position.z});
    eye.SetRotation({1, 0, 0, 0});
    const float half = reach * Screen::Size().y / Screen::kWidth;
    camera.fieldOfView = glm::degrees(2 * std::atan(half / std::abs(position.z)));
    GetSceneLight().hasFog = false;
    for (SceneObject* each : this->objects) SetLayers(*each, kAlone, kLeftOut);
  }
  ~Alone() {
    for (SceneObject* each : objects) SetLayers(*each, 0, 0);
    GetSceneLight().hasFog = hadFog;
    camera.layers = layers;
    camera.background = background;
    camera.fieldOfView = view;
    camera.Object().SetPosition(position);
    camera.Object().SetRotation(rotation);
  }
  void Draw(float ground, bool withAll) const {
    camera.layers = 1 << kAlone | (withAll ? 1 << kLeftOut : 0);
    camera.background = {ground, ground, ground, 1};
    Camera::DrawAll();
    Batch::Flush();
  }

  Alone(const Alone&) = delete;
  Alone& operator=(const Alone&) = delete;

 private:
  std::vector<SceneObject*> objects;
  Camera& camera = *Camera::Main();
  const Vec3 position = camera.Object().Position();
  const Quat rotation = camera.Object().Rotation();
  const float view = camera.fieldOfView;
  const int layers = camera.layers;
  const Color background = camera.background;
  const bool hadFog = GetSceneLight().hasFog;
};

// A bridge is drawn by its line and two orbs: all three are measured as one.
std::vector<const GameEntity*> WholeOf(const GameEntity& object) {
  std::vector<const GameEntity*> whole{&object};
  if (!object.isBridge()) return whole;
  const auto orbs = Contexts::sharedInstance().game.GetGroup(
      M::AllOf({M::Projectile, M::ElectroBridge, M::PhysicsGO, M::Visual}).NoneOf({M::Bridge}));
  for (const GameEntity* orb : orbs.All()) whole.push_back(orb);
  return whole;
}

// What enemies feel: some spells have parts that only the hero does, or nobody. A picture follows its body a frame
// later.
std::vector<Footprint> BodyOf(const GameEntity& object) {
  std::vector<Footprint> body;
  for (const GameEntity* each : WholeOf(object)) {
    const SceneObject& physics = *each->physicsGO().gameObject;
    const Vec2 ahead(physics.Position() - each->visual().gameObject->Position());
    for (const Collider* collider : physics.GetAllInChildren<Collider>()) {
      const int layer = collider->Object().layer;
      const bool isHarmful = layer == Layers::HeroAttacks || layer == Layers::MeteorAttacks;
      Footprint part = collider->Measure();
      part.center -= ahead;
      if (isHarmful && !part.IsEmpty()) body.push_back(part);
    }
  }
  return body;
}

// The outline of a collider on the ground.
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

bool IsIn(const Footprint& part, Vec2 place) {
  const Vec2 way = place - part.center, up(-part.axis.y, part.axis.x);
  if (part.isCircle) return glm::length(way) < part.half.x;
  return std::abs(glm::dot(way, part.axis)) < part.half.x && std::abs(glm::dot(way, up)) < part.half.y;
}

// What covers the ground, seen from above a place: light alone doesn't.
class Cover {
 public:
  Cover(const Alone& alone, Vec2 middle, float reach) : middle(middle), reach(reach) {
    constexpr float kGround = 0.3f;
    alone.Draw(0, false);
    dark = Batch::ReadPixels(width, height);
    alone.Draw(kGround, false);
    bright = Batch::ReadPixels(width, height);
    most = kSeenThrough * kGround * 255;
  }
  bool IsAt(Vec2 place) const {
    const Vec2 size(width, height), way(place.x - middle.x, middle.y - place.y);
    const Vec2 pixel = (way * size.x / reach + size) / 2.0f;
    if (std::min(pixel.x, pixel.y) < 0 || pixel.x >= size.x || pixel.y >= size.y) return false;
    const size_t i = static_cast<size_t>(pixel.y) * static_cast<size_t>(width) + static_cast<size_t>(pixel.x);
    const auto difference = [&](int channel) {
      return static_cast<float>(bright[i] >> channel & 255) - static_cast<float>(dark[i] >> channel & 255);
    };
    return std::min({difference(0), difference(8), difference(16)}) < most;
  }

 private:
  static constexpr float kSeenThrough = 0.6f;
  Vec2 middle;
  float reach, most = 0;
  int width = 0, height = 0;
  std::vector<uint32_t> dark, bright;
};

// Around a body, its front up, seen from where it flies or points to.
struct Frame {
  Vec2 front, middle{0}, half{0};

  Frame(const std::vector<Footprint>& body, Vec2 front) : front(front) {
    Vec2 least(1e9f), most(-1e9f);
    for (const Footprint& part : body) {
      for (const Vec2 corner : OutlineOf(part)) {
        const Vec2 place(glm::dot(corner, Right()), glm::dot(corner, front));
        least = glm::min(least, place), most = glm::max(most, place);
      }
    }
    half = (most - least) / 2.0f;
    const Vec2 center = (most + least) / 2.0f;
    middle = center.x * Right() + center.y * front;
  }
  Vec2 Right() const { return {front.y, -front.x}; }
  // The farthest visible point in that direction, clockwise from the front. 1 is the edge of the picture.
  float ReachOf(const auto& isThere, float degrees) const {
    const float turn = glm::radians(degrees);
    const Vec2 way = std::sin(turn) * half.x * Right() + std::cos(turn) * half.y * front;
    for (float far = 3; far > 0; far -= 0.02f) {
      if (isThere(middle + far * way)) return far;
    }
    return 0;
  }
};

// How far the visible part reaches compared to the body, in each direction from the front.
constexpr int kDirections = 72;
using Reach = std::array<float, kDirections>;
constexpr float DegreesOf(size_t direction) { return static_cast<float>(direction) * 360 / kDirections; }

// A flying object passes over everything before its wings: all that it covers within a moment counts.
Reach ReachOf(const Frame& frame, const std::vector<Footprint>& body, const Cover& drawn, float flown) {
  const auto isHit = [&body](Vec2 place) {
    return std::ranges::any_of(body, [place](const Footprint& part) { return IsIn(part, place); });
  };
  const auto isSeen = [&](Vec2 place) {
    constexpr float kStep = 0.1f;
    if (drawn.IsAt(place)) return true;
    for (float back = kStep; back < flown && isHit(place); back += kStep) {
      if (drawn.IsAt(place - back * frame.front)) return true;
    }
    return false;
  };
  Reach reach;
  for (size_t i = 0; i < kDirections; i++) {
    reach[i] = frame.ReachOf(isSeen, DegreesOf(i)) / frame.ReachOf(isHit, DegreesOf(i));
  }
  return reach;
}

float MiddleOf(std::vector<float> values) {
  std::ranges::sort(values);
  return (values[(values.size() - 1) / 2] + values[values.size() / 2]) / 2;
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

// Where a beam lies along, or an object flies to.
Vec2 FrontOf(const GameEntity& object) {
  const Vec2 way(object.hasDirection() ? object.direction().value : object.physicsGO().gameObject->Up());
  return glm::length(way) > 0.1f ? glm::normalize(way) : Vec2(0, 1);
}

// Compares an object's picture with its body, and draws both.
Reach Compare(GameEntity& object, const std::vector<Footprint>& body, Strip& strip) {
  float reach = 2.5f;
  for (const Footprint& part : body) {
    reach = std::max(reach, 1.3f * (glm::distance(part.center, body[0].center) + glm::length(part.half)));
  }
  const float height = object.visual().gameObject->Position().z;
  const float flown = object.hasDirection() && object.hasSpeed() ? kMoment * object.speed().value : 0;
  std::vector<SceneObject*> looks;
  for (const GameEntity* each : WholeOf(object)) looks.push_back(each->visual().gameObject);
  const Alone alone(std::move(looks), Vec3(body[0].center, height), reach);
  const Reach ratios = ReachOf(Frame(body, FrontOf(object)), body, Cover(alone, body[0].center, reach), flown);
  std::vector<SceneObject*> outlines;
  for (const Footprint& part : body) outlines.push_back(Outline(part, height, reach / 25));
  alone.Draw(0.3f, true);
  strip.Add();
  for (SceneObject* each : outlines) each->SetActive(false), each->Destroy();  // at the frame's end
  return ratios;
}

// How well a look and its collider fit.
struct Look {
  std::vector<float> ages;  // ages at which it was drawn
  std::vector<Reach> pictures;
  bool hasTail = false;  // what flies may be as long behind as it likes

  // Whether to take another picture: of short effects while they hurt, of others once they have begun.
  bool IsDue(const GameEntity& object) const {
    const float age = Ways::AgeOf(object);
    const bool isBrief = object.hasDuration() && object.duration().value <= kBegun;
    if (ages.empty()) return age > (isBrief ? object.duration().value / 4 : kBegun);
    return ages.size() < kPictures && age > ages.back() + kAgain;
  }
  // In the middle of all directions of a side: single rays may reach farther. In each of them in the middle of all
  // pictures: what flickers is seen wherever it mostly is.
  float FitOf(float from, float to) const {
    std::vector<float> side;
    for (size_t i = 0; i < kDirections; i++) {
      const float turn = std::min(DegreesOf(i), 360 - DegreesOf(i));
      if (turn < from || turn > to) continue;
      std::vector<float> ratios;
      for (const Reach& each : pictures) ratios.push_back(each[i]);
      side.push_back(MiddleOf(std::move(ratios)));
    }
    return MiddleOf(std::move(side));
  }
  // Prints how well the look fits its body; false when it doesn't.
  bool Tell(const std::string& name) const {
    const float behind = hasTail ? 95 : 140;
    const std::array<float, 3> fits{FitOf(0, 45), FitOf(50, behind - 5), FitOf(behind, 180)};
    constexpr const char* kNames[] = {"ahead", "aside", "behind"};
    std::string fault;
    std::printf("  %-34s", name.c_str());
    for (size_t side = 0; side < fits.size(); side++) {
      const bool isMeant = side < 2 || !hasTail;
      std::printf(isMeant ? "  %s %4.2f" : "  %s (%4.2f)", kNames[side], fits[side]);
      if (!isMeant || std::abs(fits[side] - 1) <= kMost + 0.005f) continue;
      fault +=
          std::string(fault.empty() ? "  " : ", ") + (fits[side] > 1 ? "looks" : "hits") + " wider " + kNames[side];
    }
    std::printf("%s\n", fault.empty() ? "  holds" : fault.c_str());
    return fault.empty();
  }
};

struct Tally {
  int looks = 0;
  std::vector<std::string> faults;  // looks that don't fit
};

// What he sends out, until each of its looks was drawn. Nobody is touched in the first half, or many a bolt would be
// gone before it is seen.
void Compare(const std::string& name, Pilot pilot, Strip& strip, Tally& tally) {
  std::printf("%s, pictures from %d on\n", name.c_str(), static_cast<int>(strip.Count()) + 1);
  Contexts& contexts = Contexts::sharedInstance();
  GameContext& game = contexts.game;
  // What lies around the hero, or swings around him, is the skill itself.
  const auto sent = game.GetGroup(
      M::AllOf({M::PhysicsGO, M::Visual, M::Prefab}).AnyOf({M::Projectile, M::Spellbook, M::LightningAura}));
  std::map<std::string, Look> looks;
  for (int frame = 0; frame < 16 * kFrameRate; frame++) {
    game.playerEntity()->ReplaceHealth(game.playerEntity()->maxHealth().value);
    SpellTrial::KeepCrowd(3, false, 5);
    for (GameEntity* enemy : game.GetGroup(M::AllOf({M::Enemy, M::Collider})).All()) {
      enemy->collider().value->SetEnabled(frame > 10 * kFrameRate);
    }
    const auto ulti = game.ultiEntity();
    if (ulti && !ulti->isActive() && frame % kToNextUltimate == 0) contexts.input.isUltiButtonPressed(true);
    pilot.Steer();
    App::Step(1.0 / kFrameRate, false);
    for (GameEntity* object : sent.Copy()) {
      // An evolved spell may still take this object over.
      if (!object->isProjectile() && frame < kFrameRate) continue;
      const std::vector<Footprint> body = BodyOf(*object);
      if (body.empty() || object->gettingDestroyed()) continue;
      Look& look = looks[object->prefab().name.Get()];
      if (!look.IsDue(*object)) continue;
      look.ages.push_back(Ways::AgeOf(*object));
      look.hasTail = object->hasDirection();
      look.pictures.push_back(Compare(*object, body, strip));
    }
  }
  for (const auto& [look, seen] : looks) {
    if (seen.ages.empty()) continue;
    tally.looks++;
    if (!seen.Tell(look)) tally.faults.push_back(look + ", " + name);
  }
}

void Compare(SkillType spell, int level, Strip& strip, Tally& tally) {
  Runs::Reset();
  Runs::BeginAlone();
  SpellTrial::Arm(spell, level);
  const bool needsWay =
      spell == SkillType::FIERYBOOTS || spell == SkillType::FROSTFIREBOOTS || spell == SkillType::SPELLBOOK;
  Compare(EnumName(spell) + " at level " + std::to_string(level + 1),
          Pilot(needsWay ? Pilot::Manner::Flees : Pilot::Manner::Stands), strip, tally);
}

void Compare(UltiType ulti, int stars, Strip& strip, Tally& tally) {
  Runs::Reset();
  Runs::BeginAlone(ulti, stars);
  const bool needsWay = ulti == UltiType::InfernoRush;
  Compare(EnumName(ulti) + " with " + std::to_string(stars) + " stars",
          Pilot(needsWay ? Pilot::Manner::Flees : Pilot::Manner::Stands), strip, tally);
}

}  // namespace

bool CompareBodies(const std::string& part) {
  const OffScreen drawn(240, 240);
  Strip strip;
  Tally tally;
  const AllSkills::Names all = AllSkills::OfDefinitions();
  Runs::Begin();
  const std::vector<UltiType> ultis = UltiTrial::All();
  const auto isMeant = [&part](const std::string& name) { return name.find(part) != std::string::npos; };
  for (const std::string& name : all.active) {
    for (const int level : {0, kLastLevel}) {
      if (isMeant(name)) Compare(EntityUtils::StringToSkillType(name), level, strip, tally);
    }
  }
  for (const std::string& name : all.evolved) {
    if (isMeant(name)) Compare(EntityUtils::StringToSkillType(name), kLastLevel, strip, tally);
  }
  for (const UltiType ulti : ultis) {
    for (const int stars : {1, Hero::maxStars}) {
      if (isMeant(EnumName(ulti))) Compare(ulti, stars, strip, tally);
    }
  }
  if (strip.Count() == 0) throw Error("nothing that touches anybody has '" + part + "' in its name");
  std::filesystem::create_directories(std::string(GAME_FOLDER) + "/build/spells");
  strip.Write(std::string(GAME_FOLDER) + "/build/spells/bodies.png", 10);
  std::printf("build/spells/bodies.png\n");
  ResetGame();
  std::printf("%d of %d look as wide as they hit, to a tenth\n", tally.looks - static_cast<int>(tally.faults.size()),
              tally.looks);
  for (const std::string& fault : tally.faults) std::printf("  not so: %s\n", fault.c_str());
  return tally.faults.empty();
}
