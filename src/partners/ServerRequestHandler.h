#pragma once
#include <memory>
#include <string>

#include "engine/core/Task.h"
#include "engine/data/Enum.h"

namespace orvell {

ENUM(GameRequestError, NoError, BrennetError, NotLoggedInError, HttpError, TimeoutError, ServerError, NotInitError,
     NetworkError);
ENUM(RequestType, Optional, Mandatory, Wallet, WalletOptional);

// A request to the game's own server, and its result.
struct GameRequest {
  std::string Url;  // a path
  GameRequestError ErrorCode = GameRequestError::NoError;
};
template <class T>
struct RequestBase : GameRequest {
  T Response{};
};

struct PlayerPublicStateResponse {
  std::string PlayerName;
};
struct RequestPublicPlayerProgress final : RequestBase<PlayerPublicStateResponse> {
  explicit RequestPublicPlayerProgress(const std::string& player) { Url = "player/" + player + "/public"; }
};

// Sees to it that the player is logged in when the game asks its server. There is no such server yet: a request tells
// only whether it could have been sent.
class ServerRequestHandler : public std::enable_shared_from_this<ServerRequestHandler> {
 public:
  // Requests that are mandatory or concern the wallet are tried again until they succeed.
  engine::Task<> Run(std::shared_ptr<GameRequest> request, RequestType type);

 private:
  engine::Task<GameRequestError> RunWithLoginFlow(std::string url);
};

}  // namespace orvell
