#include "base/content/BrennetBundleProvider.h"

#include "base/content/AddressableService.h"
#include "base/content/StreamingAssetReader.h"
#include "engine/content/Bundles.h"
#include "engine/core/Log.h"
#include "engine/core/Services.h"
#include "engine/data/Files.h"

using namespace engine;

namespace {

constexpr float kReadyLimit = 5;  // without a login, what is on the device has to do
constexpr int kAttempts = 3;
constexpr float kFirstPause = 1;

bool IsReady() {
  const auto* assets = Services::Find<IBrennetAssetsService>();
  return assets && assets->IsReady();
}

bool IsLoggedIn() {
  const auto* session = Services::Find<IBrennetSessionService>();
  return IsReady() && session && session->IsAlive();
}

bool IsCatalogReady() {
  const auto* content = Services::Find<IAddressableService>();
  return !content || content->IsCatalogReady();
}

Task<> Download(std::string bundle) {
  float pause = kFirstPause;
  for (int attempt = 1; IsLoggedIn(); attempt++, pause *= 2) {
    const BrennetDownload download = co_await Services::Find<IBrennetAssetsService>()->Load({bundle}, nullptr);
    if (download.hasSucceeded) co_return;
    Log::Warning("bundle '{}': {}", bundle, download.error);
    if (attempt == kAttempts) co_return;
    co_await WaitSeconds(pause);
  }
}

// Nothing when there is no such file or when it is damaged.
std::optional<std::string> Open(const std::string& file) {
  try {
    std::optional<std::string> text = Files::Read(file);
    if (text) Json::Parse(*text).AsObject();
    return text;
  } catch (const std::exception& e) {
    Log::Error("{}: {}", file, e.what());
    return std::nullopt;
  }
}

}  // namespace

void BrennetBundleProvider::Install() { Bundles::ProvideBy(Provide); }

Task<std::string> BrennetBundleProvider::Provide(std::string bundle) {
  const double end = Time::Now() + kReadyLimit;
  co_await WaitUntil([end] { return IsReady() || Time::Now() >= end; });
  if (IsLoggedIn()) {
    co_await WaitUntil(IsCatalogReady);
    co_await Download(bundle);
  }
  for (const std::string& folder : {AddressableService::CatalogLocation(), StreamingAssetReader::Folder()}) {
    if (const std::optional<std::string> text = Open(folder + "/" + bundle)) co_return *text;
  }
  throw Error("Could not download asset '" + bundle +
              "', we are not logged in, there is no cached or offline asset saved");
}
