#pragma once
#include "engine/data/Enum.h"
#include "partners/brennet/Application.h"

namespace brennet {

// Tells a player who has asked for the erasure of his data when it is going to happen.
class ErasureDialog final : public Service {
 public:
  MEMBER_ENUM(ErrorCode, NetworkError, NotScheduledError, AlreadyErasedError, OtherError);

  // Why there is nothing to show. Here there never is: what a player has erased is gone at once.
  engine::Task<ErrorCode> Initialize();
};

class PrivacyWeb {
 public:
  // Where a player has his data erased. Only this machine has any, and it forgets him: the next login is a new
  // player's.
  static void Open();
};

}  // namespace brennet
