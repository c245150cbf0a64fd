#pragma once
#include "sounds/Instruments.h"

// Makes one layer of a sound. With `loop` seconds it has neither beginning nor end.
Samples MakeLayer(const Json& recipe, double semitones, unsigned seed, double loop, const Instruments& instruments);
