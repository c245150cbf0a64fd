#include "ecs/System.h"

#include "engine/core/Guard.h"

namespace ecs {

void Feature::ForEach(const char* name, void (System::*pass)()) {
  for (const std::unique_ptr<System>& system : systems) engine::Guarded(*system, name, [&] { (*system.*pass)(); });
}

}  // namespace ecs
