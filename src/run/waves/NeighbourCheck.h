#pragma once
#include <string>
#include <vector>

// Checks that no stage has the ground, first enemies, hordes or bosses of the stage before it: players should see at
// once that they are somewhere new.
std::vector<std::string> CheckNeighbours();
