#include "ui/flow/OrvellFlowHandler.h"

#include <algorithm>
#include <cmath>

#include "base/save/SaveLoadManager.h"
#include "base/sounds/SfxManager.h"
#include "engine/content/Template.h"
#include "engine/core/Random.h"
#include "engine/core/Tweens.h"
#include "player/items/ItemKinds.h"
#include "player/progress/ConvertedPlayerData.h"
#include "ui/flow/OrvellFlowPiece.h"

using namespace engine;

COMPONENT(OrvellFlowHandler);

namespace {

constexpr float kPulse = 0.3f, kSoundGap = 0.05f;  // seconds

// How much a piece carries at most: so many more of them fly.
float MostPerPiece(ItemType type) {
  switch (type) {
    case ItemType::Gold:
      return 100;
    case ItemType::Energy:
    case ItemType::BossRushEnergy:
      return 0.5f;
    case ItemType::Gem:
    case ItemType::Xp:
    case ItemType::Rune:
    case ItemType::Shard:
    case ItemType::EventProgressXp:
      return 10;
    default:
      return 1;
  }
}

// 1 to 30. One that carries nothing still flies.
int CountPieces(float total, ItemType type) {
  constexpr double kMost = 30;
  const bool isOneEach = type == ItemType::Gear || type == ItemType::Material || type == ItemType::Key ||
                         type == ItemType::Skill || type == ItemType::Token;
  const float share = isOneEach ? 1 : std::min(total / 5, MostPerPiece(type));
  return share > 0 ? static_cast<int>(std::clamp(static_cast<double>(total) / static_cast<double>(share), 1.1, kMost))
                   : 1;
}

// All pieces of a flight are thrown to the same side.
DistortedMovementSettings GetDefaultMovementSettings(ItemType type) {
  DistortedMovementSettings settings{.timeToGenerate = 0.5f, .scale = 0.9f, .speedFactor = 3};
  if (type == ItemType::MetaChest) {
    settings.minXA = -1, settings.maxXA = 1, settings.minYA = 1.5f, settings.maxYA = 2.5f;
  } else {
    const float side = Random::Range(0, 2) == 0 ? -1 : 1;
    settings.minXA = -2.5f * side, settings.maxXA = -0.5f * side, settings.minYA = -2;
  }
  return settings;
}

}  // namespace

void OrvellFlowHandler::Awake() {
  instance = this;
  Item::OnFlow->Add(this, &OrvellFlowHandler::SpawnOrvellFlow);
}

double OrvellFlowHandler::AmountInAir(ItemType type) { return *instance ? (*instance)->inAir.Get(type, 0) : 0; }

void OrvellFlowHandler::SpawnOrvellFlow(float totalValue, SceneObject* start, ItemPtr item) {
  const auto flight = std::make_shared<Flight>(Flight{.item = item});
  for (const Place& place : places) {
    if (place.type == item->type) flight->target = place.target;
  }
  flowCount++;
  inAir[item->type] += totalValue;
  if (flight->target && start) {
    Launch(flight, totalValue, start);
  } else {
    flight->left = 1;
    Arrive(*flight, totalValue);
  }
  OnAmountChanged->RaiseSafely("OrvellFlowHandler");
}

void OrvellFlowHandler::Launch(const std::shared_ptr<Flight>& flight, float totalValue, SceneObject* start) {
  const Rect& space = *Need<Rect>();
  const Vec2 from = space.FromWorld(Vec2(start->Position())), to = space.FromWorld(Vec2(flight->target->Position()));
  const int count = CountPieces(totalValue, flight->item->type);
  const DistortedMovementSettings settings = GetDefaultMovementSettings(flight->item->type);
  const float step = std::min(settings.maxTimeStep, settings.timeToGenerate / static_cast<float>(count));
  const double base = std::trunc(totalValue / static_cast<float>(count)), rest = totalValue - base * count;
  flight->scale = flight->target->LocalScale();
  flight->left = count;
  const auto look = Assets::Load<Template>(piece);
  for (int i = 0; i < count; i++) {
    auto* flying = look->Make<OrvellFlowPiece>(&Object());
    flight->item->GetSprite([image = flying->image](std::shared_ptr<const Sprite> sprite) {
      if (image) image->sprite = std::move(sprite);
    });
    // What doesn't divide goes one by one to the first ones.
    const double value = base + std::clamp(rest - i, 0.0, 1.0);
    flying->Launch(settings, static_cast<float>(i) * step, from, to, [this, flight, value] { Arrive(*flight, value); });
  }
}

void OrvellFlowHandler::Arrive(Flight& flight, double value) {
  const ItemType type = flight.item->type;
  const bool isLast = --flight.left == 0;
  if (isLast) flowCount--;
  inAir[type] = std::max(0.0, inAir[type] - value);
  if (flight.target && type >= ItemType::Gold) Pulse(flight);
  if (type == ItemType::Xp) Saved<ConvertedPlayerData>().GainUnflowedXp(value);
  if (const auto* progress = dynamic_cast<const EventProgressXp*>(flight.item.get())) {
    OnProgressXp->RaiseSafely("OrvellFlowHandler", progress->xpType, value);
  }
  OnAmountChanged->RaiseSafely("OrvellFlowHandler");
  if (Time::UnscaledNow() < lastAudioTime + kSoundGap) return;
  lastAudioTime = Time::UnscaledNow();
  SfxManager::PlayOrvellFlowSound(type);
}

void OrvellFlowHandler::Pulse(const Flight& flight) const {
  Tweens::Kill(flight.target);
  Tweens::Scale(flight.target, flight.left == 0 ? flight.scale : Vec3(1.2f), kPulse).Unscaled();
}
