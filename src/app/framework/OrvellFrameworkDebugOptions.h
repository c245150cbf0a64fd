#pragma once
#include <memory>

#include "engine/debug/DebugOptions.h"

namespace orvell {

// The framework's own options of the debug panel.
class OrvellFrameworkDebugOptions {
 public:
  static std::shared_ptr<const engine::DebugOptions> Options();
};

}  // namespace orvell
