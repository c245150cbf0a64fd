#pragma once
#include <string>
#include <vector>

// Offers that would come before their time, whose popup, picture or product is missing, or whose badge or former price
// isn't true: a line for each. What things are worth is reckoned with a player's records, so these must be loaded.
std::vector<std::string> CheckOffers();
