#include "engine/core/Tracked.h"

#include <vector>

#include "engine/core/Memory.h"

namespace engine {
namespace {

// Not freed at exit: static objects may still hold a Ref then.
FreeListVector<Life*>& FreeLives() {
  static auto* lives = new FreeListVector<Life*>;
  return *lives;
}

Life* TakeLife() {
  FreeListVector<Life*>& free = FreeLives();
  if (free.empty()) {
    constexpr int kBatch = 256;
    auto* batch = static_cast<Life*>(TakeMemory(kBatch * sizeof(Life)));
    for (int i = kBatch; i-- > 0;) free.push_back(new (batch + i) Life);
  }
  Life* life = free.back();
  free.pop_back();
  return life;
}

void GiveLife(Life* life) {
  life->generation++;
  FreeLives().push_back(life);
}

}  // namespace

Tracked::Tracked() : life(TakeLife()), use(life) {}

Tracked::~Tracked() {
  if (use != life) GiveLife(use);
  GiveLife(life);
}

void Tracked::BeginUse(int ofInstance) {
  if (use == life) {
    use = TakeLife();
    instance = ofInstance;
  } else {
    use->generation++;
  }
}

}  // namespace engine
