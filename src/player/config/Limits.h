#pragma once
#include <string>
#include <vector>

#include "engine/data/Json.h"

// Throws if a number of a configuration would make the game unplayable.
void CheckNumbers(const engine::Json& configuration);
// Of all that designers and the publisher set: each number beyond its limits. The game would live with most of them,
// but a gift of less than nothing gives nothing.
std::vector<std::string> CheckAllNumbers();
