#include "menu/stages/StageRoad.h"

#include <algorithm>
#include <cmath>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/data/Numbers.h"
#include "player/config/GameSettings.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "ui/CustomPopup.h"
#include "ui/NavMenu.h"
#include "ui/Rows.h"
#include "ui/ToastManager.h"
#include "ui/items/RewardTile.h"

COMPONENT(StageRoad);

namespace {

constexpr float kSeconds = 0.4f;  // in which the road opens or closes; its islands take a little longer to come
constexpr int kInALine = 4;       // skills with their names
constexpr float kLeast = 0.1f;    // of the neighbour's colours: they never vanish from a sea between two stages

StageUIManager& Islands() { return **StageUIManager::instance; }
int FinalStage() { return SaveLoadManager::Refs().GetStageCount() - 1; }
int ReplayUnlockStage() { return orvell::OrvellFramework::Settings().replayUnlockStage; }

}  // namespace

void StageRoad::Start() {
  Islands().onPressed.Add(this, &StageRoad::OnPressed);
  engine::RecyclingList& scroller = *Islands().scroller;
  scroller.onScrolling.Add(this, &StageRoad::OnScrollChanged);
  scroller.onScrolled.Add(this, &StageRoad::OnScrolled);
  scroller.onSnapped.Add(this, &StageRoad::OnScrollSnapped);
}

// ---- Opening and closing

// Opening completes closing, and the other way round: their ends hide things and give touches back.
void StageRoad::Move(const char* movement, void (StageRoad::*then)()) {
  openCloseSeq = Need<engine::Timelines>()->Play(movement).OnComplete(this, then);
}

// While home slides away its island can still be touched.
void StageRoad::Open() {
  if (isOpen || *CustomPopup::count > 0 || (*NavMenu::instance)->currentPanelIndex != NavMenu::kHomePanel) return;
  openCloseSeq.Complete();
  CustomPopup::IncreaseCount(true);  // a lesson would point at tabs that have left
  lock.Take();
  isOpen = true;
  snapped = false;
  currentStage = Saved<StageProgressData>().GetCurrentStageIndex();
  content->SetActive(true);
  midCg->catchesTouches = false;
  UpdateSpells();
  UpdateButtons();
  UpdateArrows();
  Islands().ShowAlone(true);
  Islands().Spread(1, kSeconds + 0.1f);
  Move("open", &StageRoad::Arrive);
}

void StageRoad::Arrive() {
  Islands().scroller->takesDrags = true;
  midCg->catchesTouches = true;
  OnScrollSnapped(currentStage, nullptr, true);
}

void StageRoad::Close() {
  if (!isOpen) return;
  openCloseSeq.Complete();
  isOpen = false;
  CustomPopup::DecreaseCount(true);
  midCg->catchesTouches = Islands().scroller->takesDrags = false;
  Islands().ShowAlone(false);
  Islands().Spread(0, kSeconds);
  Move("close", &StageRoad::Leave);
}

void StageRoad::Leave() {
  content->SetActive(false);
  lock.GiveBack();
}

void StageRoad::OnBack() {
  if (!isOpen) return;
  openCloseSeq.Complete();  // the island in the middle has arrived
  const int chosen = Saved<StageProgressData>().GetCurrentStageIndex();
  if (!snapped || currentStage != chosen) {
    currentStage = chosen;
    Islands().UpdateChapter(chosen, true, kSeconds);
    Islands().Sink();
  }
  Close();
}

// ---- Choosing

// The stage that is played next can be played again at any time, older ones only from a certain progress on.
bool StageRoad::IsReplayLocked() const {
  const auto& stages = Saved<StageProgressData>();
  return currentStage != stages.GetCurrentStageIndex() && stages.GetLastUnlockedStageIndex() < ReplayUnlockStage();
}

void StageRoad::OnSelect() {
  auto& stages = Saved<StageProgressData>();
  if (!isOpen || !snapped) return;
  if (currentStage > stages.GetLastUnlockedStageIndex())
    return ToastManager::Show("ui_rewardRoad_clearStage", currentStage);
  if (IsReplayLocked()) return ToastManager::Show("ui_stageRoad_locked", ReplayUnlockStage() + 1);
  if (!stages.TryChangeCurrentStage(currentStage)) return;
  SfxManager::Play2D(SoundEvent::ui_meta_bldg_adventure_select);
  Saved<ConvertedPlayerData>().SetDirty();
  Close();
}

void StageRoad::UpdateButtons() {
  const bool isUnlocked = Saved<StageProgressData>().IsStageUnlocked(currentStage), isReplayLocked = IsReplayLocked();
  skillUnlockText->SetKey(currentStage == 0 ? "ui_availableSkills"
                          : isUnlocked      ? "ui_unlockedSkills"
                                            : "ui_skillUnlocks");
  selectLock->SetActive(isReplayLocked);
  isUnlocked && !isReplayLocked ? selectButton->Enable() : selectButton->Disable();
}

void StageRoad::UpdateSpells() {
  const auto skills = Saved<StageProgressData>().GetStageSkills(currentStage);
  spellsGo->SetActive(skills.Count() > 0);
  progress->Object().SetActive(skills.Count() == 0);
  progress->Show(currentStage);
  const auto show = [&skills](RewardTile& tile, int index) {
    tile.Show(skills[index], false);
    tile.Need<CustomButton>()->isTutorialButton = true;  // the road keeps the menu's lock
  };
  const bool areMany = skills.Count() > kInALine;
  spells->Object().SetActive(!areMany);
  manySpells->Object().SetActive(areMany);
  if (areMany) return Rows::Fill<RewardTile>(manySpells, "screens/stage-skill-small", skills.Count(), show);
  Rows::Fill<RewardTile>(spells, "screens/stage-skill", skills.Count(), show);
}

void StageRoad::UpdateArrows() {
  leftArrow->SetActive(currentStage > 0);
  rightArrow->SetActive(currentStage < FinalStage());
}

// ---- The strip

// Taps while the strip still glides count, too.
void StageRoad::Step(int stages) {
  engine::RecyclingList& scroller = *Islands().scroller;
  if (isOpen && scroller.takesDrags) scroller.GlideTo(scroller.Goal() + stages);
}

void StageRoad::OnPressed(int stage) {
  if (!isOpen) return Open();
  if (!snapped) return;
  if (stage != currentStage) return Islands().scroller->GlideTo(stage);
  Islands().GetContainer(stage)->Squash("land");  // this island is in the middle already
}

void StageRoad::OnScrollChanged(bool isScrolling) {
  if (!isScrolling || !isOpen || !std::exchange(snapped, false)) return;
  landing.Cancel();
  midCg->catchesTouches = false;
  Islands().Rise();
  Need<engine::Timelines>()->Play("rise");
  SfxManager::OnButtonPressed(ButtonSoundType::Swipe);
}

void StageRoad::OnScrolled(float) {
  if (!isOpen || !Islands().scroller->takesDrags) return;
  const float middle = Islands().Middle();
  const int from = std::clamp(engine::FloorToInt(middle), 0, FinalStage()), to = std::min(from + 1, FinalStage());
  Islands().BlendSea(from, to, std::clamp(middle - static_cast<float>(from), kLeast, 1 - kLeast));
}

// A finger that held the strip as the road closed may release it while it opens again.
void StageRoad::OnScrollSnapped(int stage, engine::SceneObject*, bool isFirst) {
  if (!isOpen || !Islands().scroller->takesDrags) return;
  OnScrolled(0);
  currentStage = stage;
  snapped = true;
  if (!isFirst) landing = Land();
}

engine::Task<> StageRoad::Land() {
  Islands().UpdateChapter(currentStage, false);
  UpdateButtons();
  UpdateSpells();
  UpdateArrows();
  Need<engine::Timelines>()->Play("sink");
  SfxManager::PlayMetaSfx(MetaType::LevelHighlight);
  co_await Islands().Sink();
  midCg->catchesTouches = true;
}
