#include "run/ultimates/UltiCycle.h"

#include <algorithm>

#include "base/sounds/SfxManager.h"
#include "run/spells/SkillDraw.h"
#include "run/ultimates/Counterspell.h"
#include "run/ultimates/FrostAura.h"
#include "run/waves/Difficulty.h"

using M = GameMatcher;

namespace {

// Shows on the hero that the ultimate has a new charge.
void ShowCharge(GameEntity& ulti) {
  if (ulti.isUltiCounterspell()) Counterspell::ShowReady();
  if (ulti.isUltiFrostAura()) FrostAura::Put(ulti);
}

}  // namespace

// ---- Charging

CheckUltiCooldownSystem::CheckUltiCooldownSystem(Contexts& contexts)
    : contexts(contexts),
      charging(contexts.game.GetGroup(M::AllOf({M::Ulti, M::LastActiveTime, M::Cooldown}).NoneOf({M::Maxed}))) {}

void CheckUltiCooldownSystem::Execute() {
  const float now = contexts.gameState.time().value;
  for (GameEntity* ulti : charging.All()) {
    if (now - ulti->lastActiveTime().value <= ulti->cooldown().value) continue;
    ShowCharge(*ulti);
    SfxManager::Play2D(SoundEvent::gp_ulti_ready);
    GameEntity& hero = *contexts.game.playerEntity();
    hero.ReplaceUltiFillCount(hero.ultiFillCount().value + 1);
    ulti->isReady(true);
    ulti->ReplaceLastActiveTime(now);
    ulti->ReplaceCount(ulti->count().value + 1);
    if (ulti->count().value >= ulti->maxCharge().value) ulti->isMaxed(true);
  }
}

// ---- Firing

OnUltiPressedSystem::OnUltiPressedSystem(Contexts& contexts)
    : ReactiveSystem(contexts.input.CreateCollector(InputMatcher::UltiButtonPressed)), game(contexts.game) {}

void OnUltiPressedSystem::React(const std::vector<InputEntity*>&) {
  const auto ulti = game.ultiEntity();
  GameEntity& hero = *game.playerEntity();
  if (!ulti || !ulti->isReady() || hero.isDead()) return;  // a fallen hero keeps the charge: he may stand up again
  ulti->isActive(true);
  hero.ReplaceUltiUseCount(hero.ultiUseCount().value + 1);
}

OnUltiActivatedSystem::OnUltiActivatedSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Ulti, M::Active}))), state(contexts.gameState) {}

void OnUltiActivatedSystem::React(const std::vector<GameEntity*>& fired) {
  for (GameEntity* ulti : fired) {
    if (FrostAura::IsFree(*ulti)) continue;
    ulti->ReplaceCount(ulti->count().value - 1);
    if (ulti->isMaxed()) ulti->ReplaceLastActiveTime(state.time().value);  // a full ultimate didn't charge
    ulti->isMaxed(false);
    if (ulti->count().value == 0) ulti->isReady(false);
  }
}

// ---- The end of its use

CheckUltiDurationSystem::CheckUltiDurationSystem(Contexts& contexts)
    : state(contexts.gameState),
      active(contexts.game.GetGroup(M::AllOf({M::Ulti, M::Active, M::LastActiveTime, M::Duration}))) {}

void CheckUltiDurationSystem::Execute() {
  for (GameEntity* ulti : active.All()) {
    float since = state.time().value - ulti->lastActiveTime().value;
    if (ulti->isCooldownHalved()) since -= Counterspell::SavedTime(*ulti);  // only its cooldown gets shorter
    if (since > ulti->duration().value) ulti->isActive(false);
  }
}

// ---- Its damage

UpdateUltiDamageSystem::UpdateUltiDamageSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Player, M::Level}))), contexts(contexts) {}

// The damage never falls, not even when a buff of the hero ends. Once levels come seldom it grows with the waves.
void UpdateUltiDamageSystem::React(const std::vector<GameEntity*>& heroes) {
  const auto ulti = contexts.game.ultiEntity();
  if (!ulti) return;
  const GameEntity& hero = *heroes[0];
  int level = hero.level().value;
  if (contexts.gameState.hasWave() && SkillDraw::AreSpellsFull()) {
    const int wave = contexts.gameState.wave().value;
    level = std::max(level, static_cast<int>(EntityUtils::GetXpSkillScaling(wave, EntityUtils::XpMultiplier)));
  }
  const double growth = EntityUtils::GetHealthMultiplierFromLevel(contexts.game, contexts.gameState, level);
  ulti->ReplaceDamage(
      std::max(ulti->damage().value, growth * ulti->baseDamage().value * hero.damageMultiplier().value));
}
