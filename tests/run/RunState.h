#pragma once
#include <string>

#include "engine/data/Json.h"

// All that a run consists of and that closing the game must not change: the hero, his skills and perks, enemies,
// whatever lies about, wave and counters, with every value of their components.
namespace RunState {

engine::Json Now();
// Describes the first difference. Empty when there is none.
std::string FindChange(const engine::Json& before, const engine::Json& now);

}  // namespace RunState
