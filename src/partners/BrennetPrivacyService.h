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
  engine::Task<> Init();  // until the player has accepted; or at once, when nobody can tell
  void Dispose();         // whoever waits for Init is cancelled

 private:
  engine::Task<> Ask();

  std::shared_ptr<brennet::TosDialog> dialog;
  engine::Task<> asking;
};

}  // namespace orvell
