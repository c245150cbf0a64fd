/*
 * While the hero is counterspelling, ends each matching shot within reach and puts a reflected one
 * in its place, which flies back the way it came and belongs to the ultimate.
 */
#include "run/spells/Counterspell.h"

#include "run/spells/Spell.h"

using M = GameMatcher;

namespace {

constexpr float kDistance = 10, kSpeed = 25;  // the first one is squared, at size 1

void ThrowBack(GameEntity& shot, GameEntity& ulti) {
  shot.gettingDestroyed(true);
  const SpellObject answer{.size = Fixed(shot.size().value),
                           .speed = Fixed(kSpeed),
                           .pierceCount = Fixed(9999),
                           .critChance = kNone,
                           .look = "ReflectedProjectile",
                           .body = &IngameAssetRefs::reflectedProjectilePhysicsObjectRef};
  Spell(ulti).Put(answer, shot.position().value).AddDirection(-shot.direction().value);
  // From star 5 on, the first shot thrown back moves the last use back by half the cooldown, 30
  // seconds of 60. The flag keeps further shots from doing it again.
  if (ulti.ultiStar().value <= 4 || ulti.isCooldownHalved()) return;
  ulti.isCooldownHalved(true);
  ulti.ReplaceLastActiveTime(ulti.lastActiveTime().value - 0.5f * ulti.cooldown().value);
}

}  // namespace

CounterspellSystem::CounterspellSystem(Contexts& contexts)
    : game(contexts.game),
      shots(game.GetGroup(M::AllOf({M::Projectile, M::Ranged, M::Speed, M::Direction, M::DistanceToPlayerSqr})
                              .NoneOf({M::EnemyRangeLaser, M::Untargetable}))) {}

void CounterspellSystem::Execute() {
  const auto hero = game.playerEntity();
  const auto ulti = game.ultiEntity();
  if (!hero || !ulti || !hero->isCounterspelling()) return;
  for (GameEntity* shot : shots.All()) {
    // Size 4 only doubles the reach, as 40 is compared with a squared distance.
    if (shot->distanceToPlayerSqr().value < kDistance * ulti->size().value) ThrowBack(*shot, *ulti);
  }
}
