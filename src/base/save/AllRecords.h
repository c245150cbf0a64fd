#pragma once
#include <memory>
#include <string>

#include "engine/core/Map.h"

class Savable;

// Every record of the player that is there now, by the key that it is stored under. Written in SaveLoadManager.cpp.
const engine::Map<std::string, std::shared_ptr<Savable>>& AllRecords();
