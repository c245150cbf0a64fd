#include "base/content/BrennetBundleProvider.h"

#include "base/content/AddressableService.h"
#include "base/content/StreamingAssetReader.h"
#include "engine/content/Assets.h"
#include "engine/content/Bundles.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Services.h"
#include "engine/core/Static.h"
#include "engine/data/Files.h"

using namespace engine;

namespace {

constexpr double kLoginLimit = 5;     // seconds to wait for the login; without one the game uses what is on the device
constexpr double kCatalogLimit = 20;  // seconds to wait for the catalogue
constexpr int kAttempts = 3;
constexpr float kFirstPause = 1;
constexpr double kRefusalMemory = 60;

struct State {
  std::optional<double> loginEnd;          // when to give up the first login: all downloads wait for it together
  std::map<std::string, double> refusals;  // until when a bundle isn't asked for again
};
Static<State> state;

bool IsLoggedIn() {
  const auto* session = Services::Find<IBrennetSessionService>();
  return IsAssetsServiceReady() && session && session->IsAlive();
}

bool IsCatalogReady() {
  const auto* content = Services::Find<IAddressableService>();
  return !content || content->IsCatalogReady();
}

Task<> Download(std::string bundle) {
  if (const auto refusal = state->refusals.find(bundle); refusal != state->refusals.end()) {
    if (Time::UnscaledNow() < refusal->second) co_return;
    state->refusals.erase(refusal);
  }
  float pause = kFirstPause;
  for (int attempt = 1; IsLoggedIn(); attempt++, pause *= 2) {
    const BrennetDownload download = co_await DownloadFromBrennet({bundle});
    if (download.hasSucceeded) co_return;
    Log::Warning("bundle '{}': {}", bundle, download.error);
    if (attempt == kAttempts) {
      state->refusals[bundle] = Time::UnscaledNow() + kRefusalMemory;
      co_return;
    }
    co_await WaitSecondsUnscaled(pause);
  }
}

}  // namespace

void BrennetBundleProvider::Install() { Bundles::ProvideBy(Provide); }

Task<Json> BrennetBundleProvider::Provide(std::string bundle) {
  if (!state->loginEnd) state->loginEnd = Time::UnscaledNow() + kLoginLimit;
  co_await WaitUntil([] { return IsAssetsServiceReady() || Time::UnscaledNow() >= *state->loginEnd; });
  if (IsLoggedIn()) {
    const double end = Time::UnscaledNow() + kCatalogLimit;
    co_await WaitUntil([end] { return IsCatalogReady() || Time::UnscaledNow() >= end; });
    co_await Download(bundle);
  } else {
    state->refusals.clear();  // the next login may bring what this one refused
  }
  Json assets;
  const auto read = [&assets](const std::string& text) {
    Json fresh = Json::Parse(text);
    const Json::Object& members = fresh.AsObject();
    if (std::none_of(members.begin(), members.end(), [](const auto& each) { return Assets::Exists(each.first); })) {
      throw Error("it holds no asset that a catalogue names");
    }
    assets = std::move(fresh);
  };
  if (Files::ReadDownloaded(AddressableService::CatalogLocation() + "/" + bundle, read) != Files::Found::Nothing) {
    co_return assets;
  }
  Guarded(bundle, [&] {
    if (const std::optional<std::string> text = Files::Read(StreamingAssetReader::Folder() + "/" + bundle)) read(*text);
  });
  if (assets.IsObject()) co_return assets;
  throw Error("Could not download asset '" + bundle +
              "', we are not logged in, there is no cached or offline asset saved");
}
