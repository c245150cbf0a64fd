#pragma once
#include <cstdint>
#include <string>

#include "run/Pilot.h"

// A whole run from home to home, written to a file as `./play --record` writes what a player does. Gives the hash of
// its end, which each replay must have, too. `prepare` makes the player, as there. After so many seconds he gives up.
uint64_t RecordRun(const std::string& path, Pilot::Manner manner, int seed, int frameRate, void (*prepare)(),
                   double mostSeconds = 3600);
