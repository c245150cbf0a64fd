#include "player/progress/BossRushData.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Random.h"
#include "player/items/GearsData.h"
#include "player/progress/ConvertedPlayerData.h"

using engine::Random;

SAVABLE(BossRushData);

namespace {

constexpr int kFirstStage = 10, kLastStage = 20;

}  // namespace

void BossRushData::LoadRemoteData() {
  remoteData = orvell::ReadConfig<RemoteBossRushData>(orvell::OrvellFramework::Settings().bossRushConfig);
}

void BossRushData::DrawRun(int day) {
  {
    const Random::Scope ofDay(day);
    stage = Random::Range(kFirstStage, kLastStage + 1);
    buff = static_cast<GameplayBuff>(Random::Range(0, static_cast<int>(GameplayBuff::count)));
    debuff = static_cast<GameplayDebuff>(Random::Range(0, static_cast<int>(GameplayDebuff::count)));
  }
  savedAp =
      std::max(Saved<GearsData>().RecalculateAndGetBaseStats().attackPower, Saved<ConvertedPlayerData>().highestAp);
  SetDirty();
}

const BossRushDataSetting& BossRushData::GetSetting() const {
  return *difficulty == 0 ? remoteData.normal : remoteData.extreme;
}
