#pragma once
#include <functional>
#include <string>

#include "engine/core/Task.h"

namespace brennet {

// Pages that a player reads without leaving the game.
class Browser {
 public:
  // The game says how they are shown; the task ends when the player has closed the page. Until then it is the system's
  // browser.
  using Showing = std::function<engine::Task<>(std::string address)>;
  static void ShowBy(Showing showing);
  static engine::Task<> Open(std::string address);  // throws for what is no web address
};

}  // namespace brennet
