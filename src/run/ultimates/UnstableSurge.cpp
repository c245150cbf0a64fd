/*
 * Puts a whirl at the hero's place and, when it ends, an explosion where it stood. While the whirl
 * lasts, its `strikes` callback tags enemies with `UnstableSurgeFrozen`, which carries the whirl's
 * position. The two reactive systems turn that tag into movement: gaining it slows an enemy and
 * points it at the position, losing it gives back the speed. `Explode` removes the tags, then
 * scales its damage by the recent explosions that are counted on the ultimate's entity.
 */
#include "run/ultimates/UnstableSurge.h"

#include "base/sounds/SfxManager.h"
#include "run/combat/Hits.h"
#include "run/enemies/Placement.h"
#include "run/spells/Targets.h"
#include "run/state/EnemyData.h"

using engine::Vec3;
using E = GameEntity;
using M = GameMatcher;

namespace {

constexpr float kHeldSpeed = 0.3f;  // of the enemy's own speed, while a surge holds it
constexpr float kStronger = 0.1f;   // more damage for each surge that has just exploded, with all stars
constexpr float kRemembered = 3;    // seconds for which a surge counts as just exploded

// A surge only holds the enemy, until it explodes.
bool Hold(Impact& impact) {
  // Lasting impacts pass through without tagging anyone.
  if (impact.isLasting) return true;
  E& enemy = impact.target;
  // An enemy that is held already keeps the position of the surge that caught it first.
  if (!enemy.isBoss() && !enemy.hasUnstableSurgeFrozen()) {
    enemy.AddUnstableSurgeFrozen(impact.attack.position().value);
  }
  return false;
}

// How much stronger this surge is for those that exploded just before. With all stars it counts for the next ones.
float Grow(GameEntity& ulti) {
  const float now = Contexts::sharedInstance().gameState.time().value;
  // With five stars, explosions at 10, 12 and 14 seconds find counts of 0, 1 and 2 and do 1, 1.1
  // and 1.2 times the damage. One at 18 comes after the end at 17 and starts from 0 again.
  const bool isRemembered = ulti.hasFrostTrapBuff() && now <= ulti.frostTrapBuff().endTime;
  const int before = isRemembered ? ulti.frostTrapBuff().count : 0;
  // Written after `before` is read, so an explosion doesn't count itself. Each one extends the
  // time for the whole count.
  if (ulti.ultiStar().value >= 5) ulti.ReplaceFrostTrapBuff(before + 1, now + kRemembered);
  return 1 + kStronger * static_cast<float>(before);
}

void Explode(GameEntity& surge) {
  GameContext& game = Contexts::sharedInstance().game;
  const auto ulti = game.ultiEntity();
  if (!ulti) return;
  // The group spans the whole game, so enemies are freed whichever surge caught them.
  for (GameEntity* enemy : game.GetGroup(M::UnstableSurgeFrozen.NoneOf({M::Destroyed})).All()) {
    enemy->RemoveUnstableSurgeFrozen();
  }
  // `Grow` also raises the count, so it must run just once for each explosion.
  const SpellObject explosion{.damage = Grow(*ulti),
                              .size = Fixed(surge.size().value),
                              .speed = kNone,
                              .pierceCount = Fixed(9999),
                              .critChance = kNone,
                              .duration = Fixed(0.1f),
                              .look = "UnstableSurgeExplosion",
                              .body = &IngameAssetRefs::unstableSurgeExplosionPhysicsObjectRef,
                              .leaves = {.seconds = 2}};
  SfxManager::Play2D(SoundEvent::gp_ulti_unstable_surge_burst);
  GameEntity& created = Spell(*ulti).Put(explosion, surge.position().value);
  created.isUltiUnstableSurge(true);
  created.isExploding(true);
}

}  // namespace

void OpenUnstableSurge(GameEntity& ulti) {
  static const SpellObject kSurge{.damage = 0,
                                  .size = Fixed(4),
                                  .speed = kNone,
                                  .pierceCount = kNone,
                                  .critChance = kNone,
                                  .duration = Fixed(3),
                                  .look = "UnstableSurge",
                                  .body = &IngameAssetRefs::unstableSurgePhysicsObjectRef,
                                  .strikes = Hold,
                                  .onEnd = Explode};
  SfxManager::Play2D(SoundEvent::gp_ulti_unstable_surge);
  Spell(ulti).Put(kSurge, Targets::HeroPlace()).isUltiUnstableSurge(true);
}

// ---- Enemies that a surge holds

UnstableSurgeFrozenGainedSystem::UnstableSurgeFrozenGainedSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::UnstableSurgeFrozen)) {}

void UnstableSurgeFrozenGainedSystem::React(const std::vector<GameEntity*>& held) {
  for (GameEntity* enemy : held) {
    // Taken from the enemy's own speed, not its present one, so holding it again can't slow it
    // further.
    enemy->ReplaceSpeed(Placement::OwnSpeed(*enemy) * kHeldSpeed);
    enemy->ReplaceDirection(engine::Normalized(enemy->unstableSurgeFrozen().position - enemy->position().value));
  }
}

UnstableSurgeFrozenLostSystem::UnstableSurgeFrozenLostSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::UnstableSurgeFrozen, ecs::GroupEvent::Removed)) {}

// `Filter` drops enemies that were caught again before this runs: they stay slow.
void UnstableSurgeFrozenLostSystem::React(const std::vector<GameEntity*>& released) {
  for (GameEntity* enemy : released) enemy->ReplaceSpeed(Placement::OwnSpeed(*enemy));
}
