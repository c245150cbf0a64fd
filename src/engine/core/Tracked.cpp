#include "engine/core/Tracked.h"

#include <vector>

#include "engine/core/Memory.h"

namespace engine {
namespace {

// Not freed at exit: static objects may still hold a Ref then.
std::vector<Life*>& FreeLives() {
  static auto* lives = new std::vector<Life*>;
  return *lives;
}

Life* TakeLife() {
  std::vector<Life*>& free = FreeLives();
  if (free.empty()) {
    constexpr int kBatch = 256;
    Life* batch = new Life[kBatch];
    for (int i = kBatch; i-- > 0;) free.push_back(batch + i);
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

void* Tracked::operator new(size_t size) { return TakeMemory(size); }
void Tracked::operator delete(void* memory, size_t size) { GiveMemory(memory, size); }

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
