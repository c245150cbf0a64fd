#include "partners/BrennetAssetsService.h"

#include "base/settings/OrvellLog.h"
#include "engine/core/Guard.h"
#include "engine/core/Services.h"
#include "engine/data/Json.h"
#include "engine/data/Preferences.h"
#include "engine/device/Device.h"
#include "partners/BrennetSessionService.h"

using namespace engine;

namespace orvell {

namespace {

constexpr const char *kTag = "BrennetAssets", *kCache = "BrennetAssets.Cache.save",
                     *CATALOG_VERSION_KEY = "brennet_asset_service_cached_catalog_version";

void Log(const std::string& message) { OrvellLog::Log(kTag, message); }

template <class T>
std::string ToText(const T& value) {
  Json json;
  WriteJson(value, json);
  return json.ToText();
}

BrennetDownload NotReady(const std::vector<std::string>& names) {
  Log("Assets service not ready yet!");
  return {.missing = names, .error = "Assets service not ready yet!"};
}

}  // namespace

BrennetAssetsService::BrennetAssetsService() {
  _backoffCall->Init("TryLoadMetaDataAfterInit", [this] { LoadMetaData(); });
}

Task<> BrennetAssetsService::Init() {
  const auto session = Services::Find<BrennetSessionService>()->shared_from_this();
  co_await WaitUntil([&session] { return session->IsReady(); });
  if (IsReady()) co_return;
  _assets = std::make_shared<brennet::Assets>();
  LoadMetaData();
}

void BrennetAssetsService::Dispose() {
  _backoffCall->Stop();
  if (_assets) _assets->Dispose();
  _assets = nullptr;
}

Task<BrennetDownload> BrennetAssetsService::Load(std::vector<std::string> names, Progress onProgress) {
  if (!IsReady()) co_return NotReady(names);
  BrennetDownload download = co_await _assets->Load(names, [onProgress](double loaded, double total) {
    Log(fmt::format("Assets progress report: {}/{}", loaded, total));
    if (onProgress) onProgress(loaded, total);
  });
  if (download.hasSucceeded) {
    Log("Assets download succeeded!");
    Log("Assets downloaded: " + ToText(download.files));
  } else {
    Log("Assets download failed!");
    Log("Assets requested: " + ToText(List<std::string>(names)));
    Log("Assets failed: " + ToText(List<std::string>(download.missing)));
    Log("Assets message: " + download.error);
  }
  co_return download;
}

Task<BrennetDownload> BrennetAssetsService::LoadMetaData() {
  if (!IsReady()) co_return NotReady({});
  BrennetDownload result;
  try {
    _assetsMetaDatas = co_await _assets->LoadMetadata();
    result.hasSucceeded = true;
  } catch (const std::exception& e) {
    result.error = e.what();
    result.missing = GetNames();
  }
  if (!result.hasSucceeded) {
    Log("Assets metadata download failed! " + result.error);
    _backoffCall->Restart();
    co_return result;
  }
  _backoffCall->Stop();
  isMetaDataFetched = true;
  const std::string text = ToText(_assetsMetaDatas);
  Preferences::SetText(kCache, text);
  RemoveObsoleteAssets(_assetsMetaDatas);
  Log("Assets metadata download succeeded!");
  Log("Assets metadata downloaded: " + text);
  co_return result;
}

// Once for each version of the game, even when it fails.
void BrennetAssetsService::RemoveObsoleteAssets(const brennet::Assets::Infos& hosted) {
  if (Preferences::GetText(CATALOG_VERSION_KEY) == Device::Version()) return;
  Preferences::SetText(CATALOG_VERSION_KEY, Device::Version());
  const bool isDone = Guarded(kTag, [&hosted] {
    Log(fmt::format("{} obsolete asset has been removed.", brennet::Assets::RemoveObsoleteAssets(hosted).size()));
  });
  if (!isDone) Log("Removing obsolete assets has been failed!");
}

const brennet::Assets::Infos& BrennetAssetsService::GetMetaData() {
  if (_assetsMetaDatas) return _assetsMetaDatas;
  _assetsMetaDatas = brennet::Assets::Infos::New();
  const std::string text = Preferences::GetText(kCache, "{}");
  Guarded(kTag, [&] { ReadJson(Json::Parse(text), _assetsMetaDatas); });  // an unreadable list is an empty one
  return _assetsMetaDatas;
}

std::vector<std::string> BrennetAssetsService::GetNames() {
  std::vector<std::string> names;
  for (const auto& [name, info] : GetMetaData()) names.push_back(name);
  return names;
}

}  // namespace orvell
