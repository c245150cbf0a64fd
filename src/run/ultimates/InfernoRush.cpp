#include "run/ultimates/InfernoRush.h"

#include "base/sounds/SfxManager.h"
#include "engine/core/SceneObject.h"
#include "run/spells/Targets.h"
#include "run/spells/Ways.h"

using engine::Vec3;
using M = GameMatcher;

namespace {

const Again kBurn{ONCE_IN(0.5f, infernoRushImmunity, InfernoRushImmunity), Again::kFreely, {0.5}};

constexpr float kHaste = 2;
constexpr float kBeside = 3;   // units from the hero to a flame that runs beside him
constexpr float kLasting = 2;  // units from one piece of the burning trail to the next

SpellObject Flame(float size, std::function<void(GameEntity&)> move) {
  return {.size = Fixed(size),
          .speed = kNone,
          .pierceCount = Fixed(9999),
          .critChance = kNone,
          .look = "InfernoRush",
          .body = &IngameAssetRefs::infernoRushPhysicsObjectRef,
          .again = &kBurn,
          .leaves = {.how = Exit::ShrinkVisual, .seconds = 0.15f},
          .move = std::move(move)};
}

// `side`: 1 runs to the hero's right, -1 to his left, 0 with him.
void Run(GameEntity& flame, float side) {
  const Vec3 way = engine::Normalized(Targets::HeroWay());
  Ways::Place(flame, Targets::HeroPlace() + side * kBeside * Vec3(way.y, -way.x, 0));
  const float yaw = glm::degrees(std::atan2(way.x, way.y));
  flame.visual().gameObject->SetEuler({-yaw, -90, 90});  // the flame's picture lies along x
}

void LeaveTrail(GameEntity& flame) {
  static const SpellObject kPiece{
      .size = Fixed(2),
      .speed = kNone,
      .pierceCount = kNone,
      .critChance = kNone,
      .duration = Fixed(5),
      .look = "InfernoRushTrail",
      .body = &IngameAssetRefs::infernoRushTrailPhysicsObjectRef,
      .again = &kBurn,
      .leaves = {.how = Exit::StopParticles, .seconds = 1.5f, .isThrownAway = true, .isUnscaled = true},
      .onSeen = [](GameEntity& piece) {
        piece.isUltiInfernoRush(true);
        piece.isTrailProjectile(true);
      }};
  Ways::Trail(flame, kLasting, kPiece);
}

}  // namespace

void InfernoRush::Begin(GameEntity& ulti) {
  GameEntity& hero = *Contexts::sharedInstance().game.playerEntity();
  if (hero.isInfernoRushing()) End(ulti);  // fired again in the very frame in which the last rush ends
  hero.isInfernoRushing(true);
  SfxManager::Play2D(SoundEvent::gp_ulti_inferno_rush);
  hero.ReplaceBonusMovementSpeed(hero.bonusMovementSpeed().value * kHaste);
  const Spell spell(ulti);
  const int stars = ulti.ultiStar().value;
  spell
      .Put(Flame(4,
                 [stars](GameEntity& flame) {
                   Run(flame, 0);
                   if (stars >= 5) LeaveTrail(flame);
                 }),
           Targets::HeroPlace())
      .isUltiInfernoRush(true);
  if (stars < 3) return;
  for (const float side : {1.0f, -1.0f}) {
    GameEntity& flame = spell.Put(Flame(2, [side](GameEntity& each) { Run(each, side); }), Targets::HeroPlace());
    flame.isUltiInfernoRush(true);
    flame.isSideProjectile(true);
  }
}

void InfernoRush::End(GameEntity&) {
  GameContext& game = Contexts::sharedInstance().game;
  GameEntity& hero = *game.playerEntity();
  hero.isInfernoRushing(false);
  hero.ReplaceBonusMovementSpeed(hero.bonusMovementSpeed().value / kHaste);
  const auto flames = game.GetGroup(M::AllOf({M::Projectile, M::UltiInfernoRush}).NoneOf({M::TrailProjectile}));
  for (GameEntity* flame : flames.All()) flame->gettingDestroyed(true);
}
