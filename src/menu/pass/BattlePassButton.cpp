#include "menu/pass/BattlePassButton.h"

#include <utility>

#include "base/texts/CalcUtils.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Timelines.h"
#include "menu/pass/BattlePassManager.h"
#include "menu/pass/BattlePassPopup.h"
#include "menu/pass/Pass.h"
#include "ui/NavMenu.h"

COMPONENT(BattlePassButton);

namespace {

constexpr float kFill = 0.5f;  // seconds in which the ring fills

}  // namespace

engine::Static<BattlePassButton::Progress> BattlePassButton::seen;

BattlePassButton::Progress BattlePassButton::Now() {
  return {Pass().GetSeasonNumber(), Pass().GetCurrentStep(false) + 1, Pass().GetCurrentProgress(),
          Pass().GetCurrentTarget(), Pass().IsFinished()};
}

void BattlePassButton::Start() {
  BattlePassPopup::OnClosedEvent->Add(this, [this] {
    gain.Cancel();
    UpdateState();
  });
  const BattlePassSetting& season = BattlePassManager::Setting();
  king->SetPicture(season.button);
  disc->color = season.free;
  const Progress before = *seen;
  UpdateState();
  if (before.season == seen->season && before != *seen) gain = ShowGain(before);
}

void BattlePassButton::UpdateState() {
  seen = Now();
  Draw(*seen);
  Need<engine::Timelines>()->Play(Pass().GetClaimableRewardCount() > 0 ? "shine" : "plain");
}

void BattlePassButton::Draw(const Progress& progress) const {
  progressFill->SetFillAmount(progress.Fill());
  tierText->SetText(std::to_string(progress.tier));
  reached->SetActive(progress.isFinished);
  if (progress.isFinished) return progressText->SetText("<sprite name=ui/check>");
  progressText->Show("ui_x/y", CalcUtils::FormatNumber(progress.done), CalcUtils::FormatNumber(progress.target));
}

// The ring fills from where the player saw it last. Full, it flashes with the next tier's number, and begins anew.
engine::Task<> BattlePassButton::ShowGain(Progress before) {
  Draw(before);
  co_await engine::WaitUntil([] { return *NavMenu::instance && (*NavMenu::instance)->popupsShown; });
  const bool hasOpened = before.tier != seen->tier || seen->isFinished;
  co_await engine::WaitFor(engine::Fill(progressFill, hasOpened ? 1 : seen->Fill(), kFill).Unscaled());
  if (hasOpened) {
    tierText->SetText(std::to_string(seen->tier));
    co_await Need<engine::Timelines>()->PlayToEnd("gain");
  }
  UpdateState();
}
