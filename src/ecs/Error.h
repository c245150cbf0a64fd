#pragma once
#include "engine/core/Error.h"

namespace ecs {

// Misuse of the entity framework. The hint says what to do instead.
class Error : public engine::Error {
 public:
  explicit Error(const std::string& message, const std::string& hint = {})
      : engine::Error(hint.empty() ? message : message + "\n" + hint) {}
};

}  // namespace ecs
