#include "menu/stages/RewardRoad.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "engine/core/Tweens.h"
#include "menu/stages/StageUIManager.h"
#include "player/config/GameSettings.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "ui/ThumbRests.h"
#include "ui/flow/OrvellFlowHandler.h"

COMPONENT(RewardRoad);

namespace {

constexpr int kNext = 2;       // index of the next reward among the stops
constexpr float kApart = 350;  // units between two
constexpr float kFar = 0.6f;   // size of the other stops
constexpr float kSeconds = 0.5f;
constexpr float kGlide = 0.4f;  // of sky and sea, on opening and closing
constexpr float kLook = 1.2f;   // seconds for which the next boss's reward is seen

StageProgressData& Stages() { return Saved<StageProgressData>(); }
int StageCount() { return SaveLoadManager::Refs().GetStageCount(); }
bool IsFinished() { return Stages().currentReward >= StageCount() * StageData::kMilestones; }
int ShownReward() { return std::min(Stages().currentReward, StageCount() * StageData::kMilestones - 1); }

// The island gives its place to the road. Once it has faded, sky and sea glide to the colours of the next reward's.
void HideHome() {
  StageUIManager* home = *StageUIManager::instance;
  if (!home) return;
  home->ShowAlone(true);
  home->ShowIsland(false).OnComplete(
      home, [home] { home->UpdateChapter(ShownReward() / StageData::kMilestones, true, kGlide); });
}

void ShowHome() {
  StageUIManager* home = *StageUIManager::instance;
  if (!home) return;
  home->UpdateChapter(Stages().GetCurrentStageIndex(), true, kGlide);
  home->ShowIsland(true);
  home->ShowAlone(false);
}

}  // namespace

void RewardRoad::Open() {
  if (isOpen || *count > 0) return;
  moveContainerSequence.Complete();
  leaving.Cancel();
  InitializeContainers();
  UpdateRewards();
  UpdateButton();
  HideHome();
  CustomPopup::Open();
}

void RewardRoad::Close() {
  if (!isOpen) return;
  moveContainerSequence.Complete();
  ShowHome();
  CustomPopup::Close();
}

void RewardRoad::InitializeContainers() {
  bossContainers.clear();
  containerHolder->SetAnchoredPosition({0, 0});
  for (int i = 0; i < containerHolder->Object().ChildCount(); i++) {
    engine::SceneObject* stop = containerHolder->Object().Child(i);
    stop->Get<engine::Rect>()->SetAnchoredPosition({kApart * static_cast<float>(i - kNext), 0});
    stop->SetLocalScale(engine::Vec3(i == kNext ? 1 : kFar));
    bossContainers.emplace_back(stop->Need<StageRewardContainer>());
    bossContainers[i]->UpdateVisuals(ShownReward() + i - kNext);
    if (i < kNext) bossContainers[i]->ActivateCheck();
  }
}

void RewardRoad::UpdateRewards() {
  const int reward = ShownReward(), stage = reward / StageData::kMilestones, boss = reward % StageData::kMilestones;
  rewardItems->Show(Stages().GetBossRewards(stage, boss).GetItemsToShow(), IsFinished());
  if (IsFinished()) return text->SetKey("ui_rewardsClaimed");
  if (Stages().CanGainBossRewards()) return text->SetKey("ui_claimRewards");
  text->Show("ui_clearToClaim", stage + 1, boss + 1);
}

void RewardRoad::UpdateButton() {
  if (!locked && Stages().CanGainBossRewards()) return claimButton->Enable();
  claimButton->Disable();
  claimButton->disabledText->SetKey(IsFinished() ? "ui_claimed" : "ui_claim");
}

void RewardRoad::Claim() {
  claimButton->Disable();
  if (locked || !Stages().GainBossRewards()) return;
  bossContainers[kNext]->ActivateCheck();
  rewardItems->Flow({ItemType::Gear, ItemType::Key});
  MoveBossContainers();
  auto& features = Saved<FeatureUnlockData>();
  features.rewardRoadTutorialComplete = true;
  features.SetDirty();
  SfxManager::PlayMetaSfx(MetaType::RewardClaim);
}

void RewardRoad::MoveBossContainers() {
  UpdateRewards();
  if (IsFinished()) return UpdateButton();
  locked = true;
  moveContainerSequence = engine::Sequence::New(this).Unscaled();
  moveContainerSequence.Insert(0, engine::MoveAnchored(containerHolder, {-kApart, 0}, kSeconds).Relative());
  moveContainerSequence.Insert(0, engine::Tweens::Scale(&bossContainers[kNext]->Object(), kFar, kSeconds));
  moveContainerSequence.Insert(0, engine::Tweens::Scale(&bossContainers[kNext + 1]->Object(), 1, kSeconds));
  moveContainerSequence.OnComplete(this, &RewardRoad::EndMove);
  const int reward = Stages().currentReward;
  StageUIManager* home = *StageUIManager::instance;
  if (home && reward % StageData::kMilestones == 0)
    home->UpdateChapter(reward / StageData::kMilestones, true, kSeconds);
}

// The stop that has left comes in at the other end.
void RewardRoad::EndMove() {
  std::ranges::rotate(bossContainers, bossContainers.begin() + 1);
  engine::Rect& last = *bossContainers.back()->Get<engine::Rect>();
  last.SetAnchoredPosition(last.AnchoredPosition() +
                           engine::Vec2(kApart * static_cast<float>(bossContainers.size()), 0));
  bossContainers.back()->UpdateVisuals(Stages().currentReward + 3);
  locked = false;
  UpdateButton();
  if (!Stages().CanGainBossRewards()) leaving = GoHome();
}

// Nothing waits here any longer: once all has flown in and the player has seen what comes next, he is back at home.
engine::Task<> RewardRoad::GoHome() {
  co_await engine::WaitSecondsUnscaled(kLook);
  co_await engine::WaitUntil(
      [this] { return !OrvellFlowHandler::IsFlowing() && *CustomPopup::count < 2 && !IsExplaining(); });
  co_await engine::WaitUntil(ThumbRests());
  Close();
}
