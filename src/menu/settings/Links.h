#pragma once
#include <string>

// Pages outside of the game. Without an address there is no button that leads there.
namespace Links {

const std::string& Community();
const std::string& Privacy();
inline bool IsThere(const std::string& address) { return !address.empty(); }
bool OpenCommunity();  // false without a connection, which the player is told

}  // namespace Links
