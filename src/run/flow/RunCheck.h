#pragma once
#include <string>
#include <vector>

// Checks what runs need from several files together: one definition for each skill, a holder in the hero's hands for
// each kind of weapon, remains for enemies that rise again. Returns a line "file: what is wrong" for each fault.
std::vector<std::string> CheckRuns();
