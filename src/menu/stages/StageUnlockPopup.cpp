#include "menu/stages/StageUnlockPopup.h"

#include <cmath>

#include "base/save/SaveLoadManager.h"
#include "engine/core/Time.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Button.h"
#include "engine/ui/Group.h"
#include "menu/shell/Arrivals.h"
#include "menu/shell/NavMenuController.h"
#include "player/progress/StageProgressData.h"
#include "ui/Popups.h"
#include "ui/Rows.h"
#include "ui/ThumbRests.h"
#include "ui/items/RewardTile.h"

using engine::Task;

COMPONENT(StageUnlockPopup);

namespace {

constexpr float kPause = 0.35f;      // seconds until the old island hangs in the air
constexpr float kLongestWay = 1.5f;  // seconds that the way to the new island takes at most

StageUIManager& Islands() { return **StageUIManager::instance; }

Task<> Celebrate() {
  auto* popup = Popups::Get<StageUnlockPopup>("popups/new-stage");
  popup->Appear(Saved<StageProgressData>().GetLastUnlockedStageIndex());
  co_await popup->Closed();
}

ARRIVAL(NewStage, [] { return Saved<StageProgressData>().showNewStagePopup; }, &Celebrate);

}  // namespace

void StageUnlockPopup::Appear(int stage) {
  const auto spells = Saved<StageProgressData>().GetStageSkills(stage);
  skillsGo->SetActive(spells.Count() > 0);
  chests->Object().SetActive(spells.Count() == 0);
  chests->Show(stage);
  Rows::Fill<RewardTile>(skills, "screens/stage-skill", spells.Count(),
                         [&spells](RewardTile& tile, int index) { tile.Show(spells[index], false); });
  LetTouch(false);
  Open();
  presenting = Present(stage);
}

void StageUnlockPopup::LetTouch(bool may) {
  for (engine::SceneObject* each : {&*skillsGo, &chests->Object()}) each->Get<engine::Group>()->catchesTouches = may;
}

Task<> StageUnlockPopup::Present(int stage) {
  (*NavMenuController::instance)->ChangePanel(NavMenu::kHomePanel);
  Islands().ShowAlone(true);
  Islands().Spread(1, kPause);
  Islands().Rise();
  co_await engine::WaitSecondsUnscaled(kPause);
  Islands().scroller->GlideTo(stage);
  // A finger on the strip, or a window that turns, may end the way half way.
  const double latest = engine::Time::UnscaledNow() + kLongestWay;
  co_await engine::WaitUntil([stage, latest] {
    return std::abs(Islands().Middle() - static_cast<float>(stage)) < 0.01f || engine::Time::UnscaledNow() > latest;
  });
  Islands().UpdateChapter(stage, true, kPause);
  if (StageObjectContainer* place = Islands().GetContainer(stage)) co_await place->Unlock();
  const engine::Tween title = content->Play("title");
  co_await Islands().Sink();
  co_await engine::WaitFor(title);  // the next movement would leave it half grown
  co_await content->PlayToEnd("skills");
  LetTouch(true);
  co_await engine::WaitUntil(ThumbRests());  // taps meant for the previous screen must not skip this one
  content->Play("end");
}

void StageUnlockPopup::OnClick(const engine::TouchEvent&) {
  if (isOpen && visualOpen && !IsReading() && close->IsActive()) close->Need<engine::Button>()->Click();
}

// After the popup home shows the new stage.
void StageUnlockPopup::Close() {
  if (!isOpen) return;
  auto& stages = Saved<StageProgressData>();
  stages.showNewStagePopup = false;
  stages.SetDirty();
  if (StageUIManager* home = *StageUIManager::instance) {
    home->Spread(0, kPause);
    home->ShowAlone(false);
  }
  CustomPopup::Close();
}
