#include "menu/inventory/FusePanel.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/texts/LanguageManager.h"
#include "engine/core/Tweens.h"
#include "engine/data/Numbers.h"
#include "engine/data/Text.h"
#include "menu/inventory/FusePopup.h"
#include "menu/inventory/InventoryPanel.h"
#include "menu/inventory/MergeAllPopup.h"
#include "menu/shell/NavMenuController.h"
#include "player/economy/EconomyFormulas.h"
#include "player/items/GearsData.h"
#include "player/items/ItemKinds.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/TrackingEventData.h"
#include "player/progress/TutorialData.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"

COMPONENT(FusePanel);

namespace {

constexpr float kGhost = 0.4f;  // how much is seen of a partner that is missing
constexpr float kRun = 0.3f;    // seconds that molten metal takes
constexpr int kSmallestMerge = 3;
constexpr int kMostJokers = 100;  // jokers of a kind that are shown: each has its own tile

bool IsTopRank(const Gear& gear) { return gear.GetCumRarity() >= EconomyFormulas::GetMaxCumRarity(); }
size_t GradeOf(const Gear& gear) { return static_cast<size_t>(gear.GetCumRarity()); }
std::string Translated(const std::string& key) { return LanguageManager::GetString(key); }

void ShowTile(UIItem& tile, const GearPtr& gear) {
  tile.InitializeItem(gear, false, false);
  tile.UpdateVisuals(true, true);
  tile.ToggleTypeIcon(false);
}

}  // namespace

void FusePanel::Awake() {
  instance = this;
  changes->OnRefresh.Add(this, &FusePanel::Load);
  UIItem::OnFuseTapped->Add(this, &FusePanel::OnGearClicked);
}

// The partners' places come when the player chooses a piece.
void FusePanel::Open() {
  if (isOpen) return;
  CustomPopup::Open();
  GearsData::OnGearFused->Add(this, &FusePanel::OnGearFused);
  GearsData::OnMergeAll->Add(this, &FusePanel::OnMergeAll);
  if (NavMenuController* menu = *NavMenuController::instance) menu->OnBlankPress.Add(this, &FusePanel::CloseFilter);
  lastMergeCount = 0;
  Need<engine::Timelines>()->Play("partners0").Complete();
  filterMenu->Play("close").Complete();
  changes->SetEnabled(true);
  ActivateFilter(kAllSlots);
  TrackingEventData::SendScreenEnterEvent("fuse");
}

void FusePanel::Close() {
  if (!isOpen) return;
  GearsData::OnGearFused->RemoveAll(this);
  GearsData::OnMergeAll->RemoveAll(this);
  if (NavMenuController* menu = *NavMenuController::instance) menu->OnBlankPress.RemoveAll(this);
  CloseFilter();
  ResetMergingGear();
  changes->SetEnabled(false);
  CustomPopup::Close();
  if (const InventoryPanel* panel = *InventoryPanel::instance) refund.FlyBlueprints(panel->mergeButton);
  TrackingEventData::SendScreenEnterEvent("character");
}

// ---- Which pieces there are

void FusePanel::ActivateFilter(int index) {
  activeFilterIndex = index;
  for (int i = 0; i < filterMarks.Count(); i++) filterMarks[i]->SetActive(i == index + 1);
  ResetPanel();
}

void FusePanel::ResetPanel() {
  ResetMergingGear();
  changes->RefreshNow();
}

void FusePanel::ResetMergingGear() {
  mainGear = nullptr;
  mergingGear = GearList::New();
  inputBlocked = false;
}

void FusePanel::Load() {
  initialList = SortGear(Saved<GearsData>().GetAllGear(kMostJokers));
  if (activeFilterIndex != kAllSlots) {
    initialList.RemoveWhere([this](const GearPtr& each) { return static_cast<int>(each->slot) != activeFilterIndex; });
  }
  LayOutPickedJokers();
  const auto isThere = [this](const GearPtr& gear) { return initialList.Contains(gear); };
  if (mainGear && !(isThere(mainGear) && std::ranges::all_of(mergingGear, isThere))) ResetMergingGear();
  ReorderGear();
}

// The list was made anew: each picked joker is found again among the new ones.
void FusePanel::LayOutPickedJokers() {
  for (GearPtr& picked : mergingGear) {
    if (!picked->isJoker) continue;
    for (const GearPtr& each : initialList) {
      if (!each->isJoker || !each->IsExactlySame(*picked) || mergingGear.Contains(each)) continue;
      picked = each;
      break;
    }
  }
}

int FusePanel::PartnersNeeded() const { return mainGear ? EconomyFormulas::mergeItemCount[GradeOf(*mainGear)] : 0; }

// Sorts the gear: picked pieces first, then those that could be picked.
void FusePanel::ReorderGear() {
  const Groups groups = GetFuseableItemDict(initialList);
  GearList picked = GearList::New(), candidates = GearList::New(), rest = GearList::New();
  if (mainGear) picked.Add(mainGear);
  picked.AddAll(mergingGear);
  int belowEpic = 0;
  for (const GearPtr& gear : initialList) {
    if (IsPicked(gear)) continue;
    bool isCandidate = false;
    if (mainGear) {
      isCandidate = !IsComplete() && gear->CanBeMergedTo(*mainGear);
    } else if (!gear->isJoker && !IsTopRank(*gear)) {
      isCandidate = CheckMerge(*gear, groups, EconomyFormulas::mergeItemCount[GradeOf(*gear)] + 1);
      belowEpic += isCandidate && gear->rarity < ItemRarity::Epic;
    }
    (isCandidate ? candidates : rest).Add(gear);
  }
  inventoryList = GearList::New();
  for (const GearList& each : {picked, candidates, rest}) inventoryList.AddAll(each);
  FillGrid(picked.Count(), candidates.Count());

  mergeAllAvailable = belowEpic >= kSmallestMerge;
  mergeAllAvailable ? mergeAllButton->Enable() : mergeAllButton->Disable();
  IsComplete() ? mergeButton->Enable() : mergeButton->Disable();
  ShowPreview();
  UpdateFuseItems();
}

void FusePanel::FillGrid(int firstCandidate, int candidates) {
  const auto fill = [this, firstCandidate, candidates](UIItem& tile, int index) {
    const GearPtr& gear = inventoryList[index];
    const bool isPicked = index < firstCandidate, fits = !isPicked && index < firstCandidate + candidates;
    const bool isLocked = !isPicked && !fits && (mainGear || gear->isJoker || IsTopRank(*gear));
    tile.InitializeItem(gear, false, true, true);
    tile.UpdateVisuals(true, false);
    tile.ToggleCheckmark(isPicked);
    tile.ToggleEquipableNotif(fits);
    tile.ToggleLock(isLocked);
    tile.ToggleTypeIcon(gear->equipped && !isLocked);
  };
  fuseGrid->Fill<UIItem>("popups/fuse-piece", inventoryList.Count(), fill,
                         [this](int index) { return inventoryList[index].get(); });
  if (fuseGrid->Position() != 0) fuseGrid->Reload();  // from the top
}

// ---- What will come out

void FusePanel::ShowPreview() {
  fusedGearInfo->SetActive(mainGear != nullptr);
  fusedGearInfoPlaceholder->SetActive(!mainGear);
  requirementText->SetText(Requirement());
  if (!mainGear) {
    resultFace->SetPicture(raritySprites.Get(ItemRarity::Common));
    return;
  }
  const GearPtr result = mainGear->GetFusedGear();
  resultFace->SetPicture(raritySprites.Get(result->rarity));
  ShowTile(*fuseResultItem, result);
  const std::string rarity = Translated("ui_inventory_itemRarity_" + engine::EnumName(result->rarity));
  fusedGearTitle->SetText(engine::FillIn(Translated("ui_fuse_result"), rarity, result->GetName()));
  const EndProductData changed = EndProductData::Of(*mainGear, result);
  for (int i = 0; i < details.Count(); i++) details[i]->Show(changed.EndProductDetails[i]);
  bonusAttributeText->SetText(mainGear->GetAttributeString(static_cast<int>(result->rarity)));
  newMark->SetActive(result->rarity > mainGear->rarity);
}

std::string FusePanel::Requirement() const {
  if (!mainGear) return Translated("ui_mergeRequirementDefault");
  const size_t grade = GradeOf(*mainGear);
  const GearPtr partner = GetMissingPartner();
  std::string rarity = partner->GetRarityString();
  if (partner->subRarity > 0) rarity += " +" + std::to_string(partner->subRarity);
  const std::string name = EconomyFormulas::mergeRequiresSameArchetype[grade]
                               ? mainGear->GetName()
                               : Translated("ui_" + engine::ToLower(engine::EnumName(mainGear->slot)));
  return engine::FillIn(Translated("ui_mergeRequirement"), engine::FillIn(Translated("ui_amountX"), PartnersNeeded()),
                        rarity, name);
}

// ---- What lies in the forge

void FusePanel::UpdateFuseItems() {
  const int needed = PartnersNeeded(), count = mergingGear.Count();
  if (std::exchange(lastMergeCount, needed) != needed) {
    Need<engine::Timelines>()->Play("partners" + std::to_string(needed));
  }
  for (int i = 0; i < fuseItems.Count(); i++) {
    const bool isThere = mainGear && i <= count, isMissing = mainGear && !isThere && i <= needed;
    fusePlaceholders[i]->SetActive(!isThere);
    fuseItems[i]->Object().SetActive(isThere || isMissing);
    if (isThere) ShowTile(*fuseItems[i], i == 0 ? mainGear : mergingGear[i - 1]);
    if (isMissing) ShowTile(*fuseItems[i], GetMissingPartner());
    fuseItems[i]->cg->alpha = isThere ? 1 : kGhost;
  }
  for (int i = 0; i < metals.Count(); i++) engine::Fill(metals[i], i < count ? 1.0f : 0.0f, kRun).Unscaled();
  engine::Fill(mergeFill, needed > 0 ? static_cast<float>(count) / static_cast<float>(needed) : 0, kRun).Unscaled();
  missingText->Object().SetActive(count < needed);
  missingText->Show("ui_fuse_missing", needed - count);
}

GearPtr FusePanel::GetMissingPartner() const {
  const size_t grade = GradeOf(*mainGear);
  const bool isSameKind = EconomyFormulas::mergeRequiresSameArchetype[grade];
  const GearPtr ghost = isSameKind ? std::make_shared<Gear>() : std::make_shared<Joker>();
  if (isSameKind) ghost->archetypeIndex = mainGear->archetypeIndex;
  ghost->slot = mainGear->slot;
  ghost->rarity = mainGear->rarity;
  ghost->subRarity = EconomyFormulas::mergeRequiresSameGrade[grade] ? mainGear->subRarity : 0;
  ghost->level = 0;
  return ghost;
}

// ---- What the player does

void FusePanel::OnGearClicked(const GearPtr& gear) {
  if (inputBlocked || !isOpen) return;
  CloseFilter();
  if (gear == mainGear) {
    ResetMergingGear();
    ReorderGear();
  } else if (mergingGear.Remove(gear)) {
    ReorderGear();
  } else if (mainGear) {
    if (IsComplete() || !gear->CanBeMergedTo(*mainGear)) return;
    mergingGear.Add(gear);
    Pick(gear, mergingGear.Count());
  } else if (!gear->isJoker && !IsTopRank(*gear)) {
    mainGear = gear;
    Pick(gear, 0);
  }
}

void FusePanel::Pick(const GearPtr& gear, int place) {
  const auto land = [this] {
    if (!std::exchange(inputBlocked, false)) return;  // the player has begun anew meanwhile
    ReorderGear();
  };
  inputBlocked = true;
  if (!gear->fuseUiItem) return land();
  UIItem::CreateUIItemFromGear(gear, gear->fuseUiItem->Position(), fusePlaceholders[place]->Position(), &cg->Object(),
                               {this, land}, false);
}

// The button only looks disabled: what is missing stands above the anvil.
void FusePanel::OnMergePressed() {
  CloseFilter();
  if (inputBlocked) return;
  if (!IsComplete()) {
    engine::Tweens::PunchScale(requirementText->Object().Parent(), engine::Vec3(0.12f), 0.35f, 5).Unscaled();
    return;
  }
  refund.Begin();
  Saved<GearsData>().FuseGear(mainGear, mergingGear);
}

void FusePanel::OnMergeAllPressed() {
  CloseFilter();
  if (inputBlocked) return;
  if (!mergeAllAvailable) {
    if (!mainGear) ToastManager::Show("ui_toast_merge");
    return;
  }
  GearList belowEpic = GearList::New();
  for (const GearPtr& gear : inventoryList) {
    if (!gear->isJoker && gear->rarity < ItemRarity::Epic) belowEpic.Add(gear);
  }
  refund.Begin();
  Saved<GearsData>().MergeAll(belowEpic);
}

void FusePanel::OpenFilter() {
  isFilterOpen = true;
  filterMenu->Play("open");
}

void FusePanel::CloseFilter() {
  if (std::exchange(isFilterOpen, false)) filterMenu->Play("close");
}

// ---- What comes of it

// Whoever has fused gear by himself needs no lesson.
void FusePanel::NoteFusing() {
  Saved<ConvertedPlayerData>().SetDirty();
  auto& lessons = Saved<TutorialData>();
  lessons.gearFuseTutorialDone = true;
  lessons.SetDirty();
}

void FusePanel::OnGearFused(const GearPtr& gear, const FusePopupData& data) {
  NoteFusing();
  TrackingEventData::SendEquipmentFuseEvent(*gear);
  auto* presentation = Popups::Get<FusePopup>("popups/fused");
  presentation->Appear(data);
  Celebrate(presentation, true);
}

void FusePanel::OnMergeAll(const GearList& mergedGears, const GearList& newGears) {
  NoteFusing();
  for (const GearPtr& gear : newGears) TrackingEventData::SendEquipmentFuseEvent(*gear);
  auto* presentation = Popups::Open<MergeAllPopup>("popups/merge-all");
  presentation->OnMergeAll(GetVisibleGears(mergedGears), GetVisibleGears(inventoryList), mergedGears, newGears);
  Celebrate(presentation, false);
}

GearList FusePanel::GetVisibleGears(const GearList& gears) const {
  const engine::Rect::Area seen = fuseGrid->Need<engine::Rect>()->SeenArea();
  GearList visible = GearList::New();
  for (const GearPtr& gear : gears) {
    if (gear->fuseUiItem && seen.Contains(engine::Vec2(gear->fuseUiItem->Position()))) visible.Add(gear);
  }
  return visible;
}

// Leaves the forge as it was. A single piece that the player chose is a good moment to ask for a rating.
engine::Task<> FusePanel::Celebrate(CustomPopup* presentation, bool isGoodMoment) {
  refund.End();
  changes->SetEnabled(false);
  co_await engine::WaitUntil([presentation] { return !presentation->isOpen; });
  if (isGoodMoment) orvell::OrvellFramework::ReadyToShowRating(true);
  refund.FlyGold(fusePlaceholders[0]);
  changes->SetEnabled(isOpen);
  if (isOpen) ResetPanel();
}
