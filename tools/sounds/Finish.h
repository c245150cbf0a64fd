#pragma once
#include "sounds/Product.h"

// Makes it as loud as wanted, without frequencies that only move the speaker.
void Finish(Product& product);
std::string FindFault(const Product& product);  // why the sound can't be right; empty when it is
void WriteWav(const Stereo& sound, const fs::path& file);
