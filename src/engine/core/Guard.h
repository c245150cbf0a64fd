#pragma once
#include <exception>
#include <string_view>
#include <typeinfo>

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

// The same for what an object is asked again and again, such as a component's "Update": its class is the source, and an
// exception that comes in every frame doesn't fill the log. Without a call the class alone is named.
template <class T, class Function>
void Guarded(T& object, std::string_view call, Function&& function) {
  const std::type_info& type = typeid(object);  // kept, since the object may end within the call
  try {
    function();
  } catch (...) {
    std::string source = Log::ClassName(type);
    if (!call.empty()) source.append(".").append(call);
    if constexpr (requires { object.Object().Name(); }) source += " of '" + object.Object().Name() + "'";
    Log::RecurringException(source, std::current_exception());
  }
}

}  // namespace engine
