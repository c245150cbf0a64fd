#pragma once
#include <string>

#include "atlas/Picture.h"

// A picture as the game reads it (engine/draw/PicturePages.h): what is not empty of it, with a border, in several
// sizes, compressed.
std::string Stored(const Picture& picture);
