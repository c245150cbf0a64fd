#include "run/combat/TakeDamageSystem.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/settings/HapticManager.h"
#include "base/settings/SettingsSaveData.h"
#include "base/sounds/SfxManager.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Guard.h"
#include "engine/core/Random.h"
#include "engine/world/Animator.h"
#include "engine/world/Particles.h"
#include "run/combat/HeroPerks.h"
#include "run/combat/TimedBuffs.h"

using engine::Random;
using M = GameMatcher;

namespace {

constexpr engine::Color kWhite{1, 1, 1, 1}, kCritical{0.99f, 0.75f, 0.07f, 1}, kDoubled{1, 0, 0, 1};
constexpr float kOverchargeGuard = 2;  // seconds that overcharging protects the hero

}  // namespace

TakeDamageSystem::TakeDamageSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Damaged, M::Health}))),
      game(contexts.game),
      state(contexts.gameState),
      passiveSkills(game.GetGroup(M::Skill.NoneOf({M::Active}))) {}

// Once the hero has fallen, enemies don't lose health any more either.
bool TakeDamageSystem::Filter(GameEntity& e) const {
  return e.hasDamaged() && e.hasHealth() && !e.isUntargetable() && !game.playerEntity()->isDead();
}

void TakeDamageSystem::React(const std::vector<GameEntity*>& hurt) {
  isHeard = false;
  for (GameEntity* entity : hurt) engine::Guarded(*this, "Apply", [&] { Apply(*entity); });
  if (!isHeard || !game.hasHitAudioSource()) return;
  const auto* settings = SaveLoadManager::GetSavable<SettingsSaveData>();
  if (!settings || !settings->soundMuted) game.hitAudioSource().value->Play();
}

void TakeDamageSystem::Apply(GameEntity& target) {
  double damage = target.isInfernoRushing() || target.hasInvulnerable() ? 0 : target.damaged().value;
  if (target.isPlayer()) {
    damage = HurtHero(target, damage);
  } else if (target.isEnemy()) {
    damage = HurtEnemy(target, damage);
  }
  if (damage > 0 && target.hasBloodEffect() && !target.isOutOfSight()) target.bloodEffect().ps->Play();
}

// ---- The hero

double TakeDamageSystem::HurtHero(GameEntity& hero, double damage) {
  Overcharge(hero);
  if (Random::Value() < hero.dodge().value) {
    game.CreateEntity()->isDodged(true);
    return 0;
  }
  damage = Soften(hero, damage);
  if (damage <= 0) return 0;
  Flinch(hero);
  state.ReplaceLastDamaged(state.time().value);
  state.ReplaceTotalDamageTaken(state.totalDamageTaken().value + damage);
  if (state.isAvoidance()) state.isAvoidance(false);
  if (game.hasZadaNoDamageBuff()) ZadaStacks::SetNoDamage(game, 0, state.time().value + ZadaStacks::kNoDamagePause);
  hero.ReplaceHealth(std::max(0.0, hero.health().value - damage));
  FeelWounds(game);
  BurstFrostAura();
  return damage;
}

// Any hit overcharges the hero, even one that does nothing. A longer protection stays: he may have cheated death.
void TakeDamageSystem::Overcharge(GameEntity& hero) {
  if (game.isOverchargedCooldown() || game.isOverchargedBuff()) return;
  if (!game.hasOverchargeDuration() || game.overchargeDuration().value <= 0) return;
  StartBuff(TimedBuff::Overcharged, game.overchargeDuration().value);
  if (!game.hasRing5_3()) return;
  const float now = state.time().value;
  const float safeUntil = hero.hasInvulnerable() ? hero.invulnerable().startTime + hero.invulnerable().duration : now;
  if (safeUntil < now + kOverchargeGuard) hero.ReplaceInvulnerable(now, kOverchargeGuard);
}

double TakeDamageSystem::Soften(GameEntity& hero, double damage) const {
  if (hero.hasShield()) {
    const double shield = hero.shield().value;
    if (damage > shield) {
      hero.RemoveShield();
    } else {
      hero.ReplaceShield(shield - damage);
    }
    damage = std::max(0.0, damage - shield);
  }
  if (game.hasBoot2_2()) damage *= 1 - hero.speed().value / 100;
  return damage * (1 - hero.damageReduction().value);
}

void TakeDamageSystem::Flinch(const GameEntity& hero) {
  SfxManager::Play2D(SoundEvent::gp_hero_hurt);
  HapticManager::PlayHapticPreset(engine::HapticPreset::MediumImpact);
  // A crowd hits the hero in every frame: he would flash white all the time, just when he is hard to find.
  constexpr float kPause = 0.45f;
  const float now = state.time().value;
  if (now < flinched + kPause) return;
  flinched = now;
  if (hero.hasAnimator()) hero.animator().value->SetTrigger("Damage");
  if (hero.hasMountAnimator()) hero.mountAnimator().value->SetTrigger("Damage");
}

void TakeDamageSystem::BurstFrostAura() {
  const auto ulti = game.ultiEntity();
  if (!ulti || !ulti->isUltiFrostAura() || ulti->ultiStar().value < 3 || ulti->isReady()) return;
  if (Random::Range(0, 100) < 20) game.CreateEntity()->AddFrostAuraExplode(1.5f, 2);
}

// ---- Enemies

double TakeDamageSystem::HurtEnemy(GameEntity& enemy, double damage) {
  damage = Strengthen(enemy, damage);
  enemy.ReplaceHealth(IsExecuted(enemy) ? 0 : std::max(0.0, enemy.health().value - damage));
  if (enemy.isOutOfSight()) return damage;
  isHeard = true;
  enemy.ReplaceEmission(1);
  if (damage == 0) return 0;
  const auto color = game.isDoubleDamageBuff() ? kDoubled : enemy.damaged().isCrit ? kCritical : kWhite;
  numbers.Show(enemy, damage, color, state.time().value);
  return damage;
}

double TakeDamageSystem::Strengthen(const GameEntity& enemy, double damage) const {
  if (enemy.hasSlowed() && game.hasBoot4_2()) damage *= 1.15;
  if (enemy.hasSlowed() && game.hasVaverov_2()) damage *= 1.15;
  if (enemy.hasDistanceDamageMultiplier()) damage *= enemy.distanceDamageMultiplier().value;
  if (enemy.hasCloseDamageMultiplier()) damage *= enemy.closeDamageMultiplier().value;
  const auto hero = game.playerEntity();
  if (hero->hasMissingHpDamageMultiplier()) damage *= hero->missingHpDamageMultiplier().value;
  if (game.hasRing2_1()) damage *= 1 + 0.01 * passiveSkills.Count();
  if (game.hasDived_2()) damage *= 1 + 0.03 * passiveSkills.Count();
  return damage;
}

// With the talents for it, a boss or an elite with little health left dies of any hit.
bool TakeDamageSystem::IsExecuted(const GameEntity& enemy) const {
  const auto isBelow = [&enemy](float percent) {
    return enemy.health().value < enemy.maxHealth().value * percent / 100;
  };
  return (enemy.isBoss() && game.hasTalentCoupDeGrace() && isBelow(game.talentCoupDeGrace().value)) ||
         (enemy.isElite() && game.hasTalentMercy() && isBelow(game.talentMercy().value));
}
