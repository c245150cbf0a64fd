#include "run/display/UltiButton.h"

#include "base/save/SaveLoadManager.h"
#include "base/save/SavePrefix.h"
#include "base/settings/HapticManager.h"
#include "base/sounds/SfxManager.h"
#include "engine/content/Assets.h"
#include "engine/data/Preferences.h"
#include "engine/ui/Button.h"
#include "player/heroes/HeroesData.h"
#include "run/flow/GameController.h"
#include "run/flow/InputController.h"

using engine::Preferences;

COMPONENT(UltiButton);

engine::Task<> UltiButton::Watch() {
  co_await engine::WaitUntil(&GameController::HasWorld);
  const auto ulti = Contexts::sharedInstance().game.ultiEntity();
  if (!ulti) {
    Object().SetActive(false);
    co_return;
  }
  icon->SetPicture(engine::Assets::Load<UltiData>(Saved<HeroesData>().GetCurrentHero()->GetUltiRef())->iconRef);
  chargeGO->SetActive(ulti->maxCharge().value > 1);
  ulti->AddGameLastActiveTimeListener(this);
  ulti->AddGameCountListener(this);
  ulti->AddMaxedListener(this);
  if (ulti->hasLastActiveTime()) OnLastActiveTime(*ulti, ulti->lastActiveTime().value);
  if (ulti->hasCount()) OnCount(*ulti, ulti->count().value);
}

void UltiButton::Update() {
  GameStateContext& state = Contexts::sharedInstance().gameState;
  if (onTrap || !onCooldown || !state.hasTime()) return;
  cdFill->SetFillAmount(cooldown > 0 ? (state.time().value - cooldownStartTime) / cooldown : 1);
}

void UltiButton::OnLastActiveTime(GameEntity& ulti, float value) {
  onCooldown = !ulti.isMaxed();
  if (!onCooldown) return cdFill->SetFillAmount(1);
  cooldownStartTime = value;
  cooldown = ulti.hasCooldown() ? ulti.cooldown().value : 0;
}

void UltiButton::OnMaxed(GameEntity&) {
  onCooldown = false;
  cdFill->SetFillAmount(1);
}

void UltiButton::OnCount(GameEntity& ulti, int value) {
  const int before = std::exchange(charges, value);
  const bool isReady = value > 0;
  if (isReady != (before > 0)) Play(isReady ? "ready" : "used");
  if (value < before) Preferences::SetInt(SavePrefix::ultimateFired, 1);
  hand->SetActive(isReady && Preferences::GetInt(SavePrefix::ultimateFired, 0) == 0);
  if (ulti.maxCharge().value > 1) charge->SetText(std::to_string(value));
}

// The touch counts even without a charge: the ultimate decides what happens. It also ends a wait for the first touch.
void UltiButton::OnPress(const engine::TouchEvent&) {
  if (GameController* run = *GameController::instance; run && run->pausedUntilTouch) run->Unpause();
  engine::ShowPress(rt, 0.1f);
  HapticManager::PlayHapticPreset(engine::HapticPreset::LightImpact);
  if (charges == 0) {
    Play("refused");
    SfxManager::OnButtonPressed(ButtonSoundType::Invalid);
  }
  if (*InputController::instance) (*InputController::instance)->OnUltiPressed();
}

void UltiButton::OnRelease(const engine::TouchEvent&) {
  engine::ShowPress(rt, 0);
  if (*InputController::instance) (*InputController::instance)->OnUltiReleased();
}
