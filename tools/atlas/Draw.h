#pragma once
#include "Maker.h"
#include "atlas/Picture.h"

// Draws a picture or takes it from an earlier run, whose folder this is; then finds what of it is not empty. Returns
// the file that it is kept in.
fs::path DrawOnce(Picture& picture, const fs::path& folder);
