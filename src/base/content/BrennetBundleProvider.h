#pragma once
#include <string>

#include "engine/core/Task.h"
#include "engine/data/Json.h"

// Gets the bundles that the catalogues name: from the publisher's services into the download folder, else the copy that
// is there already, else the one that came with the game.
class BrennetBundleProvider {
 public:
  static void Install();
  static engine::Task<engine::Json> Provide(std::string bundle);
};
