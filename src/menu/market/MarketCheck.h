#pragma once
#include <string>
#include <vector>

// Deals of the black market that the store can't fill, or whose badge isn't true: a line for each. What things are
// worth is reckoned with a player's records, so these must be loaded.
std::vector<std::string> CheckMarket();
