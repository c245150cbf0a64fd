#pragma once
#include "base/save/Savable.h"
#include "engine/core/Static.h"
#include "player/config/RemoteFeatures.h"
#include "player/skills/Buffs.h"

// The daily boss rush: what its run is like today.
class BossRushData : public Savable {
 public:
  static inline engine::Static<int> difficulty{0};  // of the run that begins or goes on: 0 normal, 1 extreme

  GameplayBuff buff = GameplayBuff::None;
  GameplayDebuff debuff = GameplayDebuff::None;  // of extreme runs only
  int stage = 0;
  double savedAp = 0;  // the hero's attack when this was drawn: enemies are as strong as he was then
  RemoteBossRushData remoteData;

  void DrawRun(int day);  // the same for everybody on the same day
  const BossRushDataSetting& GetSetting() const;

  void LoadRemoteData() override;

  RECORD(BossRushData, buff, debuff, stage, savedAp, (remoteData, NotStored()))
};
