#include "ecs/System.h"

#include <bit>

#include "engine/core/Log.h"

namespace ecs {

void Faults::Tell(const std::type_info& source) {
  if (!std::has_single_bit(++count)) return;
  const std::string times = count > 1 ? " (" + std::to_string(count) + " times by now)" : "";
  engine::Log::Exception(engine::Log::ClassName(source) + times, std::current_exception());
}

void Feature::ForEach(void (System::*pass)()) {
  for (Part& part : parts) {
    System& system = *part.system;
    try {
      (system.*pass)();
    } catch (...) {
      part.faults.Tell(typeid(system));
    }
  }
}

}  // namespace ecs
