#include "menu/inventory/MergeAllPopup.h"

#include <algorithm>

#include "base/settings/HapticManager.h"
#include "base/sounds/SfxManager.h"
#include "engine/content/Template.h"
#include "engine/core/Random.h"
#include "engine/core/Tweens.h"
#include "ui/Blow.h"

using namespace engine;

COMPONENT(MergeAllPopup);

namespace {

// Seconds:
constexpr float kTearLoose = 0.5f, kRush = 0.6f, kSwell = 0.75f, kSwelling = 0.35f, kVanish = 1.1f, kGone = 0.2f;
constexpr float kFlash = 1.3f, kTaps = 0.15f, kAppear = 0.2f, kNext = 0.8f * kAppear, kUntilTap = 0.5f;
constexpr float kTremble = 1.6f;
constexpr float kStroke =
    0.11f;                  // from the start of `RewardDisplay` to its loudest note, which is heard with the flash
constexpr float kGlow = 5;  // size of the glow where all pieces meet
constexpr int kColumns = 5;
constexpr float kRest = -40;      // place of the results, in units above the middle
constexpr float kLargest = 2.2f;  // how many times its usual size a piece is shown if there are few

GearPtr TakeAny(GearList& gears) {
  const int index = Random::Range(0, gears.Count());
  const GearPtr gear = gears[index];
  gears.RemoveAt(index);
  return gear;
}

}  // namespace

void MergeAllPopup::Open() {
  inputEnabled = false;
  endCg->alpha = tapToText->alpha = 0;
  burst->SetActive(false);
  results->Object().SetActive(false);
  CustomPopup::Open();
}

void MergeAllPopup::OnMergeAll(const GearList& visibleMergeGears, const GearList& allVisibles,
                               const GearList& mergedGears, const GearList& gears) {
  newGears = gears;
  sequencePlaying = true;
  mainSequence = Sequence::New(this).Unscaled();
  // Pieces in sight tear loose from where they lie; those farther down come from behind the other tiles.
  GearList hidden = mergedGears.Copy(), others = allVisibles.Copy();
  for (GearList* each : {&hidden, &others}) {
    each->RemoveWhere([&visibleMergeGears](const GearPtr& gear) { return visibleMergeGears.Contains(gear); });
  }
  const int more = std::min(hidden.Count(), others.Count());
  const float glow = std::min(kGlow / static_cast<float>(visibleMergeGears.Count() + more), 1.0f);
  for (const GearPtr& gear : visibleMergeGears) AddFlight(gear, gear->fuseUiItem->Position(), glow);
  for (int i = 0; i < more; i++) AddFlight(hidden[i], TakeAny(others)->fuseUiItem->Position(), glow);
  mainSequence.InsertCallback(kTearLoose, {this, [] { SfxManager::Play2D(SoundEvent::ui_meta_merge_gust); }});
  mainSequence.InsertCallback(kFlash - kStroke, {this, [] { SfxManager::PlayMetaSfx(MetaType::RewardDisplay); }});
  mainSequence.InsertCallback(kFlash, {this, &MergeAllPopup::Flash});
  mainSequence.OnComplete(this, &MergeAllPopup::ShowResults);
}

void MergeAllPopup::AddFlight(const GearPtr& gear, Vec3 from, float glow) {
  auto* tile = Assets::Load<Template>("kit/gear")->Make<UIItem>(initialItemsParent);
  SceneObject* const object = &tile->Object();
  tile->InitializeItem(gear, false, false);
  tile->UpdateVisuals(true, false);
  tile->ToggleTypeIcon(false);
  tile->fits->SetActive(true);
  // Its levels are paid back by now: it flies with the level that was seen last.
  if (gear->fuseUiItem) tile->tile->text->SetText(gear->fuseUiItem->Need<UIItem>()->tile->text->Shown());
  tile->ResetValues();
  object->SetPosition(from);

  const auto at = [this](float seconds, const Tween& tween) { mainSequence.Insert(seconds, tween.Unscaled()); };
  at(0, Tweens::ShakeRotation(object, kTremble, {.strength = 5, .vibrato = 15}));
  at(kTearLoose,
     Tweens::Move(object, itemMergePos->Position(), kRush).Eased(Ease::InBack, Random::Range(1.70158f, 4.0f)));
  mainSequence.InsertCallback(kSwell, {tile, [tile] { tile->outerGlow->Object().SetActive(true); }});
  at(kSwell, Fade(tile->outerGlow, glow, kSwelling));
  at(kSwell, Tweens::Scale(object, 2, kSwelling).Eased(Ease::InExpo));
  at(kVanish, Tweens::Scale(object, 0, kGone).Eased(Ease::InQuart));
  at(kVanish, FadeGroup(tile->cg, 0, kGone).Eased(Ease::InQuart));
}

void MergeAllPopup::Flash() {
  burst->SetActive(true);
  Blow::Strike(cg->Object(), HapticPreset::MediumImpact);
}

// ---- What they became

void MergeAllPopup::ShowResults() {
  for (SceneObject* each : initialItemsParent->Children()) each->Destroy();
  shownCount = 0;
  results->Object().SetActive(true);
  results->takesDrags = false;
  results->columns = std::clamp(newGears.Count(), 1, kColumns);
  results->Fill<UIItem>("kit/gear", newGears.Count(), [this](UIItem& tile, int index) {
    tile.InitializeItem(newGears[index], false, false);
    tile.ResetValues();
    tile.UpdateVisuals(true, true);
    tile.ToggleTypeIcon(false);
    tile.scaler->Object().SetActive(index < shownCount);
  });
  results->SetPosition(0);
  Rect& list = *results->Need<Rect>();  // few pieces stand in its middle
  const float free = std::max(list.Size().y - results->ContentSize().y, 0.0f);
  const float scale = std::min(static_cast<float>(kColumns) / static_cast<float>(results->columns), kLargest);
  results->Object().SetLocalScale({scale, scale, 1});
  list.SetAnchoredPosition({0, kRest - scale * free / 2});
  endSequence = Sequence::New(this).Unscaled();
  endSequence.Insert(0, FadeGroup(endCg, 1, 0.4f).Unscaled());
  endSequence.InsertCallback(kTaps, {this, [this] { inputEnabled = true; }});
  endSequence.InsertCallback(kTaps, {this, &MergeAllPopup::ShowNext});
  endSequence.OnComplete(this, &MergeAllPopup::Finish);
}

// Results below the screen are there with the last one in sight.
void MergeAllPopup::ShowNext() {
  SceneObject* const view = results->ViewOf(shownCount);
  if (!view || shownCount >= newGears.Count()) {
    shownCount = newGears.Count();
    return;
  }
  shownCount++;
  Sequence::New(view).Unscaled().Append(view->Need<UIItem>()->Appear(kAppear, false));
  SfxManager::Play2D(SoundEvent::ui_reward_tile);
  endSequence.InsertCallback(kTaps + kNext * static_cast<float>(shownCount), {this, &MergeAllPopup::ShowNext});
}

void MergeAllPopup::Finish() {
  sequencePlaying = false;
  shownCount = newGears.Count();
  results->takesDrags = true;
  results->Refresh();
  FadeGroup(tapToText, 1, kUntilTap).Unscaled();
}

void MergeAllPopup::OnClick(const TouchEvent&) {
  if (!inputEnabled) return;
  if (!sequencePlaying) return Close();
  endSequence.Kill();
  endCg->alpha = 1;
  Finish();
  letTap = EnableInputDelayed();
}

Task<> MergeAllPopup::EnableInputDelayed() {
  inputEnabled = false;
  co_await WaitSecondsUnscaled(kUntilTap);
  inputEnabled = true;
}

void MergeAllPopup::OnClosed() { newGears = GearList::New(); }
