#pragma once
#include "engine/data/Enum.h"

namespace engine {

ENUM(Align, Start, Middle, End);  // left or top, middle, right or bottom

}  // namespace engine
