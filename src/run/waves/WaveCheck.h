#pragma once
#include <string>
#include <vector>

// What runs take for granted of waves and enemies: that each special wave is announced, that a boss is alone and has
// skills, that who calls others knows whom. A line "file: what is wrong" for each fault.
std::vector<std::string> CheckWaves();
