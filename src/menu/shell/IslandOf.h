#pragma once
#include "engine/content/AssetRef.h"

// The template of a stage's island, counted from 0. Written where islands are shown, for others who show one.
engine::AssetRef IslandOf(int stage);
