#include "menu/races/CollaborateEndPopup.h"

#include "base/sounds/SfxManager.h"
#include "engine/core/Tweens.h"
#include "menu/races/CollaborateEventHandler.h"
#include "menu/races/CollaborateRewardRoad.h"
#include "menu/races/GoalStore.h"

COMPONENT(CollaborateEndPopup);

namespace {

constexpr float kFull = 0.6f;  // seconds until the store spills over

}  // namespace

void CollaborateEndPopup::Show(const Leaderboard& board, bool hasWon) {
  const auto& milestones = event->AsGoal()->Config().milestones;
  const int64_t total = board.Total();
  const float progress = CollaborateRewardRoad::GetOverallProgress(milestones.Last(), total);
  const bool isDone = total >= milestones.Last().requiredCollectableAmount;
  headline->SetKey(isDone ? "ui_goal_done" : "ui_goal_over");
  const bool isAnyFull = total >= milestones[0].requiredCollectableAmount;
  infoText->SetKey(isDone      ? "ui_collaborate_success"
                   : hasWon    ? "ui_collaborate_fail"
                   : isAnyFull ? "ui_collaborate_taken"
                               : "ui_collaborate_none");
  outcome->Play(isDone ? "done" : "over");
  engine::SceneObject& look = *Need<EventLook>()->look;
  look.Need<GoalStore>()->Show(total, progress);
  auto& landscape = *look.Need<engine::Timelines>();
  if (!isDone) {
    landscape.Play("night");
    SfxManager::Play2D(SoundEvent::ui_meta_season_end);
  } else {
    const auto spill = [&landscape] {
      landscape.Play("full");
      SfxManager::Play2D(SoundEvent::ui_meta_roulette_win_great);
    };
    engine::Tweens::Delay(&landscape, kFull, spill).Unscaled();
  }
}
