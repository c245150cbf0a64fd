#include "run/flow/Revival.h"

#include "base/save/SaveLoadManager.h"
#include "base/sounds/SfxManager.h"
#include "ecs/Contexts.h"
#include "engine/core/Guard.h"
#include "engine/physics/Collider.h"
#include "engine/world/Animator.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/TrackingEventData.h"
#include "player/skills/EntityUtils.h"
#include "run/combat/TimedBuffs.h"
#include "run/flow/GameController.h"
#include "run/pickups/Gems.h"
#include "run/state/Display.h"

using M = GameMatcher;

namespace {

constexpr float kSafe = 2.5f, kDamage = 0.15f;  // seconds of protection; damage that a perk adds for the whole run

void StandUp(GameEntity& hero, float now) {
  hero.isDead(false);
  SfxManager::Play2D(SoundEvent::ui_core_room_start);
  if (hero.hasAnimator()) hero.animator().value->SetTrigger("Revive");
  if (hero.hasMountAnimator()) hero.mountAnimator().value->SetTrigger("Revive");
  hero.ReplaceAnimation(true);
  hero.ReplaceInvulnerable(now, kSafe);
  if (hero.hasCollider()) hero.collider().value->SetEnabled(true);
  if (hero.hasEndTime()) hero.RemoveEndTime();
  Display::ShowHealthBar(true);
  if (GameController* run = *GameController::instance) {
    run->UpdatePlayerAngler(false);
    run->ShowFall(false);
  }
}

// What gear, talents and heroes add to a revive.
void GrantBonuses(GameContext& game, GameEntity& hero) {
  if (game.hasArmor4_1()) {
    for (GameEntity* enemy : game.GetGroup(M::Enemy.NoneOf({M::Boss, M::Elite, M::Guardian})).Copy()) {
      enemy->gettingDestroyed(true);
    }
  }
  if (game.hasArmor4_2()) PullGems();
  if (game.hasTalentPhoenix()) StartBuff(TimedBuff::Berserk, kPhoenixSeconds);
  if (game.hasGlove5_3()) StartBuff(TimedBuff::Overcharged, 2 * game.overchargeDuration().value);
  if (game.hasZoz_1()) EntityUtils::AddPermaDamage(hero, kDamage);
}

}  // namespace

void ReviveHero(bool withAllHealth, RevivedBy by) {
  Contexts& contexts = Contexts::sharedInstance();
  GameContext& game = contexts.game;
  GameEntity& hero = *game.playerEntity();
  const float now = contexts.gameState.time().value;
  contexts.gameState.RemoveRevive();
  StandUp(hero, now);
  for (GameEntity* skill : game.GetGroup(M::AnyOf({M::Skill, M::EvolveSkill, M::InitialSkill})).Copy()) {
    skill->isDead(false);
  }
  engine::Guarded("what a revive brings besides", [&] { GrantBonuses(game, hero); });
  hero.ReplaceHealth(hero.maxHealth().value * (withAllHealth ? 1 : 0.5));
  game.isRevived(true);
  hero.ReplaceReviveCount(hero.reviveCount().value + 1);
  engine::Guarded("telling a revive", [&] {
    TrackingEventData::SendStageReviveEvent(static_cast<int>(by),
                                            contexts.gameState.hasWave() ? contexts.gameState.wave().value : 0);
  });
  Saved<ConvertedPlayerData>().SetDirty();
  // A revive that the player has paid for counts even if the game is closed now: the run goes on with the hero alive.
  if (GameController* run = *GameController::instance) run->SaveSoon();
}
