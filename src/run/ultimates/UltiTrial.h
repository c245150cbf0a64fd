#pragma once
#include <vector>

#include "player/items/ItemTypes.h"

// A single ultimate, to be looked at or tried out.
namespace UltiTrial {

std::vector<UltiType> All();            // that heroes have
void Choose(UltiType ulti, int stars);  // the hero who has it plays from the next run on, with so many stars
void Charge();                          // it has a charge in the next frame, and each further one soon

}  // namespace UltiTrial
