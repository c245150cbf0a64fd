#pragma once
#include <string>
#include <vector>

// Two stages that follow each other share neither their ground nor who comes, or how: or nobody would take them for two
// nights.
std::vector<std::string> CheckNeighbours();
