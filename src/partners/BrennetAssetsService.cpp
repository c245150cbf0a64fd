#include "partners/BrennetAssetsService.h"

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellLog.h"
#include "engine/core/Guard.h"
#include "engine/core/Services.h"
#include "engine/data/Preferences.h"
#include "engine/data/ToJson.h"
#include "engine/device/Device.h"
#include "partners/BrennetSessionService.h"

using namespace engine;

namespace orvell {

namespace {

constexpr const char *kTag = "BrennetAssets", *kCache = "BrennetAssets.Cache.save",
                     *CATALOG_VERSION_KEY = "brennet_asset_service_cached_catalog_version";

void Log(const std::string& message) { OrvellLog::Log(kTag, message); }

BrennetDownload NotReady(const std::vector<std::string>& names) {
  Log("Assets service not ready yet!");
  return {.missing = names, .error = "Assets service not ready yet!"};
}

}  // namespace

BrennetAssetsService::BrennetAssetsService() {
  backoffCall->Init("TryLoadMetaDataAfterInit", [this] { LoadMetaData(); });
}

Task<> BrennetAssetsService::Init() {
  co_await Services::Find<BrennetSessionService>()->WhenReady();
  if (IsReady()) co_return;
  assets = std::make_shared<brennet::Assets>();
  LoadMetaData();
}

void BrennetAssetsService::Dispose() {
  backoffCall->Stop();
  if (assets) assets->Dispose();
  assets = nullptr;
}

Task<BrennetDownload> BrennetAssetsService::Load(std::vector<std::string> names, Progress onProgress) {
  if (!IsReady()) co_return NotReady(names);
  BrennetDownload download = co_await assets->Load(names, [onProgress](double loaded, double total) {
    Log(fmt::format("Assets progress report: {}/{}", loaded, total));
    if (onProgress) onProgress(loaded, total);
  });
  if (download.hasSucceeded) {
    Log("Assets download succeeded!");
    Log("Assets downloaded: " + ToJson(download.files).ToText());
  } else {
    Log("Assets download failed!");
    Log("Assets requested: " + ToJson(List<std::string>(names)).ToText());
    Log("Assets failed: " + ToJson(List<std::string>(download.missing)).ToText());
    Log("Assets message: " + download.error);
  }
  co_return download;
}

Task<BrennetDownload> BrennetAssetsService::LoadMetaData() {
  if (!IsReady()) co_return NotReady({});
  BrennetDownload result;
  try {
    assetsMetaDatas = co_await assets->LoadMetadata();
    result.hasSucceeded = true;
  } catch (const std::exception& e) {
    result.error = e.what();
    result.missing = GetNames();
  }
  if (!result.hasSucceeded) {
    Log("Assets metadata download failed! " + result.error);
    backoffCall->Restart();
    co_return result;
  }
  backoffCall->Stop();
  isMetaDataFetched = true;
  const std::string text = ToJson(assetsMetaDatas).ToText();
  Preferences::SetText(kCache, text);
  RemoveObsoleteAssets(assetsMetaDatas);
  Log("Assets metadata download succeeded!");
  Log("Assets metadata downloaded: " + text);
  co_return result;
}

// Called once for each version of the game, even if it fails.
void BrennetAssetsService::RemoveObsoleteAssets(const brennet::Assets::Infos& hosted) {
  if (Preferences::GetText(CATALOG_VERSION_KEY) == Device::Version()) return;
  Preferences::SetText(CATALOG_VERSION_KEY, Device::Version());
  const bool isDone = Guarded(kTag, [&hosted] {
    Log(fmt::format("{} obsolete asset has been removed.", brennet::Assets::RemoveObsoleteAssets(hosted).size()));
  });
  if (!isDone) Log("Removing obsolete assets has been failed!");
}

const brennet::Assets::Infos& BrennetAssetsService::GetMetaData() {
  if (assetsMetaDatas) return assetsMetaDatas;
  Guarded(kTag, [this] { assetsMetaDatas = FromJsonText<brennet::Assets::Infos>(Preferences::GetText(kCache)); });
  if (!assetsMetaDatas) assetsMetaDatas = brennet::Assets::Infos::New();
  return assetsMetaDatas;
}

std::vector<std::string> BrennetAssetsService::GetNames() {
  std::vector<std::string> names;
  for (const auto& [name, info] : GetMetaData()) names.push_back(name);
  return names;
}

}  // namespace orvell

// ---- What game code asks

using orvell::BrennetAssetsService;
using orvell::OrvellFramework;

namespace {

BrennetAssetsService* Publisher() { return Services::Find<BrennetAssetsService>(); }

}  // namespace

bool OrvellFramework::IsAssetsReady() { return Publisher() && Publisher()->IsReady(); }
bool OrvellFramework::IsAssetsMetaDataFetched() { return Publisher() && Publisher()->IsMetaDataFetched(); }
Task<BrennetDownload> OrvellFramework::LoadAssetMetaDatas() {
  if (!Publisher()) co_return BrennetDownload();
  co_return co_await Publisher()->LoadMetaData();
}
Task<BrennetDownload> OrvellFramework::LoadAssets(std::vector<std::string> assets, DownloadProgress onProgress) {
  if (!Publisher()) co_return BrennetDownload{.missing = assets};
  co_return co_await Publisher()->Load(assets, onProgress);
}
Task<BrennetDownload> OrvellFramework::LoadAllAssets(DownloadProgress onProgress) { return LoadAssets({}, onProgress); }
Map<std::string, brennet::AssetInfo> OrvellFramework::GetAssetMetaDatas() {
  return Publisher() ? Publisher()->GetMetaData() : brennet::Assets::Infos::New();
}
std::vector<std::string> OrvellFramework::GetAssetNames() {
  return Publisher() ? Publisher()->GetNames() : std::vector<std::string>();
}
std::string OrvellFramework::GetAssetPath(const std::string& assetName) {
  return BrennetAssetsService::GetPath(assetName);
}
