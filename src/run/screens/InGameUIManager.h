#pragma once
#include "engine/core/Component.h"
#include "engine/core/Static.h"

// The slot machine that a chest opens.
class SlotMachineUI : public engine::Component {
 public:
  bool hasLuckyChestRewards = false;  // a chest's rewards are still to be given
  bool min2SkillChest = false;        // that chest gives two levels at least
};

// The screens of a run.
class InGameUIManager : public engine::Component {
 public:
  static engine::Static<engine::Ref<InGameUIManager>> instance;  // of the current run

  engine::Ref<SlotMachineUI> slotMachineUI;

  void Awake() override { instance = this; }
};
