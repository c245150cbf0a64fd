#pragma once
#include "menu/hall/BonusRow.h"
#include "menu/hall/LevelUpMovement.h"
#include "menu/hall/RecordChanges.h"
#include "ui/CustomPopup.h"
#include "ui/KitBar.h"
#include "ui/KitPart.h"
#include "ui/PriceButton.h"
#include "ui/items/RarityHead.h"

// A piece of gear: what it gives, beside what is worn, with its levels and bonuses, and what can be done with it.
class ItemPopup final : public CustomPopup {
 public:
  static constexpr int kNoSet = -1;

  engine::Ref<RecordChanges> changes;
  engine::Ref<RarityHead> head;
  engine::Ref<KitBar> bar;
  engine::Ref<LevelUpMovement> movement;
  engine::Ref<KitPart> change;  // change of all attack or health if the player wore the piece
  engine::AssetRef better, worse;
  engine::Ref<KitPart> movedLevels;  // it would be better with the levels of the worn piece, and how it gets them
  engine::List<engine::Ref<BonusRow>> bonuses;  // by rarity, from the second on

  engine::Ref<engine::SceneObject> actions;
  engine::Ref<PriceButton> levelUp, levelAll;
  engine::Ref<CustomButton> salvage, equip, takeOff;
  engine::Ref<engine::SceneObject> beckon;  // behind the salvage button: the piece has levels that help nobody

  engine::Ref<engine::SceneObject> set;  // the enchanted one, when the piece belongs to it
  engine::Ref<engine::Text> setTitle;
  engine::Ref<engine::Rect> setPieces;                          // pieces of its set, by slot
  engine::List<engine::Ref<engine::Text>> setTitles, setInfos;  // for two, four and six pieces
  engine::Ref<engine::Rect> previewPanel;                       // arrows to the other pieces of a set

  // A preview offers nothing to do with it, as it need not be the player's. With a kind of gear it leads from slot to
  // slot.
  using CustomPopup::Open;
  void Open(const GearPtr& gear, bool isPreview, int setArchetype = kNoSet);
  void Close() override;

  void EquipUnequipSelectedItem();
  void LevelUpSelectedItem() { LevelUp(&Gear::LevelUp); }
  void LevelUpAllSelectedItem() { LevelUp(&Gear::LevelUpAll); }
  void OnSalvageButtonPressed();
  void OnMovedLevelsPressed() { TakeLevelsOfWorn(); }

  void Awake() override;
  RECORD_OF(ItemPopup, CustomPopup, changes, head, bar, movement, change, better, worse, movedLevels, bonuses, actions,
            levelUp, levelAll, salvage, equip, takeOff, beckon, set, setTitle, setPieces, setTitles, setInfos,
            previewPanel)
  ACTIONS_OF(ItemPopup, CustomPopup, EquipUnequipSelectedItem, LevelUpSelectedItem, LevelUpAllSelectedItem,
             OnSalvageButtonPressed, OnMovedLevelsPressed)

 private:
  void Refresh();
  void ShowLevel(float seconds);
  void ShowChange();
  void ShowBonuses();
  void ShowButtons();
  void ShowSet();
  void ShowWays();
  void OnPreviewButtonPressed(int slotId);
  bool CanLevelUp() const;
  void LevelUp(void (Gear::*how)());
  engine::Task<> TakeLevelsOfWorn();

  GearPtr selectedItem;
  bool isPreview = false;
  int setArchetype = kNoSet;
  bool isLevelling = false;  // true: its numbers are about to change
  double shownValue = 0;     // the value on the screen, which runs to each new one
};
