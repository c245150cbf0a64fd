#pragma once
#include <string>
#include <vector>

std::vector<std::string> CheckEvents();  // lists values of calendar events that no feature can read
