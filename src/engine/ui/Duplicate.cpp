#include "engine/ui/Duplicate.h"

namespace engine {

COMPONENT(Duplicate);

}  // namespace engine
