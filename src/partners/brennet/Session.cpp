#include "partners/brennet/Session.h"

#include <algorithm>
#include <random>

#include "partners/brennet/Kept.h"

using namespace engine;

namespace brennet {

namespace {

constexpr const char* kAccount = "account.json";

std::string ToBase64(const std::string& bytes) {
  constexpr std::string_view kDigits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
  std::string text;
  for (size_t i = 0; i < bytes.size(); i += 3) {
    uint32_t bits = 0;
    for (size_t k = i; k < i + 3; k++) bits = bits << 8 | (k < bytes.size() ? static_cast<unsigned char>(bytes[k]) : 0);
    for (size_t k = 0; k < 4; k++) text += i + k <= bytes.size() ? kDigits[bits >> (18 - 6 * k) & 63] : '=';
  }
  return text;
}

}  // namespace

std::string NewGuid() {
  std::random_device random;  // from the system, since a recording repeats the game's own numbers
  std::string guid;
  for (int i = 0; i < 4; i++) guid += fmt::format("{:08x}", random());
  for (const size_t place : {8, 13, 18, 23}) guid.insert(place, 1, '-');
  return guid;
}

Session::Session(const IdentitySessionParameters& parameters) {
  Json environment;
  environment.Set("clientId", parameters.ClientId);
  environment.Set("clientVersion", parameters.ClientVersion);
  environment.Set("buildId", parameters.BuildId);
  environment.Set("distributionChannel", parameters.DistributionChannel);
  appEnvironment = ToBase64(environment.ToText());
}

bool Session::HasRestorableSession() { return Kept::Exists(kAccount); }

void Session::Forget() { Kept::Delete(kAccount); }

Task<Session::Failure> Session::Restore() {
  if (const auto error = co_await Answered("Session.Restore")) co_return static_cast<ErrorCode>(*error);
  if (!Kept::Read(kAccount, account) || account.accountId.empty()) co_return ErrorCode::ErrorOtherReason;
  accessToken = NewGuid();
  co_return Failure();
}

Task<Session::Failure> Session::RegisterPlayer() {
  if (const auto error = co_await Answered("Session.RegisterPlayer")) co_return static_cast<ErrorCode>(*error);
  account = {.accountId = NewGuid(), .player = {.PlayerId = NewGuid(), .CustomerId = NewGuid()}};
  Kept::Write(kAccount, account);
  accessToken = NewGuid();
  co_return Failure();
}

Task<Session::FoundPlayer> Session::FindPlayer(NetworkCredentials credentials) {
  if (const auto error = co_await Answered("Session.FindPlayer")) {
    co_return FoundPlayer{.failure = static_cast<ErrorCode>(*error)};
  }
  const List<std::string>& linked = account.player.LinkedNetworks;
  const bool isOurs = std::find(linked.begin(), linked.end(), credentials.Network) != linked.end();
  co_return FoundPlayer{.playerId = isOurs ? account.player.PlayerId : ""};
}

Task<std::optional<Player::ErrorCode>> Session::RemoveNetwork(std::string network) {
  if (const auto error = co_await Answered("Player.RemoveNetwork")) co_return static_cast<Player::ErrorCode>(*error);
  account.player.LinkedNetworks.Remove(network);
  Kept::Write(kAccount, account);
  co_return std::nullopt;
}

}  // namespace brennet
