#pragma once
#include <string>
#include <vector>

// Whether each boss's file says all about what it does, and whether its sounds are there. A line "file: what is wrong"
// for each fault. Sounds have to be checked before.
std::vector<std::string> CheckBosses();
