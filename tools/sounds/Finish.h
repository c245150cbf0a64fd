#pragma once
#include "sounds/Product.h"

// As loud as wanted, without what only moves the speaker.
void Finish(Product& product);
std::string FindFault(const Product& product);  // why it can't be right; empty when it is
void WriteWav(const Stereo& sound, const fs::path& file);
