#pragma once
#include "engine/core/Static.h"
#include "engine/core/Task.h"
#include "engine/ui/Image.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/Timelines.h"
#include "menu/hall/RecordChanges.h"
#include "menu/inventory/EndProductDetailsHandler.h"
#include "menu/inventory/Refund.h"
#include "player/items/FuseRules.h"
#include "ui/CustomPopup.h"
#include "ui/items/UIItem.h"

// The forge: he chooses a piece and those that go into it, sees what will come out, and strikes. Or he lets everything
// below Epic merge at once.
class FusePanel final : public CustomPopup, public FuseRules {
 public:
  static inline engine::Static<engine::Ref<FusePanel>> instance;  // of the present menu

  engine::Ref<RecordChanges> changes;
  engine::Ref<engine::RecyclingList> fuseGrid;
  // The piece on the anvil and its partners:
  engine::List<engine::Ref<UIItem>> fuseItems;
  engine::List<engine::Ref<engine::SceneObject>> fusePlaceholders;
  engine::List<engine::Ref<engine::Image>> metals;  // runs to the anvil from each partner
  engine::Ref<engine::Text> requirementText;
  // The result:
  engine::Ref<UIItem> fuseResultItem;
  engine::Ref<engine::Image> resultFace;
  engine::Map<ItemRarity, engine::AssetRef> raritySprites = engine::Map<ItemRarity, engine::AssetRef>::New();
  engine::Ref<engine::SceneObject> fusedGearInfo, fusedGearInfoPlaceholder, newMark;
  engine::Ref<engine::Text> fusedGearTitle, bonusAttributeText;
  engine::List<engine::Ref<EndProductDetailsHandler>> details;
  // The buttons:
  engine::Ref<CustomButton> mergeButton, mergeAllButton;
  engine::Ref<engine::Image> mergeFill;
  engine::Ref<engine::Text> missingText;
  engine::Ref<engine::Timelines> filterMenu;
  engine::List<engine::Ref<engine::SceneObject>> filterMarks;  // marks of the slots: all of them, then each

  GearList initialList = GearList::New();    // of the chosen slot
  GearList inventoryList = GearList::New();  // `initialList` as it is shown: what is picked, what fits, the rest
  GearPtr mainGear;
  GearList mergingGear = GearList::New();  // the partners, in the order in which they were picked
  int activeFilterIndex = kAllSlots;
  bool mergeAllAvailable = false;
  bool inputBlocked = false;  // a picked piece still flies

  void Open() override;
  void Close() override;
  void OnGearClicked(const GearPtr& gear);
  void OnMergePressed();
  void OnMergeAllPressed();
  void ActivateFilter(int index);
  void OnFilterPressed() { isFilterOpen ? CloseFilter() : OpenFilter(); }
  void OpenFilter();
  void CloseFilter();
  int PartnersNeeded() const;  // by the piece on the anvil; 0 without one

  void Awake() override;
  RECORD_OF(FusePanel, CustomPopup, changes, fuseGrid, fuseItems, fusePlaceholders, metals, requirementText,
            fuseResultItem, resultFace, raritySprites, fusedGearInfo, fusedGearInfoPlaceholder, newMark, fusedGearTitle,
            bonusAttributeText, details, mergeButton, mergeAllButton, mergeFill, missingText, filterMenu, filterMarks)
  ACTIONS_OF(FusePanel, CustomPopup, OnMergePressed, OnMergeAllPressed, ActivateFilter, OnFilterPressed)

 private:
  static constexpr int kAllSlots = -1;

  void Load();  // takes everything from the records
  void LayOutPickedJokers();
  void ResetMergingGear();
  void ResetPanel();
  bool IsPicked(const GearPtr& gear) const { return gear == mainGear || mergingGear.Contains(gear); }
  bool IsComplete() const { return mainGear && mergingGear.Count() == PartnersNeeded(); }
  void ReorderGear();
  void FillGrid(int firstCandidate, int candidates);
  void ShowPreview();
  void UpdateFuseItems();
  GearPtr GetMissingPartner() const;  // the piece that would be needed
  std::string Requirement() const;
  void Pick(const GearPtr& gear, int place);
  GearList GetVisibleGears(const GearList& gears) const;

  void OnGearFused(const GearPtr& gear, const FusePopupData& data);
  void OnMergeAll(const GearList& mergedGears, const GearList& newGears);
  void NoteFusing();
  engine::Task<> Celebrate(CustomPopup* presentation, bool isGoodMoment);  // and empties the forge

  bool isFilterOpen = false;
  int lastMergeCount = 0;
  Refund refund;  // its blueprints fly once their counters are in sight
};
