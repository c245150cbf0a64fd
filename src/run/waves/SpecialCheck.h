#pragma once
#include <string>
#include <vector>

// Checks that a stage's elites, hordes and bosses are what they should be: no common enemy among them by mistake, none
// ten times too strong. Returns a line "file: what is wrong" for each fault.
std::vector<std::string> CheckSpecials();
