#pragma once
#include <type_traits>

#include "engine/core/Memory.h"

namespace engine {

// Goes over thousands who lie anywhere in memory, each behind a few pointers. While it works on one, the processor gets
// those who come later: first themselves, then what `first` finds in them, then what `then` finds behind that. `Fetch`
// asks for it and waits for nothing.
template <class All, class First, class Then, class Each>
void ForCrowd(const All& all, First&& first, Then&& then, Each&& each) {
  constexpr int kGap = 5;
  const auto begin = all.begin(), end = all.end();
  auto themselves = begin, found = begin, behind = begin;
  const auto goOn = [end](auto& place, const auto& fetch) {
    if (place != end) fetch(*place), ++place;
  };
  const auto fetchThem = [](const auto& one) {
    if constexpr (std::is_pointer_v<std::remove_cvref_t<decltype(one)>>) Fetch(one, 2);
  };
  for (int i = 0; i < 3 * kGap; i++) goOn(themselves, fetchThem);
  for (int i = 0; i < 2 * kGap; i++) goOn(found, first);
  for (int i = 0; i < kGap; i++) goOn(behind, then);
  for (auto now = begin; now != end; ++now) {
    goOn(themselves, fetchThem);
    goOn(found, first);
    goOn(behind, then);
    each(*now);
  }
}

template <class All, class First, class Each>
void ForCrowd(const All& all, First&& first, Each&& each) {
  ForCrowd(all, first, [](const auto&) {}, each);
}

}  // namespace engine
