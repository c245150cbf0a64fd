#pragma once
#include <algorithm>
#include <optional>

#include "engine/core/List.h"

// Days or weeks that the player has taken part in and that aren't the present one. When the clock was ahead, or is set
// back, one that runs again goes on from where it was: nothing is lost, and nothing can be had twice.

// The latest come last; beyond `most` the oldest is forgotten.
template <class Time>
void PutAside(engine::List<Time>& others, const Time& left, int most) {
  if (!others) others = engine::List<Time>::New();  // of a save that has no list
  others.Add(left);
  if (others.Count() > most) others.RemoveAt(0);
}

// None: the player has taken no part in it yet.
template <class Time, class Test>
std::optional<Time> TakeUp(engine::List<Time>& others, const Test& isIt) {
  const auto found = std::ranges::find_if(others, isIt);
  if (found == others.end()) return std::nullopt;
  const Time taken = *found;
  others.RemoveWhere(isIt);
  return taken;
}
