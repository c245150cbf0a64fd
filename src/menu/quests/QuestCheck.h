#pragma once
#include <string>
#include <vector>

// Quests that nobody could do, or that would look like a slip: a line "file: what is wrong" for each.
std::vector<std::string> CheckQuests();
