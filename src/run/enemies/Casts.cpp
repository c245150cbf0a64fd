/*
 * Times the casts of enemies and marks who is casting. End has to follow Begin: it stores the time
 * from which MayBegin counts the cooldown, and removes the step counter and the flags.
 */
#include "run/enemies/Casts.h"

bool Casts::MayBegin(const GameEntity& enemy) {
  const float now = Contexts::sharedInstance().gameState.time().value;
  // An enemy without a stored time may cast at once.
  return !enemy.hasLastActiveTime() || now > enemy.lastActiveTime().value + enemy.cooldown().value;
}

void Casts::RememberTime(GameEntity& enemy) {
  enemy.ReplaceLastActiveTime(Contexts::sharedInstance().gameState.time().value);
}

void Casts::Begin(GameEntity& enemy, bool keepsDirection) {
  enemy.isCasting(true);
  enemy.isIgnoreDirection(keepsDirection);
  Steps::Next(enemy, 0);
}

void Casts::End(GameEntity& enemy) {
  RememberTime(enemy);
  enemy.RemoveCount();
  enemy.isCasting(false);
  enemy.isIgnoreDirection(false);
}
