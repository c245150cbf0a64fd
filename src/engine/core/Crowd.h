#pragma once
#include "engine/core/Memory.h"

namespace engine {

// Goes over thousands who lie anywhere in memory, each behind a few pointers. While it works on one, the processor gets
// what `first` asks for of somebody farther on, then what `then` finds behind that: `Fetch` asks and waits for nothing.
template <class All, class First, class Then, class Each>
void ForCrowd(const All& all, First&& first, Then&& then, Each&& each) {
  constexpr int kFar = 10, kNear = 5;
  auto far = all.begin(), near = far;
  const auto end = all.end();
  for (int i = 0; i < kFar && far != end; i++, ++far) first(*far);
  for (int i = 0; i < kNear && near != end; i++, ++near) then(*near);
  for (auto now = all.begin(); now != end; ++now) {
    if (far != end) first(*far), ++far;
    if (near != end) then(*near), ++near;
    each(*now);
  }
}

}  // namespace engine
