#include "menu/pass/BattlePassButton.h"

#include <utility>

#include "base/texts/CalcUtils.h"
#include "engine/core/Static.h"
#include "engine/ui/Timelines.h"
#include "menu/pass/BattlePassManager.h"
#include "menu/pass/BattlePassPopup.h"
#include "menu/pass/Pass.h"
#include "ui/NavMenu.h"

COMPONENT(BattlePassButton);

namespace {

constexpr float kFill = 0.5f;  // seconds in which the ring fills

// How far the pass was when the player saw the button last.
struct Seen {
  int season = -1, tier = 0;
  float fill = 0;
  bool operator==(const Seen&) const = default;
};
engine::Static<Seen> seen;

Seen Now() {
  const auto target = static_cast<float>(Pass().GetCurrentTarget());
  const float fill = target > 0 ? static_cast<float>(Pass().GetCurrentProgress()) / target : 0;
  return {Pass().GetSeasonNumber(), Pass().GetCurrentStep(true), fill};
}

}  // namespace

void BattlePassButton::Start() {
  BattlePassPopup::OnClosedEvent->Add(this, &BattlePassButton::UpdateState);
  const BattlePassSetting& season = BattlePassManager::Setting();
  king->SetPicture(season.button);
  disc->color = season.free;
  const Seen before = *seen;
  UpdateState();
  if (before.season == seen->season && before != *seen) gain = ShowGain(before.tier == seen->tier ? before.fill : 0);
}

void BattlePassButton::UpdateState() {
  seen = Now();
  progressFill->SetFillAmount(seen->fill);
  tierText->SetText(std::to_string(Pass().GetCurrentStep(false) + 1));
  if (Pass().IsFinished()) {
    progressText->SetText("<sprite name=ui/check>");
  } else {
    progressText->Show("ui_x/y", CalcUtils::FormatNumber(Pass().GetCurrentProgress()),
                       CalcUtils::FormatNumber(Pass().GetCurrentTarget()));
  }
  Need<engine::Timelines>()->Play(Pass().GetClaimableRewardCount() > 0 ? "shine" : "plain");
}

engine::Task<> BattlePassButton::ShowGain(float from) {
  const float to = seen->fill;
  progressFill->SetFillAmount(from);
  co_await engine::WaitUntil([] { return *NavMenu::instance && (*NavMenu::instance)->popupsShown; });
  engine::Fill(progressFill, to, kFill).Unscaled();
  co_await Need<engine::Timelines>()->PlayToEnd("gain");
  UpdateState();
}
