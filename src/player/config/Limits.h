#pragma once
#include "engine/data/Json.h"

// Throws if a number of a configuration would make the game unplayable.
void CheckNumbers(const engine::Json& configuration);
