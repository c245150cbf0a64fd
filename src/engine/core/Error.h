#pragma once
#include <stdexcept>

namespace engine {

// Misuse by our own code. The message names what was asked for and the values involved.
class Error : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

}  // namespace engine
