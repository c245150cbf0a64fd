#pragma once
#include <string>

namespace engine {

// What the desktop tells the player while he does something else. Where it has no service for that nothing happens.
// Calls return at once; what they ask for is done beside the game, in their order.
class DesktopNotices {
 public:
  static void Show(int id, const std::string& title, const std::string& text);  // replaces a notice with the same id
  static void Close(int id);                                                    // harmless when the notice has gone
};

}  // namespace engine
