#include "run/display/Markers.h"

#include "base/save/SaveLoadManager.h"
#include "base/texts/LanguageManager.h"
#include "engine/core/Time.h"
#include "engine/data/Preferences.h"
#include "engine/world/Picture.h"
#include "player/config/GameSettings.h"
#include "run/state/Display.h"
#include "run/world/PoolManager.h"
#include "run/world/Walls.h"

using ecs::EntityRef;
using engine::SceneObject;
using engine::Time;
using engine::Vec2;
using engine::Vec3;

COMPONENT(Tracker);
COMPONENT(SwarmAlert);
COMPONENT(SwarmAlertManager);
COMPONENT(TrackerManager);

namespace {

constexpr float kArrivalSeconds = 0.3f;
constexpr Vec2 kToText(104, 78);  // from the marker's middle to that of its distance text
constexpr float kRoom = 150;      // width of a marker with its distance text

// When a marker arrives from its pool its target may be gone, or visited already.
bool IsTracked(const EntityRef<GameEntity>& entity) {
  return entity && !entity->gettingDestroyed() && entity->hasPosition() && !entity->isStopTracking();
}

// Elites are tracked only if they run away with a chest.
bool HasChest(const GameEntity& entity) { return entity.isChest() || entity.isElite(); }

// The hero can't reach what lies outside a boss's cage until the boss is dead.
bool IsInReach(Vec3 place) {
  const auto cage = WallUtils::Cage(Contexts::sharedInstance().game);
  return !cage || cage->Contains(Vec2(place));
}

template <class Marker>
void TakeMarker(SceneObject& edge, const engine::AssetRef& ref, GameEntity& target) {
  const auto follow = [entity = EntityRef(&target)](SceneObject* marker) {
    if (!IsTracked(entity)) return (*PoolManager::instance)->DestroyObject(marker, false);
    marker->SetLocalPosition(Vec3(0));
    marker->SetLocalScale(Vec3(1));
    marker->GetInChildren<Marker>(true)->Follow(*entity);
    marker->SetActive(true);
  };
  (*PoolManager::instance)->InstantiateAsync(ref, Vec3(0), &edge, {1, 0, 0, 0}, false, follow);
}

void GiveBack(const engine::Component& marker) {
  (*PoolManager::instance)->DestroyObject(marker.Object().Parent(), false);
}

}  // namespace

// ---- Markers of places

void Tracker::Follow(GameEntity& target) {
  entity = &target;
  targetPos = target.position().value;
  arrival = 0;
  isShown = false;
  cg->alpha = 0;
  image->SetPicture(HasChest(target) ? chestSprite : eventSprite);
  target.AddStopTrackingListener(this);
}

// An earlier target of this marker may still report to it.
void Tracker::OnStopTracking(GameEntity& target) {
  if (entity == &target) entity = nullptr;
}

void Tracker::Update() {
  if (entity && entity->gettingDestroyed()) entity = nullptr;
  if (entity && entity->hasPosition()) targetPos = entity->position().value;
  if (const auto hero = Contexts::sharedInstance().game.playerEntity())
    distance = glm::distance(hero->position().value, targetPos);
  const ScreenEdge::Way way = Point(targetPos);
  place = way.place;
  isShown = entity && !way.isInSight && IsInReach(targetPos) && !IsBehindAnother();
  FadeTo(isShown ? 1 : 0);
  if (!entity && cg->alpha == 0) return GiveBack(*this);
  if (way.isInSight) return;
  Explain();
  arrival = std::min(1.0f, arrival + Time::Delta() / kArrivalSeconds);
  rectTransform->SetAnchoredPosition(way.place * arrival * (2 - arrival));
  ShowDistance(way.direction);
}

bool Tracker::IsBehindAnother() const {
  const auto rank = [](const Tracker& marker) { return std::pair(HasChest(*marker.entity), marker.distance); };
  for (const SceneObject* each : Object().GetInParents<ScreenEdge>()->Object().ChildrenInPlace()) {
    const auto* other = each->GetInChildren<Tracker>();
    if (!other || other == this || !other->isShown || !other->entity) continue;
    if (rank(*other) < rank(*this) && glm::distance(other->place, place) < kRoom) return true;
  }
  return false;
}

// Explains the marker of a map or place once in a player's life. A warning of special enemies comes first.
void Tracker::Explain() {
  const auto wave = Contexts::sharedInstance().gameState.waveEntity();
  if (!entity || HasChest(*entity) || !wave || wave->isPreSpecial() || wave->isBoss()) return;
  const char* text = entity->isEventMap() ? "ui_run_map" : "ui_run_mapLeads";
  if (engine::Preferences::GetInt(text) != 0) return;
  engine::Preferences::SetInt(text, 1);
  Display::ShowTutorial(LanguageManager::GetString(text));
}

void Tracker::ShowDistance(Vec2 direction) {
  distanceText->GetRect().SetAnchoredPosition(-direction * kToText);
  const int metres = static_cast<int>(distance);
  if (std::exchange(shown, metres) != metres) distanceText->SetText(std::to_string(metres) + "m");
}

void TrackerManager::Start() { Contexts::sharedInstance().game.CreateEntity()->AddAnyTrackedListener(this); }

void TrackerManager::OnAnyTracked(GameEntity& entity) {
  if (entity.hasPosition()) TakeMarker<Tracker>(Object(), SaveLoadManager::Refs().trackerRef, entity);
}

// ---- Markers of flocks

void SwarmAlert::Update() {
  if (leader && (leader->gettingDestroyed() || Point(leader->position().value).isInSight)) leader = nullptr;
  if (leader && leader->hasVisual()) {  // the leader's look may load later than the marker
    if (const auto* looks = leader->visual().gameObject->Get<engine::Picture>()) image->SetPicture(looks->picture);
  }
  FadeTo(leader ? 1 : 0);
  if (!leader && cg->alpha == 0) GiveBack(*this);
}

void SwarmAlertManager::Start() { Contexts::sharedInstance().game.CreateEntity()->AddAnySwarmLeaderListener(this); }

void SwarmAlertManager::OnAnySwarmLeader(GameEntity& leader) {
  TakeMarker<SwarmAlert>(Object(), SaveLoadManager::Refs().swarmAlertRef, leader);
}
