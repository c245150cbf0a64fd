#pragma once
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/data/Enum.h"

ENUM(MetaType, LevelHighlight, RewardClaim, RewardDisplay, UpgradeRank, UpgradeParchmentReceive, ResourceReceiveEnergy,
     ResourceReceiveCoin, ResourceReceiveGem, GearEquip, Buy, SpendCoin, SpendGem, FeatureUnlock, ResourceReceive);

// What the game wants to be heard. The audio engine listens; without it all is silent.
class SfxManager {
 public:
  static void PlayMetaSfx(MetaType type) { OnMetaSfx->RaiseSafely("SfxManager", type); }  // a sound of the menu
  static void MuteSfx(bool mute) { OnMuteSfx->RaiseSafely("SfxManager", mute); }
  static void MuteMusic(bool mute) { OnMuteMusic->RaiseSafely("SfxManager", mute); }

  static inline engine::Static<engine::Event<MetaType>> OnMetaSfx;
  static inline engine::Static<engine::Event<bool>> OnMuteSfx, OnMuteMusic;
};
