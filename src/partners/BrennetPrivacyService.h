#pragma once
#include <memory>

#include "engine/core/Task.h"

namespace brennet {
class TosDialog;
}

namespace orvell {

// The terms of the publisher: before the game begins the player has accepted them.
class BrennetPrivacyService final : public std::enable_shared_from_this<BrennetPrivacyService> {
 public:
  engine::Task<> Init();  // until he has; or at once, when nobody can tell whether he did
  void Dispose();         // who waits for that is cancelled

 private:
  engine::Task<> Ask();

  std::shared_ptr<brennet::TosDialog> dialog;
  engine::Task<> asking;
};

}  // namespace orvell
