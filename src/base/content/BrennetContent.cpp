#include "base/content/BrennetContent.h"

#include <utility>

#include "engine/core/Log.h"
#include "engine/core/Services.h"

using namespace engine;

namespace {
constexpr double kSilenceLimit = 15;
}

bool IsAssetsServiceReady() {
  const auto* assets = Services::Find<IBrennetAssetsService>();
  return assets && assets->IsReady();
}

Task<BrennetDownload> DownloadFromBrennet(std::vector<std::string> names) {
  BrennetDownload failed;
  try {
    auto* service = Services::Find<IBrennetAssetsService>();
    if (!service) throw Error("there is no service for downloads");
    const auto heard = std::make_shared<double>(Time::UnscaledNow());  // the service may report after we gave up
    task::Wards<BrennetDownload> wards;
    wards.work.push_back(service->Load(names, [heard, last = 0.0](double loaded, double total) mutable {
      if (std::exchange(last, loaded) == loaded) return;
      *heard = Time::UnscaledNow();
      if (total > 0) Log::Info("[Orvell/AddressableService]: Percent: {}", loaded / total * 100);
    }));
    const Task<BrennetDownload>& download = wards.work[0];
    co_await WaitUntil([&] { return download.IsDone() || Time::UnscaledNow() - *heard >= kSilenceLimit; });
    if (download.IsDone()) co_return co_await download;
    failed.error = "no answer for " + names[0];
  } catch (const std::exception& e) {
    failed.error = e.what();
  } catch (const Cancelled&) {  // another service has taken its place
    failed.error = "the download of " + names[0] + " was ended";
  }
  failed.missing = names;
  co_return failed;
}
