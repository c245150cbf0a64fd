#pragma once
#include <memory>

#include "engine/debug/DebugOptions.h"

namespace engine {

// The developers' window with all options. They are cheats: only a start option shows it.
class DebugPanel {
 public:
  static void Allow();  // from now on there is a small button that opens it

  // Sets of options come and go at any time, whether or not they can be seen.
  static void Add(std::shared_ptr<const DebugOptions> options);
  static void Remove(const std::shared_ptr<const DebugOptions>& options);
  static const std::vector<std::shared_ptr<const DebugOptions>>& All();
};

}  // namespace engine
