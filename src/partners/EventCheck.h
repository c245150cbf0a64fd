#pragma once
#include <string>
#include <vector>

std::vector<std::string> CheckEvents();  // lists calendar events that no feature takes, and values that none can read
