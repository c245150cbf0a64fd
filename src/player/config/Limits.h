#pragma once
#include "engine/data/Json.h"

// Throws when a number of a configuration is one by which nobody could play.
void CheckNumbers(const engine::Json& configuration);
