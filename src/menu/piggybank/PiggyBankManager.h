#pragma once
#include <memory>

#include "base/time/EverySecond.h"
#include "engine/core/Static.h"
#include "menu/shell/HomeIcons.h"

// The menu's host of the piggy bank: its icon at home, and its row among those that open by themselves.
class PiggyBankManager final : public engine::Component {
 public:
  static inline engine::Static<engine::Ref<PiggyBankManager>> instance;  // of the present menu

  engine::AssetRef fullSprite, normalSprite;  // of the icon

  void EnableIcon();  // as if the player had seen the bank

  void Awake() override { instance = this; }
  void Start() override;
  void Update() override;
  RECORD(PiggyBankManager, fullSprite, normalSprite)

 private:
  void UpdateIconImage();

  std::shared_ptr<HomeIcon> icon;
  EverySecond second;
};
