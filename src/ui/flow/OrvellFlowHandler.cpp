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
constexpr float kThrow = 450;                      // how far pieces fly before they turn, in units at size 1
// Pictures of new features begin larger than they end, and sparks follow them.
constexpr float kSeen = 1.7f, kSpark = 0.6f, kTrail = 0.35f;
constexpr int kSparks = 14;

// The largest amount that one piece stands for; larger rewards make more pieces.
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

// From 1 to 30 pieces, even for an amount of 0.
int CountPieces(float total, ItemType type) {
  constexpr double kMost = 30;
  const bool isOneEach = type == ItemType::Gear || type == ItemType::Material || type == ItemType::Key ||
                         type == ItemType::Skill || type == ItemType::Token;
  const float share = isOneEach ? 1 : std::min(total / 5, MostPerPiece(type));
  return share > 0 ? static_cast<int>(std::clamp(static_cast<double>(total) / static_cast<double>(share), 1.1, kMost))
                   : 1;
}

// All pieces of a flight are thrown to the same side: near the edge of the screen, away from it.
DistortedMovementSettings GetDefaultMovementSettings(ItemType type, float start, const Rect& screen) {
  DistortedMovementSettings settings{.timeToGenerate = 0.5f, .scale = 0.9f, .speedFactor = 3};
  if (type == ItemType::MetaChest) {
    settings.minXA = -1, settings.maxXA = 1, settings.minYA = 1.5f, settings.maxYA = 2.5f;
  } else {
    const float left = start - screen.Low().x, right = screen.High().x - start;
    float side = Random::Range(0, 2) == 0 ? -1 : 1;  // 1: to the left
    if (std::min(left, right) < kThrow) side = left < right ? -1 : 1;
    settings.minXA = -2.5f * side, settings.maxXA = -0.5f * side, settings.minYA = -2;
  }
  return settings;
}

SpriteAction PutOn(Ref<LivePicture> picture) {
  return [picture](std::shared_ptr<const Sprite> sprite) {
    if (picture) picture->sprite = std::move(sprite);
  };
}

// The flight of pictures that keep their size.
DistortedMovementSettings GetMenuSettings(float scale) {
  return {.timeToGenerate = 0.5f,
          .scale = 1,
          .speedFactor = 3,
          .hasRotationAnimation = false,
          .fadeOutScale = Vec3(scale),
          .initialScale = Vec3(scale),
          .ignoreUpdateScale = true};
}

}  // namespace

void OrvellFlowHandler::Awake() {
  instance = this;
  Item::OnFlow->Add(this, &OrvellFlowHandler::SpawnOrvellFlow);
}

// Experience still in the air when the scene ends counts as shown.
void OrvellFlowHandler::OnDestroy() {
  auto* player = SaveLoadManager::GetSavable<ConvertedPlayerData>();
  for (const auto& [item, amount] : inAir) {
    if (player && item->type == ItemType::Xp && amount > 0) player->GainUnflowedXp(amount);
  }
}

template <class Function>
double OrvellFlowHandler::SumInAir(Function&& isCounted) {
  double sum = 0;
  if (!*instance) return sum;
  for (const auto& [item, amount] : (*instance)->inAir) sum += isCounted(*item) ? amount : 0;
  return sum;
}
double OrvellFlowHandler::AmountInAir(ItemType type) {
  return SumInAir([type](const Item& item) { return item.type == type; });
}
double OrvellFlowHandler::AmountInAir(const Item& kind) {
  return SumInAir([&kind](const Item& item) { return item.IsExactlySame(kind); });
}

SceneObject* OrvellFlowHandler::PlaceOf(ItemType type, std::optional<ItemSlot> slot) {
  if (!*instance) return nullptr;
  const Rect::Area screen = (*instance)->Need<Rect>()->SeenArea();
  for (const Place& place : (*instance)->places) {
    if (place.type != type) continue;
    if (!place.slot && place.target && !place.target->IsActive()) continue;  // another counter stands in its place
    if (!place.slot) return place.target;
    const SceneObject* target = place.target;
    if (place.slot == slot && target->IsActiveInTree() && screen.Contains(Vec2(target->Position())))
      return place.target;
  }
  return nullptr;
}

double& OrvellFlowHandler::InAir(const ItemPtr& item) {
  const auto found = std::ranges::find_if(
      inAir, [&item](const auto& each) { return each.first == item || each.first->IsExactlySame(*item); });
  return found == inAir.end() ? inAir.emplace_back(item, 0).second : found->second;
}

bool OrvellFlowHandler::IsFlowing() {
  return *instance && !std::ranges::all_of((*instance)->flights, [](const auto& each) { return each->isTrail; });
}

// ---- Rewards

void OrvellFlowHandler::SpawnOrvellFlow(float totalValue, SceneObject* start, ItemPtr item) {
  Flight flight{
      .arrive = [this, item](double value) { Land(item, value); },
      .paint =
          [item](const OrvellFlowPiece& piece) {
            if (item->type != ItemType::Material) return item->GetSprite(PutOn(piece.image));
            item->GetBackgroundSprite(PutOn(piece.image));  // a blueprint's own picture is a sign on its sheet
            item->GetSprite(PutOn(piece.sign));
          },
      .pulses = item->type >= ItemType::Gold};
  const auto* collectable = dynamic_cast<const ItemEventCollectable*>(item.get());
  flight.target = collectable ? PlaceOfCollectable(collectable->key) : PlaceOf(item->type, item->slot);
  InAir(item) += totalValue;
  if (flight.target && start) {
    const Rect& screen = *Need<Rect>();
    const Vec2 from = screen.FromWorld(Vec2(start->Position()));
    Launch(std::move(flight), totalValue, CountPieces(totalValue, item->type), from,
           GetDefaultMovementSettings(item->type, from.x, screen));
  } else {
    Land(item, totalValue);
  }
  OnAmountChanged->RaiseSafely("OrvellFlowHandler");
}

void OrvellFlowHandler::Land(const ItemPtr& item, double value) {
  double& inAir = InAir(item);
  inAir = std::max(0.0, inAir - value);
  if (item->type == ItemType::Xp) Saved<ConvertedPlayerData>().GainUnflowedXp(value);
  if (const auto* progress = dynamic_cast<const EventProgressXp*>(item.get())) {
    OnProgressXp->RaiseSafely("OrvellFlowHandler", progress->xpType, value);
  }
  OnAmountChanged->RaiseSafely("OrvellFlowHandler");
  if (IsSoundDue()) SfxManager::PlayOrvellFlowSound(item->type);
}

// ---- Features and offers: from the middle of the screen to their buttons

void OrvellFlowHandler::SpawnFlow(int type) {
  struct Way {
    float side, scale;
    bool isUpward = false;
    int count = 1;
  };
  static constexpr Way kWays[] = {{-1, 1.2f}, {1, 1, true}, {1, 1, true}, {-1, 1, true}, {1, 1.2f}, {1, 1, false, 15},
                                  {-1, 1},    {-1, 1},      {-1, 1},      {1, 1},        {-1, 1},   {-1, 1}};
  if (type < 0 || type >= static_cast<int>(std::size(kWays))) {
    throw Error("there is no flight of the kind " + std::to_string(type));
  }
  if (type >= features.Count()) return;
  const auto& [side, scale, isUpward, count] = kWays[type];
  DistortedMovementSettings settings = GetMenuSettings(scale);
  settings.minXA = isUpward ? -side : -2.5f * side, settings.maxXA = isUpward ? side : -2.5f * side;
  settings.minYA = isUpward ? 2.5f : -1, settings.maxYA = isUpward ? 2.5f : 1;
  const Feature& feature = features[type];
  FlyToMenu(Assets::Load<Sprite>(feature.picture), feature.target, count, settings);
}

void OrvellFlowHandler::SpawnOfferFlow(std::shared_ptr<const Sprite> iconSprite, SceneObject* targetTransform) {
  if (iconSprite) lastOffer = std::move(iconSprite);
  DistortedMovementSettings settings = GetMenuSettings(1.2f);
  settings.minXA = settings.maxXA = -2.5f, settings.minYA = -1, settings.maxYA = 1;
  FlyToMenu(lastOffer, targetTransform, 1, settings);
}

void OrvellFlowHandler::FlyToMenu(std::shared_ptr<const Sprite> picture, SceneObject* target, int count,
                                  const DistortedMovementSettings& settings) {
  if (!target) return;
  const auto arrive = [this](double) {
    if (IsSoundDue()) SfxManager::PlayMetaSfx(MetaType::FeatureUnlock);
  };
  const auto paintWith = [](std::shared_ptr<const Sprite> sprite) {
    return [sprite](const OrvellFlowPiece& piece) { piece.image->sprite = sprite; };
  };
  DistortedMovementSettings first = settings, sparks = settings;
  first.initialScale *= kSeen;
  sparks.timeToGenerate = kTrail;
  sparks.initialScale *= kSpark, sparks.fadeOutScale *= kSpark;
  Launch({.target = target,
          .arrive = [](double) {},
          .paint = paintWith(Assets::Load<Sprite>("ui/spark")),
          .pulses = false,
          .isTrail = true},
         1, kSparks, Vec2(0), sparks);
  Launch({.target = target, .arrive = arrive, .paint = paintWith(picture)}, 1, count, Vec2(0), first);
}

// ---- All flights

void OrvellFlowHandler::Launch(Flight how, float totalValue, int count, Vec2 from,
                               const DistortedMovementSettings& settings) {
  const auto flight = std::make_shared<Flight>(std::move(how));
  flight->scale = ScaleAtRest(flight->target);
  flight->left = count;
  flights.push_back(flight);
  const float step = std::min(settings.maxTimeStep, settings.timeToGenerate / static_cast<float>(count));
  const double base = std::trunc(totalValue / static_cast<float>(count)), rest = totalValue - base * count;
  const auto look = Assets::Load<Template>(piece);
  for (int i = 0; i < count; i++) {
    auto* flying = look->Make<OrvellFlowPiece>(&Object());
    flight->paint(*flying);
    // The first pieces carry one more each until the remainder is used up.
    const double value = base + std::clamp(rest - i, 0.0, 1.0);
    flying->Launch(settings, static_cast<float>(i) * step, from, flight->target,
                   [this, flight, value] { Arrive(*flight, value); });
  }
}

// The target's normal size: an earlier piece may just have enlarged it.
Vec3 OrvellFlowHandler::ScaleAtRest(SceneObject* target) const {
  const auto other = std::ranges::find_if(flights, [target](const auto& each) { return each->target == target; });
  if (other != flights.end()) return (*other)->scale;
  Tweens::Kill(target, true);
  return target->LocalScale();
}

void OrvellFlowHandler::Arrive(Flight& flight, double value) {
  const bool isLast = --flight.left == 0;
  if (isLast) std::erase_if(flights, [&flight](const auto& each) { return each.get() == &flight; });
  if (flight.target && flight.pulses) {
    Tweens::Kill(flight.target);
    Tweens::Scale(flight.target, isLast ? flight.scale : Vec3(1.2f), kPulse).Unscaled();
  }
  flight.arrive(value);
}

bool OrvellFlowHandler::IsSoundDue() {
  if (Time::UnscaledNow() < lastAudioTime + kSoundGap) return false;
  lastAudioTime = Time::UnscaledNow();
  return true;
}
