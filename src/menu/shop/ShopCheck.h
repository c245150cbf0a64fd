#pragma once
#include <string>
#include <vector>

// Badges of the shop that promise more than what they stand on is worth, packs that the store doesn't have, and texts
// of its settings that can't be read: a line for each. What things are worth is reckoned with a player's records, so
// these must be loaded.
std::vector<std::string> CheckShop();
