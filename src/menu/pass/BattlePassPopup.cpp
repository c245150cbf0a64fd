#include "menu/pass/BattlePassPopup.h"

#include <algorithm>
#include <climits>

#include "base/settings/OrvellFramework.h"
#include "base/sounds/SfxManager.h"
#include "engine/core/Tweens.h"
#include "engine/world/Pointer.h"
#include "menu/pass/BattlePassBank.h"
#include "menu/pass/BattlePassManager.h"
#include "menu/pass/BattlePassStep.h"
#include "menu/pass/Pass.h"
#include "menu/pass/SkipTierPopup.h"
#include "ui/Popups.h"

using engine::RecyclingList;

COMPONENT(BattlePassPopup);

namespace {

constexpr float kStep = 0.65f;     // seconds in which a tier opens
constexpr float kLongest = 3;      // seconds for all of them, however many there are
constexpr float kGlide = 0.3f;     // seconds in which the list follows
constexpr float kAfterTap = 0.3f;  // seconds: the tap that ended the movement was meant for nothing else

BattlePassManager& Host() { return **BattlePassManager::Instance; }

}  // namespace

void BattlePassPopup::Start() {
  SkipTierPopup::OnBought->Add(this, &BattlePassPopup::PlayTierAnimation);
  BattlePassData::OnPremiumBought->Add(this, [this] {
    if (isOpen) UpdateState(true);
  });
}

void BattlePassPopup::Open() {
  if (isOpen || !Pass().IsInitialized()) return;
  SeasonPopup::Open();
  list->SetSource(this);
  UpdateState(false);
  PlayTierAnimation();
  LeadOn();
}

void BattlePassPopup::Close() {
  StopAnimation();
  SeasonPopup::Close();
}

void BattlePassPopup::OnClosed() {
  OnClosedEvent->RaiseSafely("the pass");
  SeasonPopup::OnClosed();
}

void BattlePassPopup::Update() {
  SeasonPopup::Update();
  if (!isOpen) return;
  timeText->Write(&TimeLeft);
  // The menu is locked meanwhile: no button hears of this tap.
  if (!isPlaying || !engine::Pointer::IsPressed()) return;
  StopAnimation();
  UpdateState(true);
  Rest(kAfterTap);
}

// ---- What it shows

void BattlePassPopup::UpdateState(bool forceCurrent) {
  shownSteps = forceCurrent ? Pass().GetCurrentStep(true) : Pass().GetLastSeenStep();
  ShowPurchase();
  UpdateTopState();
  list->Reload(true);
  ShowSeparator();
  list->SetPosition(PlaceFor(shownSteps));
}

void BattlePassPopup::UpdateTopState() {
  titleText->Write([] { return Pass().GetTitle(); });
  seasonText->Write([] { return Pass().GetSeasonNumberText(); });
  ShowReached();
  SkipTierPopup::ShowPrice(*skip);
}

// The medals and the bar go with the line.
void BattlePassPopup::ShowReached() {
  const bool isFinished = shownSteps == Pass().GetStepCount();
  reachedText->SetText(std::to_string(shownSteps));
  tierText->SetText(std::to_string(shownSteps + 1));
  next->SetActive(!isFinished);
  bar->Show(Pass().GetCurrentProgress(), Pass().GetCurrentTarget());
  if (isFinished) bar->text->SetKey("ui_completed");
}

// Until it is bought the foot sells the Magic Pass; then the list has its room.
void BattlePassPopup::ShowPurchase() {
  auto& movements = *cg->Need<engine::Timelines>();
  movements.start = Pass().IsPremium() ? "bought" : "offers";
  if (movements.Playing() != movements.start) movements.Play(movements.start).Complete();
  ShowWaiting(*waitingText, Pass().GetCurrentStep(true));
  priceText->SetText(orvell::OrvellFramework::GetLocalizedProductPriceString(Pass().GetPremiumProductId()));
}

void BattlePassPopup::ShowSeparator() {
  separator->Object().SetActive(Pass().CanSkipTier());
  separator->Play("show").Complete();
  separator->Get<engine::Rect>()->SetAnchoredPosition(
      {0, -list->margins.top - StepHeight * static_cast<float>(shownSteps)});
}

// Rows come and go as the list moves, and lie on top: the line has to stay above them.
void BattlePassPopup::LateUpdate() {
  if (!isOpen) return;
  separator->Get<engine::Rect>()->SetWidth(list->Get<engine::Rect>()->Size().x);
  separator->Object().SetSiblingIndex(INT_MAX);
}

// ---- The list: the tiers, and the bank behind them

int BattlePassPopup::GetNumberOfCells(RecyclingList&) { return Pass().GetStepCount() + 1; }

float BattlePassPopup::GetCellViewSize(RecyclingList&, int dataIndex) {
  if (dataIndex < Pass().GetStepCount()) return StepHeight;
  return engine::Assets::Load<engine::Template>(bank)->Prototype().Need<engine::Rect>()->sizeDelta.y;
}

engine::SceneObject* BattlePassPopup::GetCellView(RecyclingList& cells, int dataIndex, int) {
  if (dataIndex == Pass().GetStepCount()) {
    engine::SceneObject* const view = cells.TakeCell(bank);
    view->Need<BattlePassBank>()->Show();
    return view;
  }
  engine::SceneObject* const view = cells.TakeCell(BattlePassManager::Setting().battlePassStep);
  view->Need<BattlePassStep>()->Initialize(dataIndex, dataIndex >= shownSteps);
  return view;
}

float BattlePassPopup::ClampContentYPos(float value) const {
  return std::clamp(value, 0.0f, std::max(list->ContentSize().y - list->Get<engine::Rect>()->Size().y, 0.0f));
}

// Half of the tier before the last open one is seen above it. When all are open the bank is more important.
float BattlePassPopup::PlaceFor(int openTiers) const {
  const float above = static_cast<float>(openTiers) - (openTiers < Pass().GetStepCount() ? 1.5f : 0.5f);
  return openTiers < 2 ? 0 : ClampContentYPos(list->margins.top + above * StepHeight);
}

void BattlePassPopup::GlideTo(int openTiers) {
  gliding = engine::Tweens::To(
                this, [this] { return list->Position(); }, [this](float place) { list->SetPosition(place); },
                PlaceFor(openTiers), kGlide)
                .Unscaled();
}

bool BattlePassPopup::IsInView(int tier) const {
  const float top = list->margins.top + static_cast<float>(tier) * StepHeight - list->Position();
  return top >= 0 && top + StepHeight <= list->Get<engine::Rect>()->Size().y;
}

// The list begins at the last open tier. Rewards that were left behind further up would wait out of view.
engine::Task<> BattlePassPopup::LeadOn() {
  co_await Popups::Get("popups/rewards")->Closed();
  int tier = Pass().GetCurrentStep(true) - 1;
  while (tier >= 0 && !Pass().IsClaimable(tier, false) && !Pass().IsClaimable(tier, true)) tier--;
  if (isOpen && !isPlaying && tier >= 0 && !IsInView(tier)) GlideTo(tier + 1);
}

// ---- Tiers that have opened

void BattlePassPopup::PlayTierAnimation() {
  if (!isOpen || !Pass().HasStepsToAnimate()) return;
  StopAnimation();
  animation = PlayAnimation(Pass().GetLastSeenStep(), Pass().GetCurrentStep(true));
  Pass().UpdateLastSeenStep();
}

engine::Task<> BattlePassPopup::PlayAnimation(int startStep, int endStep) {
  isPlaying = true;
  list->takesDrags = false;
  lock.Take();
  if (separator->Object().IsActive()) co_await engine::WaitFor(separator->Play("hide"));
  const float seconds = std::min(kStep, kLongest / static_cast<float>(std::max(endStep - startStep, 1)));
  for (int step = startStep; step < endStep; step++) {
    shownSteps = step + 1;
    ShowReached();
    if (const engine::SceneObject* row = list->ViewOf(step)) row->Need<BattlePassStep>()->PlayAnimation();
    SfxManager::Play2D(SoundEvent::ui_meta_tier);
    GlideTo(shownSteps);
    co_await engine::WaitSecondsUnscaled(seconds);
  }
  LetGo();
  UpdateState(true);
  if (!separator->Object().IsActive()) co_return;
  separator->Play("show");
  SfxManager::Play2D(SoundEvent::ui_meta_tier_line);
}

void BattlePassPopup::StopAnimation() {
  animation.Cancel();
  gliding.Kill();
  LetGo();
}

void BattlePassPopup::LetGo() {
  isPlaying = false;
  list->takesDrags = true;
  lock.GiveBack();
}

// ---- Buttons

void BattlePassPopup::TrySkipStep() {
  if (Pass().HasSkipTierPopup()) return Host().OpenSkipTierPopup();
  if (SkipTierPopup::Pay()) PlayTierAnimation();
}

void BattlePassPopup::OpenActivatePopup() { Host().OpenActivatePopup(); }
void BattlePassPopup::OpenTutorialPopup() { Host().OpenTutorialPopup(); }
