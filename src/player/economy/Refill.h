#pragma once
#include <functional>

#include "engine/data/Date.h"

// What comes back by itself, one each so many seconds since `last`, and only by the server's time. `gain` takes as many
// as have come and says whether it is full now: then the next one is counted from now on. True when `last` has moved.
bool Refill(engine::DateTime& last, int seconds, const std::function<bool(int count)>& gain);
