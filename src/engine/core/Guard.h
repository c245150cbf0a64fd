#pragma once
#include <exception>
#include <string_view>

#include "engine/core/Log.h"

namespace engine {

// The barrier around everything that the frame calls: an exception is logged with its source, the frame goes on.
template <class Function>
bool Guarded(std::string_view source, Function&& function) {
  try {
    function();
    return true;
  } catch (...) {
    Log::Exception(source, std::current_exception());
    return false;
  }
}

}  // namespace engine
