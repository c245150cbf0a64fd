#pragma once
#include <memory>

#include "engine/debug/DebugOptions.h"
#include "player/rewards/Chests.h"
#include "player/skills/SkillTypes.h"

// The game's own options of the debug panel: cheats for the wallet, items and progress, and control of a running stage.
// What belongs to a run or a record that isn't there does nothing.
class GameDebugOptions {
 public:
  static GameDebugOptions& Instance();

  std::shared_ptr<const engine::DebugOptions> Options();
  static void StartBossRush(int difficulty);  // works in the menu, also on days without a boss rush

 private:
  void AddRunScreens();
  void AddItems();
  void AddRewards();
  void AddMenu();
  void AddDebug();
  void AddSettings();
  void AddDevice();
  void AddRun();
  void AddEconomy();
  void AddDailyMode();
  void AddDailyLogin();
  void CreateGear() const;
  ItemList SampleRewards() const;
  void LevelUp() const;            // raises the spell named by LevelUpSkill
  void AddRemoteConfigSettings();  // every setting that can be configured remotely; kept in memory only

  std::shared_ptr<engine::DebugOptions> options, remoteOptions;

  ItemSlot Slot = ItemSlot::Weapon;
  int TypeId = 1;  // index of the item archetype, counted from 1
  ItemRarity Rarity = ItemRarity::Common;
  int SubRarity = 0, Level = 1;
  bool IsJoker = false, DisableLevelingUp = false;
  ChestKind Chest = ChestKind::Silver;
  int GearInside = 5, OtherInside = 3;
  int Wave = 0, DailyModeStage = 10;  // from 0 on
  SkillType LevelUpSkill = SkillType::LIGHTNINGAURA;
};
