#pragma once
#include <string>

// The name that the player has on every board. He may choose it once.
class PlayerName {
 public:
  static bool IsChangeable();
  static std::string Chosen();  // empty: none yet
  static void Choose(const std::string& name);
};
