#include "menu/inventory/InventoryPanel.h"

#include <algorithm>
#include <array>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/SettingsSaveData.h"
#include "base/texts/CalcUtils.h"
#include "engine/core/Tweens.h"
#include "menu/inventory/ItemPopup.h"
#include "menu/inventory/SalvageAllPopup.h"
#include "menu/shell/Features.h"
#include "menu/shell/GoNow.h"
#include "menu/shell/NavMenuController.h"
#include "menu/shell/NotificationManager.h"
#include "player/config/GameSettings.h"
#include "player/economy/Utils.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearOrder.h"
#include "player/items/GearsData.h"
#include "player/progress/TutorialData.h"
#include "ui/Blow.h"
#include "ui/Popups.h"
#include "ui/flow/OrvellFlowHandler.h"
#include "ui/items/ItemDetails.h"

COMPONENT(InventoryPanel);

namespace {

constexpr int kPanel = 1;
constexpr float kFlash = 0.3f;  // seconds in which a piece settles on him
constexpr const char* kForge = "popups/fuse";

FEATURE(
    Inventory, .isDue = &FeatureUnlockData::showNewFeatureInventory,
    .isOpen = &FeatureUnlockData::newFeaturePopupInventoryComplete,
    .condition = [] { return !Saved<GearsData>().unequippedGears.IsEmpty(); }, .title = "ui_inventory_equipment",
    .about = "ui_inventory_equipment_about", .picture = "emoji/backpack", .event = "inventory");

BADGE(
    Inventory,
    [] {
      const auto& gears = Saved<GearsData>();
      return gears.CanUpgradeAnyEquippedItem() || gears.HasGearToPutOn() || gears.CanFuseItems();
    },
    [](bool isLit) { (*NavMenuController::instance)->ToggleMenuHighlight(kPanel, isLit, true); });

QUEST_PLACE(Gear,
            .kinds = {UpgradeWeaponXTimes, UpgradeChestXTimes, UpgradeGloveXTimes, UpgradeBootXTimes, UpgradeRingXTimes,
                      UpgradeAmuletXTimes, UpgradeAnyItemXTimes, WearFullZorerivar, EquipXTierToEverySlot},
            .panel = kPanel);

// Its first lesson leads into the forge by itself.
bool IsForgeReady() {
  const auto& lessons = Saved<TutorialData>();
  return Saved<GearsData>().CanFuseItemsWithJokers() && (lessons.gearFuseTutorialDone || !lessons.showGearFuseTutorial);
}

QUEST_PLACE(
    Forge, .kinds = {MergeXItems}, .panel = kPanel, .open = [] {
      if (IsForgeReady()) Popups::Open(kForge);
    });

constexpr const char* kSortings[] = {"ui_inventory_sorting_byRarity", "ui_inventory_sorting_byLevel",
                                     "ui_inventory_sorting_bySlot"};

GearList Sorted(const GearList& gears, ItemSorting sorting) {
  return SortedBy(gears, [sorting](const Gear& gear) {
    const int rarity = -gear.GetCumRarity(), isOrdinary = !gear.isEnchanted(), level = -gear.level,
              slot = static_cast<int>(gear.slot), archetype = gear.archetypeIndex;
    using Key = std::array<int, 5>;
    if (sorting == ItemSorting::LEVEL) return Key{level, rarity, isOrdinary, slot, archetype};
    if (sorting == ItemSorting::SLOT) return Key{slot, rarity, isOrdinary, level, archetype};
    return Key{rarity, isOrdinary, level, slot, archetype};
  });
}

}  // namespace

void InventoryPanel::Awake() {
  instance = this;
  changes->OnRefresh.Add(this, &InventoryPanel::Load);
  UIItem::OnTapped->Add(this, &InventoryPanel::OnGearClicked);
  GearsData::OnItemEquipped->Add(this, &InventoryPanel::OnItemEquipped);
  GearsData::OnItemUnequipped->Add(this, &InventoryPanel::OnItemUnequipped);
  GearsData::OnGearAdded->Add(this, [](const GearPtr&) {
    if (Saved<GearsData>().HasGearToPutOn()) (*NavMenuController::instance)->CallAgain(kPanel);
  });
  OrvellFlowHandler::OnAmountChanged->Add(this, [this] { changes->Mark(); });
  ItemDetails::Set(ItemType::Gear, this, [](const ItemPtr& item) {
    Popups::GetAnother<ItemPopup>("popups/gear")->Open(std::dynamic_pointer_cast<Gear>(item), true);
  });
  ItemDetails::OnSetInspected->Add(this, [](int archetype) {
    const GearPtr first = Gear::GetBaseSetItem(ItemSlot::Weapon, archetype);
    Popups::GetAnother<ItemPopup>("popups/gear")->Open(first, true, archetype);
  });
}

void InventoryPanel::Activate() {
  CustomPanel::Activate();
  RepositionScroll(true);
  changes->SetEnabled(true);
  changes->RefreshNow();
  isReady = true;
  if ((*NavMenuController::instance)->currentPanelIndex == kPanel) OfferToSalvage();
}

void InventoryPanel::Deactivate() {
  CustomPanel::Deactivate();
  changes->SetEnabled(false);
  inAir.clear();
  departures.clear();
}

// Waits until nothing else is shown.
engine::Task<> InventoryPanel::OfferToSalvage() {
  NavMenuController* const menu = *NavMenuController::instance;
  co_await engine::WaitUntil(
      [this, menu] { return !isActive || (menu->IsReady() && !menu->IsInputBlocked() && *CustomPopup::count == 0); });
  if (isActive && !hasCountedVisit) hasCountedVisit = SalvageAllPopup::Trigger();
}

// ---- What is seen

void InventoryPanel::Load() {
  const GearsData& gears = Saved<GearsData>();
  if (inAir.empty()) hall->ShowWorn(Saved<HeroesData>().GetCurrentHeroType());
  for (int i = 0; i < gearUIItemList.Count(); i++) {
    const GearPtr& worn = gears.equippedGears[static_cast<size_t>(i)];
    gearUIItemList[i]->InitializeItem(IsInAir(worn) ? nullptr : worn, true, true);
  }
  ShowSpareGear();
  UpdateMaterials();
  UpdateMergeButton();
  for (const Departure& each : std::exchange(departures, {})) Fly(each);
  areTotalsDue = true;
}

// Where no piece has come, gone or changed places, a finger may go on.
void InventoryPanel::ShowSpareGear() {
  const int sorting = Saved<SettingsSaveData>().sorting;
  sortText->Show(kSortings[std::clamp(sorting, 0, static_cast<int>(std::size(kSortings)) - 1)]);
  GearList spare = Sorted(Saved<GearsData>().unequippedGears, static_cast<ItemSorting>(sorting));
  const bool isSame = std::ranges::equal(spare, inventoryList);
  inventoryList = spare;
  if (isSame) return inventoryGrid->Refresh();
  const auto fill = [this](UIItem& tile, int index) {
    const GearPtr& gear = inventoryList[index];
    tile.InitializeItem(IsInAir(gear) ? nullptr : gear, true, true);
  };
  inventoryGrid->Fill<UIItem>("kit/gear", inventoryList.Count(), fill,
                              [this](int index) { return inventoryList[index].get(); });
}

void InventoryPanel::UpdateMaterials() {
  for (int i = 0; i < materialList.Count(); i++) {
    const Blueprint& stack = *Saved<GearsData>().blueprints[static_cast<size_t>(i)];
    materialList[i]->Object().SetActive(stack.amount > 0);
    const double landed = std::max(stack.amount - OrvellFlowHandler::AmountInAir(stack), 0.0);
    materialList[i]->Show(SaveLoadManager::Refs().itemSettings.blueprintRefs.Get(stack.slot),
                          CalcUtils::FormatNumber(landed));
  }
}

// The button comes with the first pieces that fit together, though the lesson may wait for others, and stays.
void InventoryPanel::UpdateMergeButton() {
  mergeButton->SetActive(Saved<GearsData>().CanFuseItems() || Saved<TutorialData>().gearFuseTutorialDone ||
                         orvell::OrvellFramework::Settings().skipTutorial);
  const bool canFuse = Saved<GearsData>().CanFuseItemsWithJokers();
  mergeButton->Need<engine::Image>()->SetPicture(canFuse ? "ui/button-gold" : "ui/button-blue");
  fuseNotificationGo->SetActive(canFuse);
}

// The totals run when the player can see it: nothing flies, and no popup lies above.
void InventoryPanel::Update() {
  if (areTotalsDue && inAir.empty() && *CustomPopup::count == 0) UpdateTotalStats();
}

void InventoryPanel::UpdateTotalStats() {
  areTotalsDue = false;
  const BaseStats& stats = Saved<GearsData>().RecalculateAndGetBaseStats();
  totalAp->Show(Utils::GetDisplayValue(stats.attackPower, true, true, false));
  totalHp->Show(Utils::GetDisplayValue(stats.maxHealth, false, true, false));
}

engine::SceneObject* InventoryPanel::BringIntoView(const GearPtr& gear) {
  constexpr float kAbove = 500;  // units that are seen above the piece's row
  if (gear->equipped) {
    RepositionScroll(true);
  } else if (!gear->uiItem) {
    const engine::Rect& grid = *inventoryGrid->Need<engine::Rect>();
    const float top = scrollRectTransform->High().y - grid.BoxIn(*scrollRectTransform).high.y;
    const auto rows = static_cast<float>((inventoryList.Count() + inventoryGrid->columns - 1) / inventoryGrid->columns);
    const auto row = static_cast<float>(inventoryList.IndexOf(gear) / inventoryGrid->columns);
    ResetScroll(true, std::max(top + grid.Size().y * row / rows - kAbove, 0.0f));
  }
  return gear->uiItem;
}

// ---- What the player does

void InventoryPanel::OnGearClicked(const GearPtr& gear) {
  StopScroll();
  Popups::Get<ItemPopup>("popups/gear")->Open(gear, false);
}

void InventoryPanel::OnSlotPressed(int slotIndex) { Saved<GearsData>().AutoEquipGear(slotIndex); }

void InventoryPanel::OnSortingPressed() {
  Saved<SettingsSaveData>().ToggleSorting();
  changes->Mark();
}

void InventoryPanel::OpenFusePanel() { Popups::Open(kForge); }

// ---- Putting on and taking off

void InventoryPanel::OnItemEquipped(const GearPtr& gear) {
  Leave(gear, gear->uiItem ? gear->uiItem->Position() : PlaceInGrid(gear));
}

void InventoryPanel::OnItemUnequipped(const GearPtr& gear, bool) { Leave(gear, PlaceOf(gear->slot)); }

void InventoryPanel::Leave(const GearPtr& gear, engine::Vec3 from) {
  if (!isActive) return;
  inAir.push_back(gear);
  departures.push_back({gear, from});
}

// The piece flies to where its place will be: the panel scrolls up meanwhile.
void InventoryPanel::Fly(const Departure& departure) {
  const GearPtr& gear = departure.gear;
  const float down = (scrollRectTransform->AnchoredPosition().y - defaultPos) * Object().WorldScale().y;
  GlideTo(defaultPos, UIItem::kFlight);
  engine::Vec3 to = (gear->equipped ? PlaceOf(gear->slot) : PlaceInGrid(gear)) - engine::Vec3(0, down, 0);
  const auto land = [this, gear] { Land(gear); };
  UIItem* const tile = UIItem::CreateUIItemFromGear(gear, departure.from, to, &Object(), {this, land}, false);
  // A worn piece is shown larger.
  const engine::Vec3 spare = tile->scaler->Object().LocalScale();
  tile->UpdateScale(!gear->equipped);
  engine::Tweens::Scale(&tile->scaler->Object(), gear->equipped ? engine::Vec3(1) : spare, UIItem::kFlight).Unscaled();
}

// The piece goes where the record has it by now.
void InventoryPanel::Land(const GearPtr& gear) {
  const auto found = std::ranges::find(inAir, gear);
  if (found == inAir.end()) return;  // the player has left meanwhile
  inAir.erase(found);
  changes->RefreshNow();
  if (!gear->equipped || IsInAir(gear)) return;
  Blow::Strike(hall->Object(), engine::HapticPreset::LightImpact);
  UIItem* const tile = gearUIItemList[static_cast<int>(gear->slot)];
  tile->Appear(kFlash, false).OnComplete(tile, &UIItem::ResetValues);
}

bool InventoryPanel::IsInAir(const GearPtr& gear) const {
  return gear && std::ranges::find(inAir, gear) != inAir.end();
}

engine::Vec3 InventoryPanel::PlaceOf(ItemSlot slot) const {
  return gearUIItemList[static_cast<int>(slot)]->Object().Parent()->Position();
}

// Where the piece's cell is, seen or not.
engine::Vec3 InventoryPanel::PlaceInGrid(const GearPtr& gear) const {
  const int index = inventoryList.IndexOf(gear);
  return index < 0 ? inventoryGrid->Object().Position() : inventoryGrid->WorldPlaceOf(index);
}
