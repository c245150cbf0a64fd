#pragma once
#include <string>
#include <vector>

// Whether each boss says all about what he does, and whether his sounds are there. A line "file: what is wrong" for
// each fault. Sounds have to be checked before.
std::vector<std::string> CheckBosses();
