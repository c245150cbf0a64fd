#include "run/screens/OfferedSkills.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/HapticManager.h"
#include "base/sounds/PopupNotices.h"
#include "base/sounds/SfxManager.h"
#include "engine/core/Tweens.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/items/ItemKinds.h"
#include "player/progress/AdData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "player/skills/Buffs.h"
#include "run/flow/GameController.h"
#include "run/screens/InGameUIManager.h"
#include "run/spells/SkillDraw.h"
#include "run/state/GameStateSaveData.h"
#include "run/state/RunKind.h"
#include "ui/CustomPopup.h"
#include "ui/ThumbRests.h"
#include "ui/buying/Sale.h"

using engine::Sequence;
using engine::Tweens;
using M = GameMatcher;

COMPONENT(OfferedSkills);

namespace {

constexpr float kDelay = 1.15f;    // seconds of the run's time from a new level to its cards
constexpr float kStagger = 0.15f;  // seconds from card to card
constexpr float kChosen = 0.2f;    // seconds until the other cards fade
constexpr float kFused = 0.55f;    // seconds that two spells which became one are admired

GameController& Run() { return **GameController::instance; }
GameContext& Game() { return Contexts::sharedInstance().game; }

bool CanLearn() {
  const auto hero = Game().playerEntity();
  return hero && !hero->isDead() && !hero->isLevelupBlocked() && !Contexts::sharedInstance().gameState.hasGameOver();
}

// The skill that every new player learns first.
GameEntity* FirstSkill() {
  const auto found = Game().GetGroup(M::AllOf({M::Skill, M::LightningAura}).NoneOf({M::Level})).Copy();
  return found.empty() ? nullptr : found.front();
}

}  // namespace

// ---- New levels

engine::Task<> OfferedSkills::Watch() {
  co_await engine::WaitUntil([] { return static_cast<bool>(Game().playerEntity()); });
  Game().playerEntity()->AddGameLevelListener(this);
}

void OfferedSkills::OnLevel(GameEntity&, int value) {
  if (value > targetLevel) Expect(value);
}

engine::Task<> OfferedSkills::Expect(int level) {
  co_await engine::WaitUntil([] { return *GameController::instance && Run().IsSeen(); });
  targetLevel = std::max(targetLevel, level);
  playParticle |= targetLevel - lastPlayerLevel >= 2;
  Run().PlayLevelUpEffect();
  wait.Kill();
  wait = Tweens::Delay(this, kDelay, &OfferedSkills::CheckInitial);
}

void OfferedSkills::CheckInitial() {
  if (isOpen || lastPlayerLevel >= targetLevel) return;
  const auto hero = Game().playerEntity();
  const bool isChestOpen = (*InGameUIManager::instance)->slotMachineUI->IsOpen();  // a chest may have just opened
  if (isChestOpen || (hero && hero->isDead())) {                                   // a fallen hero may stand up again
    wait = Tweens::Delay(this, kDelay, &OfferedSkills::CheckInitial);
  } else {
    ShowSkills();
  }
}

// ---- Cards

void OfferedSkills::ShowSkills() { CanLearn() ? Offer() : ContinueGame(false); }

void OfferedSkills::Offer() {
  SkillDraw draw(Game());
  if (draw.IsEmpty()) return ContinueGame(false);  // no card is left to draw: the run goes on without a choice
  SfxManager::OnPopupOpen();
  PopupNotices::OnPopupOpen->RaiseSafely("OfferedSkills", {Object().Name(), PopUpType::LevelUp});
  LayOut(Cards(draw));
  PrepareReroll(draw.Left());
  Appear();
  Run().SaveSoon();  // or players could close the game to get other cards
}

std::vector<GameEntity*> OfferedSkills::Cards(SkillDraw& draw) {
  GameEntity* const first = SaveLoadManager::IsTutorialActive() ? FirstSkill() : nullptr;
  isTutorial = first;
  if (first) return {first};
  std::vector<GameEntity*> cards;
  for (GameEntity* each : lastShownSkills) {
    if (each) cards.push_back(each);
  }
  if (cards.empty()) cards = draw.Draw();
  const bool isSlow = Game().hasGameplayDebuff() && Game().gameplayDebuff().value == GameplayDebuff::SlowLearner;
  if (isSlow && cards.size() == 3) cards.erase(cards.begin() + 1);
  return cards;
}

void OfferedSkills::LayOut(const std::vector<GameEntity*>& cards) {
  lastShownSkills = decltype(lastShownSkills)::New();
  for (GameEntity* each : cards) lastShownSkills.Add(each);
  for (int i = 0; i < offeredSkillUis.Count(); i++) {
    OfferedSkillUI& ui = *offeredSkillUis[i];
    ui.contentGroup->alpha = 0;
    ui.Object().SetActive(i < lastShownSkills.Count());
    if (!ui.Object().IsActive()) continue;
    GameEntity& skill = *lastShownSkills[i];
    ui.SetSkillInfo(skill, skill.hasLevel() ? skill.level().value + 1 : 0, false);
  }
  reachedLevelText->Show("ui_reachedLevel", lastPlayerLevel + 2);
  activeSkillBar->Show();
  passiveSkillBar->Show();
}

void OfferedSkills::Begin() {
  movement.Kill();
  movement = Sequence::New(this).Unscaled();
}

void OfferedSkills::Appear() {
  const engine::Timelines& movements = *Need<engine::Timelines>();
  Begin();
  if (!std::exchange(isOpen, true)) {
    pause.Take();
    mainGroup->alpha = blocker->alpha = 0;
    mainGroup->catchesTouches = blocker->catchesTouches = true;
    holder->SetActive(true);
    movement.Insert(0, movements.Make("dim"));
  }
  if (mainGroup->alpha < 1) movement.Insert(0, movements.Make("open"));  // after a reroll the title is still there
  inputBlocker->SetActive(true);
  if (std::exchange(playParticle, false)) particle->SetActive(true);  // the particles go on while further cards come
  for (int i = 0; i < offeredSkillUis.Count(); i++) {
    movement.Insert(kStagger * static_cast<float>(i), offeredSkillUis[i]->Movement("appear"));
  }
  LetChoose();
}

engine::Task<> OfferedSkills::LetChoose() {
  co_await engine::WaitUntil(ThumbRests());
  co_await engine::WaitUntil([this] { return movement.IsOver(); });
  isWaiting = true;
  inputBlocker->SetActive(false);
  if (isTutorial) engine::FadeGroup(handGraphic, 1, 0.2f).Unscaled();
  engine::FadeGroup(rerollHolder, 1, 0.35f).Delayed(0.25f).Unscaled();
  rerollHolder->RestUntil([this, thumb = ThumbRests(ThumbRests::kEver)]() mutable {
    return thumb() && rerollHolder->alpha == 1;  // a busy thumb may come to a card, but pays for no others
  });
}

// ---- Choice

// Two fingers can tap both cards, or a card just as an advert opens that pays for new ones: only one of these counts.
void OfferedSkills::Choose(OfferedSkillUI& card) {
  if (*CustomPopup::count > 0 || !rerollHolder->isInteractable || !std::exchange(isWaiting, false)) return;
  SkillDraw::Learn(*card.gameEntity);
  lastPlayerLevel++;
  lastShownSkills = decltype(lastShownSkills)::New();
  if (lastPlayerLevel >= targetLevel) rerolled = false;  // the next offer can be rerolled again
  Run().SaveSoon();
  SfxManager::PlayCoreSfx(CoreType::SpellUpgrade);
  const bool isFusion = card.gameEntity->isEvolveSkill();
  if (isFusion) SfxManager::Play2D(SoundEvent::ui_core_spell_evolve);  // in time with the star
  HapticManager::PlayHapticPreset(engine::HapticPreset::Selection);
  CloseEvolveTooltip();
  inputBlocker->SetActive(true);
  if (isTutorial) engine::FadeGroup(handGraphic, 0, 0.2f).Unscaled();
  Begin();
  movement.Insert(0, card.Movement(isFusion ? "fuse" : "choose"));
  for (OfferedSkillUI* other : offeredSkillUis) {
    if (other != &card) movement.Insert(kChosen, other->Movement("dim"));
  }
  movement.Insert(kChosen, card.PlayStarAnimation());
  const engine::Timelines& movements = *Need<engine::Timelines>();
  const float end = 2 * kChosen + (isFusion ? kFused : 0);
  movement.Insert(end, movements.Make("close"));
  if (lastPlayerLevel >= targetLevel) movement.Insert(end, movements.Make("undim"));
  movement.OnComplete(this, &OfferedSkills::Close);
}

void OfferedSkills::Close() {
  PopupNotices::OnPopupClose->RaiseSafely("OfferedSkills", {Object().Name(), PopUpType::LevelUp});
  lastPlayerLevel < targetLevel ? ShowSkills() : ContinueGame(true);
}

// Called even when there was nothing to offer: then the run may not be paused.
void OfferedSkills::ContinueGame(bool closed) {
  if (closed) Saved<AdData>().GetInterstitialData(InterstitialType::GameplayLevelUp).TryShowInterstitial();
  rerolled = false;
  if (!std::exchange(isOpen, false)) return;
  if (isTutorial) Run().Unpause();
  pause.GiveBack();
  mainGroup->catchesTouches = blocker->catchesTouches = false;  // the next touch is meant for the run
  inputBlocker->SetActive(false);
  Begin();
  movement.Insert(0, Need<engine::Timelines>()->Make("undim"));
  movement.OnComplete(this, [this] {
    particle->SetActive(false);
    holder->SetActive(false);
  });
}

// A tap outside the tooltip only closes it, whatever button lies below.
void OfferedSkills::CloseEvolveTooltip() {
  if (!evolveTooltip->IsOpen()) return;
  evolveTooltip->Close();
  for (const OfferedSkillUI* card : offeredSkillUis) card->button->Cancel();
  for (CustomButton* reroll : {adButton.Get(), tokenButton.Get()}) reroll->Cancel();
}

// ---- Rerolls

void OfferedSkills::PrepareReroll(size_t left) {
  const bool isRush = RunKind::Current().IsBossRush();
  const bool hasToken = Saved<SecondaryCurrencyData>().GetToken(TokenType::REROLL) > 0;
  const bool isPayable = hasToken || Saved<AdData>().GetRewardedAdData(RewardedType::Reroll).IsAvailable();
  const bool isKnown = isRush || Saved<StageProgressData>().GetLastUnlockedStageIndex() >= 1;
  Tweens::Kill(rerollHolder);
  rerollHolder->alpha = 0;
  rerollHolder->Rest();
  rerollHolder->isInteractable = true;
  rerollHolder->Object().SetActive(isKnown && isPayable && !rerolled && !isTutorial && left > 3);
  tokenButton->Object().SetActive(hasToken);
  adButton->Object().SetActive(!hasToken);
}

void OfferedSkills::RerollToken() {
  if (!isWaiting || !Saved<SecondaryCurrencyData>().TrySpendToken(ContextCategory::Reroll, TokenType::REROLL, 1))
    return;
  Saved<GameStateSaveData>().rerollToken++;
  RerollReward();
  Saved<ConvertedPlayerData>().SetDirty();
}

void OfferedSkills::RerollAd() {
  if (!isWaiting) return;
  const engine::Ref<OfferedSkills> screen(this);
  // A late one may find other cards, which he likes, or none: then he can have new ones when he wants.
  const auto earned = [screen, cards = lastShownSkills] {
    if (screen && screen->isWaiting && screen->lastShownSkills.IsSame(cards)) {
      Saved<GameStateSaveData>().rerollRewarded++;
      return screen->RerollReward();
    }
    const auto token = std::make_shared<Token>();
    token->subType = TokenType::REROLL;
    Sale::GiveInstead({token});
  };
  const auto closed = [screen] {
    if (screen) screen->rerollHolder->isInteractable = true;
  };
  AdData& adverts = Saved<AdData>();
  rerollHolder->isInteractable = !adverts.GetRewardedAdData(RewardedType::Reroll).TryShowAd(&adverts, earned, closed);
}

// Shows new cards. After an advert this may be called late, when the player has chosen already.
void OfferedSkills::RerollReward() {
  if (!std::exchange(isWaiting, false)) return;
  rerolled = true;
  lastShownSkills = decltype(lastShownSkills)::New();
  Run().SaveSoon();  // or closing the game would bring the old cards back
  inputBlocker->SetActive(true);
  Begin();
  movement.Insert(0, engine::FadeGroup(rerollHolder, 0, 0.12f));
  for (const OfferedSkillUI* card : offeredSkillUis) movement.Insert(0, card->Movement("leave"));
  movement.OnComplete(this, &OfferedSkills::Offer);
}
