#include "app/BackgroundDownloads.h"

#include "base/content/IAddressableService.h"
#include "base/save/SaveLoadManager.h"
#include "engine/core/Services.h"
#include "player/config/GameSettings.h"
#include "player/heroes/HeroesData.h"
#include "player/progress/StageProgressData.h"

using engine::Task;

namespace {

constexpr const char* kOffers = "offers";

Task<> Download(const std::string& label) {
  return engine::Services::Find<IAddressableService>()->DownloadAddressables(label);
}

// Downloads outwards from the last unlocked stage, one ahead and one behind in turn. The first two need no download.
Task<> DownloadStages() {
  const int count = SaveLoadManager::Refs().GetStageCount();
  int ahead = Saved<StageProgressData>().GetLastUnlockedStageIndex(), behind = ahead - 1;
  while (behind > 1 || ahead < count) {
    if (ahead < count) {
      if (ahead >= 2) co_await Download("Stage" + std::to_string(ahead));
      ahead++;
    }
    if (behind >= 2) co_await Download("Stage" + std::to_string(behind--));
  }
}

void DownloadHeroes() {
  for (const HeroType type : Saved<HeroesData>().AvailableHeroTypes()) {
    if (type != HeroType::Dived && type != HeroType::Placeholder) Download(engine::EnumName(type));
  }
}

}  // namespace

void BackgroundDownloads::Begin() {
  Download(kOffers);
  if (!SaveLoadManager::IsInitialized()) return;
  DownloadStages();
  DownloadHeroes();
}
