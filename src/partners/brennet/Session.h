#pragma once
#include <optional>
#include <string>

#include "engine/core/List.h"
#include "engine/data/Record.h"
#include "partners/brennet/Application.h"

namespace brennet {

std::string NewGuid();  // 36 characters, never the same again

// What the publisher has to know about the program that logs in.
struct IdentitySessionParameters {
  std::string ServerUrl, ClientId, ClientSecret, ClientVersion, BuildId, DistributionChannel;
};

// A player's account with an outside provider, such as a social network.
struct NetworkCredentials {
  std::string Provider, Network, Credential;
};

struct Player {
  std::string PlayerId, CustomerId;
  engine::List<std::string> LinkedNetworks = engine::List<std::string>::New();
  RECORD(Player, PlayerId, CustomerId, LinkedNetworks)

  MEMBER_ENUM(ErrorCode, ErrorNetworkFailure = 4);
};

// The player's login. His account is made at the first start and restored ever after.
class Session final : public Service {
 public:
  MEMBER_ENUM(ErrorCode, ErrorNetworkFailure = 4, ErrorOtherReason = 7);
  using Failure = std::optional<ErrorCode>;  // nothing: it succeeded

  explicit Session(const IdentitySessionParameters& parameters);

  static bool HasRestorableSession();
  engine::Task<Failure> Restore();
  engine::Task<Failure> RegisterPlayer();
  static void Forget();  // the account that could be restored

  // The player's data; all empty without a login.
  const Player* GetCurrentPlayer() const { return IsLoggedIn() ? &account.player : nullptr; }
  std::string GetAccountId() const { return IsLoggedIn() ? account.accountId : ""; }
  std::string GetAccessToken() const { return IsLoggedIn() ? accessToken : ""; }
  const std::string& GetAppEnvironment() const { return appEnvironment; }  // encoded, as the web services want it

  struct FoundPlayer {
    std::string playerId;  // empty: nobody has these credentials
    Failure failure;
  };
  engine::Task<FoundPlayer> FindPlayer(NetworkCredentials credentials);
  engine::Task<std::optional<Player::ErrorCode>> RemoveNetwork(std::string network);  // of the current player

 private:
  struct Account {
    std::string accountId;
    Player player;
    RECORD(Account, accountId, player)
  };
  bool IsLoggedIn() const { return IsAlive() && !accessToken.empty(); }

  Account account;
  std::string accessToken, appEnvironment;
};

}  // namespace brennet
