#pragma once
#include "ecs/Contexts.h"
#include "run/enemies/Steps.h"

// What an enemy does now and then: its `Cooldown` is the time between the end of one cast and the beginning of the
// next. A cast that takes a while goes on in steps (Steps.h), and the enemy stands still meanwhile.
namespace Casts {

bool MayBegin(const GameEntity& enemy);
void RememberTime(GameEntity& enemy);  // all that a cast without steps needs

void Begin(GameEntity& enemy, bool keepsDirection);  // begins a cast at step 0
void End(GameEntity& enemy);

}  // namespace Casts
