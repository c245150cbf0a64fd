#pragma once
#include "sounds/Harmony.h"
#include "sounds/Instruments.h"

// The notes of one instrument of a piece, as art/README.md tells to write them.
std::vector<Note> ReadTrack(const Json& score, const Harmony& harmony, double barTime, int bars, unsigned seed);
