#pragma once
#include <string>
#include <vector>

// What runs take for granted of several files together: one definition for each skill, a holder in the hero's hands
// for each kind of weapon, and remains for enemies that rise again. A line "file: what is wrong" for each fault.
std::vector<std::string> CheckRuns();
