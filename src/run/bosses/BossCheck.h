#pragma once
#include <string>
#include <vector>

// Checks that each boss's file has all values of what the boss does, and that its sounds exist. Returns a line "file:
// what is wrong" for each fault. Call it once the sounds themselves are checked.
std::vector<std::string> CheckBosses();
