#include "player/progress/CustomEventTracker.h"

#include <map>

#include "engine/core/Static.h"

CustomEventTracker::Listeners& CustomEventTracker::ListenersOf(CustomEventType type) {
  static engine::Static<std::map<CustomEventType, Listeners>> listeners;
  return (*listeners)[type];
}

void CustomEventTracker::GainProgress(CustomEventType type, int amount, bool set) {
  ListenersOf(type).RaiseSafely("CustomEventTracker", type, amount, set);
}
