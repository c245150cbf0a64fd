#pragma once
#include <functional>

#include "engine/data/Enum.h"
#include "partners/brennet/Application.h"

namespace brennet {

// Tells a player who has asked for the erasure of his data when it is going to happen.
class ErasureDialog final : public Service {
 public:
  MEMBER_ENUM(ErrorCode, NetworkError, NotScheduledError, AlreadyErasedError, OtherError);

  // Returns why there is nothing to show. Here that is always so, since data are erased at once.
  engine::Task<ErrorCode> Initialize();
};

// Asks the player to accept the publisher's terms, whose text is the game's own.
class TosDialog final : public Service {
 public:
  MEMBER_ENUM(TosState, TosStateUnknown, TosStateNotAccepted, TosStateAccepted);
  MEMBER_ENUM(ErrorCode, NetworkError, OtherError);

  // The game says how they are shown: the task tells whether the player had accepted them when he closed them. While
  // nobody shows them, they count as accepted.
  using Showing = std::function<engine::Task<bool>()>;
  static void ShowBy(Showing showing);

  engine::Task<TosState> Initialize();  // what the player has answered before; throws the error's name
  engine::Task<TosState> Show();
  static void Forget();  // the player's answer
};

class PrivacyWeb {
 public:
  // Where a player has his data erased. Only this machine has any, and it forgets him: the next login is a new
  // player's.
  static void Open();
};

}  // namespace brennet
