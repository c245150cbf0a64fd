#pragma once
#include "Maker.h"
#include "atlas/Picture.h"

constexpr int kPage = 2048;  // its side in pixels

int Pack(std::vector<Picture*> pictures);  // gives each its place; returns the number of pages
void WritePage(const std::vector<Picture*>& pictures, int page, const fs::path& file);
