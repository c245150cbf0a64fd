#pragma once
#include <string>

#include "atlas/Picture.h"

// A picture as the game reads it (engine/draw/PicturePages.h): what is not empty of it, with a border, in several
// sizes.
struct StoredPicture {
  size_t pixels = 0;
  std::string packed;
};
StoredPicture Stored(const Picture& picture);
