#include <algorithm>
#include <array>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/time/ServerTimeController.h"
#include "engine/App.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"
#include "engine/data/Json.h"
#include "partners/brennet/Server.h"

using namespace engine;

namespace {

constexpr std::array<float, 8> waitIntervals{1, 3, 3, 3, 10, 10, 30, 60};
constexpr float kLimit = 3;
constexpr int kPausePlace = SaveLoadManager::SaveOrder + 100;  // what is saved at a pause still has the server's time

Static<Task<>> loading;

DateTime ReadDate(const WebResponse& response) {
  if (!response.IsSuccess()) throw Error(response.status ? fmt::format("status {}", response.status) : response.error);
  std::optional<DateTime> date = DateTime::Parse(Json::Parse(response.body).AsText());
  if (!date) throw Error("no date: " + response.body);
  if (date->kind == DateKind::None) date->kind = DateKind::Local;
  return date->ToUtc();
}

Task<> LoadUntilKnown() {
  for (size_t k = 0; !co_await ServerTimeController::GetServerTime(); k = std::min(k + 1, waitIntervals.size() - 1)) {
    co_await WaitSecondsUnscaled(waitIntervals[k]);
  }
}

void OnPause(bool) {
  ServerTimeController::ForgetServerTime();
  ServerTimeController::LoadServerTime();
}

}  // namespace

void ServerTimeController::LoadServerTime() {
  App::OnPause().At(kPausePlace).Remove(&OnPause);
  App::OnPause().At(kPausePlace).Add(&OnPause);
  loading->Cancel();
  loading = LoadUntilKnown();
}

Task<bool> ServerTimeController::GetServerTime() {
  if (IsOnline()) co_return true;
  if (!orvell::OrvellFramework::HasInternetReachability()) co_return false;
  // The limit is the request's own: one in the game's time would stand still in a paused run.
  const WebResponse response = co_await brennet::Server::Send(&brennet::ServicesSettings::serverTimeHost,
                                                              {.address = "/api/servertime", .limit = kLimit});
  try {
    SetServerTime(ReadDate(response));
    Log::Info("Server Time: {}", response.body);
  } catch (const std::exception& e) {
    Log::Warning("server time: {}", e.what());
  }
  co_return IsOnline();
}
