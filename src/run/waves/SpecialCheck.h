#pragma once
#include <string>
#include <vector>

// Whether a stage's elites, hordes and bosses are that: nobody comes as one by a slip, or ten times too strong. A line
// "file: what is wrong" for each fault.
std::vector<std::string> CheckSpecials();
