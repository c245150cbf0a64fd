#pragma once
#include "run/world/EnemyTargeter.h"

// Where objects appear, and where they go. Each gives an object its place; false: there is nobody to aim at.
namespace Targets {

bool IsAnyNear();                                           // so near to the hero that his spells reach him
bool ShootAt(AttackStrategy strategy, GameEntity& object);  // out of the hero's weapon
bool Strike(AttackStrategy strategy, GameEntity& object);   // on the enemy himself
bool EnterFromLeft(GameEntity& object);                     // of the screen, at any height
void StayWithHero(GameEntity& object);                      // in each frame

}  // namespace Targets
