#include "engine/core/Static.h"

namespace engine {
namespace {
constinit StaticBase* last = nullptr;
}

StaticBase::StaticBase() : previous(last) { last = this; }

void StaticBase::ResetAll() {
  for (StaticBase* each = last; each; each = each->previous) each->Reset();
}

}  // namespace engine
