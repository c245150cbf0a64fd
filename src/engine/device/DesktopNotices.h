#pragma once
#include <string>

namespace engine {

// What the desktop tells the player while he does something else. Where it has no service for that nothing happens.
// Calls return at once; what they ask for is done beside the game, in their order.
class DesktopNotices {
 public:
  static void Show(int id, const std::string& title, const std::string& text);  // in place of an earlier one with it
  static void Close(int id);                                                    // it may be gone already
};

}  // namespace engine
