#pragma once
#include <string>
#include <vector>

// Checks what runs rely on in waves and enemies: that each special wave is announced, that a boss is alone and has
// skills, that enemies that call others know which. Returns a line "file: what is wrong" for each fault.
std::vector<std::string> CheckWaves();
