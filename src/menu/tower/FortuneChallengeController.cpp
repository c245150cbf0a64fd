#include "menu/tower/FortuneChallengeController.h"

#include "base/sounds/SfxManager.h"
#include "engine/core/Time.h"
#include "engine/core/Tweens.h"
#include "ui/Blow.h"

using namespace engine;

COMPONENT(FortuneChallengeController);

namespace {

constexpr double kGlance = 0.25;               // seconds in which nobody has seen yet what is new
constexpr float kFace = 0.12f, kPrize = 0.2f;  // seconds until a turned card shows its face, and what is on it
constexpr float kSnap = 0.42f;                 // seconds until a trap snaps, seen and heard

TweenCall Sound(SoundEvent event) {
  return {OwnerRef(), [event] { SfxManager::Play2D(event); }};
}

}  // namespace

void FortuneChallengeController::Start() { skipButton->clicked.Add(this, &FortuneChallengeController::Skip); }

void FortuneChallengeController::Initialize(std::shared_ptr<const TowerOfFortuneEventConfig::ConfigData> of,
                                            bool isFirstJoin, Calls newCalls) {
  tower = std::move(of);
  calls = std::move(newCalls);
  cardHandler->Initialize(tower);
  roundHandler->Initialize(tower);
  tutorialHandler->Initialize(isFirstJoin);
  paused = NotJoined;
}

void FortuneChallengeController::InitializeChallenge(int currentRound, int trapDecreaseCount) {
  movement.Kill();
  stageComplete->Object().SetActive(false);
  floor = currentRound, trapDecrease = trapDecreaseCount;
  deckShownOn = floor;  // its cards lie there at once
  roundHandler->InitializeRounds(floor);
  Deal();
}

void FortuneChallengeController::Begin(GameState next) {
  state = next;
  changeTime = Time::UnscaledNow();
}

bool FortuneChallengeController::HasJustChanged() const { return Time::UnscaledNow() < changeTime + kGlance; }

void FortuneChallengeController::Deal() {
  Begin(GameState::WaitForCardSelection);
  cardHandler->CreateActiveCards(floor, trapDecrease, [this](int index) { HandleCardSelection(index); });
  hint->Play("come");
  tutorialHandler->AnimateTutorial(floor);
}

void FortuneChallengeController::Skip() {
  if (!HasJustChanged()) Step();
}

void FortuneChallengeController::HandleCardSelection(int selectedCardIndex) {
  if (paused || isAsking || HasJustChanged()) return;
  if (movement.IsActive()) return Step();
  if (state != GameState::WaitForCardSelection) return;
  selected = selectedCardIndex;
  Begin(GameState::ShowSelectedCard);
  Step();
}

// The running movement may end with a step of its own: only then it is known what comes next.
void FortuneChallengeController::Step() {
  if (paused) return;
  movement.Complete();
  if (paused) return;
  if (state == GameState::ShowSelectedCard) {
    ShowSelectedCard();
  } else if (state == GameState::RestoreRound) {
    RestoreRound();
  }
}

// ---- A card is turned

void FortuneChallengeController::ShowSelectedCard() {
  Begin(GameState::RestoreRound);
  tutorialHandler->EndStep();
  hint->Play("go");
  cardHandler->FinishDeal();
  cardHandler->SetCardRewards(selected, floor);
  SfxManager::Play2D(SoundEvent::ui_meta_fortune_lift);
  FortuneCard& card = *cardHandler->activeCards[static_cast<size_t>(selected)];
  movement = Sequence::New(this).Unscaled();
  movement.Append(card.Open(true));
  card.isTrap ? ShowTrap(card) : ShowReward(card);
}

// All cards show what they held: that is half of the fun.
void FortuneChallengeController::ShowReward(FortuneCard& card) {
  for (const auto& each : cardHandler->activeCards) {
    if (each.Get() != &card) movement.Insert(0, each->Open(false));
  }
  const bool isBest = cardHandler->IsBest(card), isJackpot = tower->IsJackpot(floor);
  movement.InsertCallback(kFace, Sound(SoundEvent::ui_meta_fortune_turn));
  movement.InsertCallback(kPrize, Sound(!isBest     ? SoundEvent::ui_meta_fortune_reward
                                        : isJackpot ? SoundEvent::ui_meta_fortune_reward_best
                                                    : SoundEvent::ui_meta_fortune_reward_good));
  movement.InsertCallback(kPrize, {this, [this, floor = floor] { roundHandler->Claim(floor); }});
  movement.AppendInterval(waitBeforeRewardFlowDuration);
  movement.OnComplete(this, &FortuneChallengeController::Step);
  calls.onCardSelected(card.rewardData);
  calls.onEventSend("gained_reward");
  floor++, trapDecrease = 0;
  calls.onFloorUpdated();
  if (floor == tower->floors.Count()) calls.onPreComplete();
}

void FortuneChallengeController::ShowTrap(FortuneCard&) {
  SfxManager::Play2D(SoundEvent::ui_meta_fortune_trap);
  movement.InsertCallback(kSnap, {this, [this] { Blow::Strike(Object(), HapticPreset::HeavyImpact); }});
  calls.onEventSend("encountered_fail");
  calls.onPreFail();
  SetPauseState(Trap, true);
  trapDecrease++;
  Tweens::Delay(this, waitBeforeFail, [this] { calls.onPostFail(); }).Unscaled();
}

// ---- The next cards come

void FortuneChallengeController::Continue() {
  SetPauseState(Trap, false);
  Step();
}

void FortuneChallengeController::RestoreRound() {
  Begin(GameState::WaitForCardSelection);
  const FortuneCard& card = *cardHandler->activeCards[static_cast<size_t>(selected)];
  movement = Sequence::New(this).Unscaled();
  if (!card.isTrap) {
    movement.Append(card.Flow(rewardPanel->GetRewardPosition(card.rewardData), rewardFlowDuration));
    movement.AppendCallback(this, [this, reward = card.rewardData] { LandReward(reward); });
    movement.AppendInterval(waitBeforeCardDestroyDuration);
  }
  const float end = movement.Duration();
  for (const auto& each : cardHandler->activeCards) {
    if (card.isTrap || each.Get() != &card) movement.Insert(end, each->Leave());
  }
  if (!card.isTrap && floor < tower->floors.Count()) {
    movement.Insert(end, roundHandler->AnimateNextRound(floor));
    movement.InsertCallback(
        end, Sound(tower->IsJackpot(floor) ? SoundEvent::ui_meta_fortune_jackpot : SoundEvent::ui_meta_fortune_floor));
  }
  movement.OnComplete(this, &FortuneChallengeController::FinishRound);
}

void FortuneChallengeController::LandReward(const RemoteRewardData& reward) {
  rewardPanel->UpdateRewardsPanel();
  rewardPanel->AnimateItemBounce(reward);
  Blow::Strike(rewardPanel->Object(), HapticPreset::LightImpact);
}

void FortuneChallengeController::FinishRound() {
  if (floor == tower->floors.Count()) {
    SetPauseState(Top, true);
    calls.onPostComplete();
  } else if (tower->BeginsDeck(floor) && deckShownOn != floor) {
    ShowNewDeck();
  } else {
    Deal();
  }
}

void FortuneChallengeController::ShowNewDeck() {
  deckShownOn = floor;
  Begin(GameState::WaitForCardSelection);
  for (const auto& each : newCards) each->SetPicture(cardHandler->BackOf(floor));
  SfxManager::Play2D(SoundEvent::ui_meta_fortune_deck);
  stageComplete->Object().SetActive(true);  // which plays it
  movement = Sequence::New(this).Unscaled().AppendInterval(stageComplete->Duration("show"));
  movement.OnComplete(this, [this] {
    stageComplete->Object().SetActive(false);
    Deal();
  });
}

void FortuneChallengeController::Stop() {
  movement.Kill();
  tutorialHandler->EndStep();
}
