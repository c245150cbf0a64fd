#pragma once
#include <vector>

#include "player/items/ItemTypes.h"

// Tries out a single ultimate: for pictures, measurements and cheats.
namespace UltiTrial {

std::vector<UltiType> All();            // all ultimates that heroes have
void Choose(UltiType ulti, int stars);  // the next runs are played by the hero who has it, with so many stars
void Charge();  // gives the ultimate a charge in the next frame, and the further ones soon after

}  // namespace UltiTrial
