#include "run/flow/PlayerDeath.h"

#include "base/settings/HapticManager.h"
#include "base/sounds/SfxManager.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/world/Animator.h"
#include "engine/world/Camera.h"
#include "run/flow/GameController.h"
#include "run/state/Display.h"
#include "run/waves/Waves.h"

using engine::Camera;
using engine::Vec2;

namespace {

constexpr float kSecondsToDecide = 3;

}  // namespace

OnPlayerDeathSystem::OnPlayerDeathSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(GameMatcher::AllOf({GameMatcher::Player, GameMatcher::Dead}))),
      contexts(contexts),
      channelled(contexts.game.GetGroup(GameMatcher::Projectile.AnyOf(
          {GameMatcher::ChannelLightning, GameMatcher::FireBreath, GameMatcher::ArcaneBeam, GameMatcher::DragonRoar,
           GameMatcher::MassChannel, GameMatcher::FrostBeam}))),
      skills(contexts.game.GetGroup(
          GameMatcher::AnyOf({GameMatcher::EvolveSkill, GameMatcher::Skill, GameMatcher::InitialSkill}))) {}

void OnPlayerDeathSystem::React(const std::vector<GameEntity*>& heroes) {
  for (GameEntity* hero : heroes) {
    Fall(*hero);
    EndSpells();
  }
}

void OnPlayerDeathSystem::Fall(GameEntity& hero) {
  if (GameController* run = *GameController::instance) {
    run->SaveSoon();  // closing the game now doesn't save the hero
    run->UpdatePlayerAngler(true);
    run->ShowFall(true);
  }
  if (hero.hasAnimator()) hero.animator().value->SetTrigger("Death");
  if (hero.hasMountAnimator()) hero.mountAnimator().value->SetTrigger("Death");
  Display::ShowHealthBar(false);
  Display::CloseAlert();  // a fallen hero needs no warning
  if (hero.hasCollider()) hero.collider().value->SetEnabled(false);
  if (hero.hasDirection()) hero.RemoveDirection();
  HapticManager::PlayHapticPreset(engine::HapticPreset::Failure);
  SfxManager::Play2D(SoundEvent::gp_hero_death);
  if (Camera::Main()) Camera::Main()->Shake(1, 0.6f);
  hero.ReplaceEndTime(contexts.gameState.time().value + kSecondsToDecide);
}

void OnPlayerDeathSystem::EndSpells() {
  for (GameEntity* skill : skills.All()) skill->isDead(true);
  for (GameEntity* projectile : channelled.All()) projectile->gettingDestroyed(true);
  const auto spellbook =
      contexts.game.GetGroup(GameMatcher::AllOf({GameMatcher::Active, GameMatcher::Spellbook})).Single();
  if (spellbook && spellbook->hasRigidbody()) spellbook->rigidbody().value->velocity = Vec2(0);
  if (const auto ulti = contexts.game.ultiEntity()) ulti->isActive(false);
}

PlayerDeathSystem::PlayerDeathSystem(Contexts& contexts)
    : game(contexts.game),
      state(contexts.gameState),
      fallen(
          contexts.game.GetGroup(GameMatcher::AllOf({GameMatcher::Player, GameMatcher::Dead, GameMatcher::EndTime}))) {}

void PlayerDeathSystem::Execute() {
  for (GameEntity* hero : fallen.All()) {
    const bool isDecided = state.hasGameOver() || state.hasRevive();
    if (isDecided || state.time().value <= hero->endTime().value || Waves::IsWon(game, state)) continue;
    Decide(*hero);
  }
}

// Uses up an extra life or a revive. `ExtraLives` below 0 tells the screen to ask the player.
void PlayerDeathSystem::Decide(GameEntity& hero) {
  const int lives = hero.extraLives().value, revives = hero.availableRevives().value;
  hero.ReplaceExtraLives(lives - 1);
  if (lives < 1 && revives < 1) {
    state.SetGameOver(false, false);
    return;
  }
  if (lives < 1) hero.ReplaceAvailableRevives(revives - 1);
  state.SetRevive(false);
}
