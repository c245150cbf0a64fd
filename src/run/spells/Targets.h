#pragma once
#include <functional>

#include "run/spells/Spell.h"
#include "run/world/EnemyTargeter.h"

// What the form of a spell is made of: where its objects appear, and where they go.
namespace Targets {

// When: somebody is so near to the hero that his spells reach him, or at least in sight.
bool IsAnyNear();
std::function<bool()> IsAnyInSight(GameContext& game);

// How many: as many as the source has, but one for each enemy in sight at most.
std::function<int(const GameEntity& source)> OneForEach(GameContext& game);

// All places at once, as it casts.
void PutAtHero(const Spell& spell, const SpellObjects& objects);
void PutAhead(const Spell& spell,
              const SpellObjects& objects);  // in a row; with the perk for it towards who is closest
void PutAround(const Spell& spell, const SpellObjects& objects);  // him in a ring, evenly

// As an object appears. They find nobody to aim at when nobody is near.
std::function<bool(GameEntity& object)> ShootAt(
    AttackStrategy strategy);                                             // from its place, or out of the hero's weapon
std::function<bool(GameEntity& object)> Strike(AttackStrategy strategy);  // on the enemy himself
std::function<bool(GameEntity& object)> StrikeInSight(GameContext& game);  // on anybody, and each time on another one
bool EnterFromLeft(GameEntity& object);                                    // of the screen, at any height

// In each frame.
void StayWithHero(GameEntity& object);
void CircleHero(GameEntity& object);         // after `PutAround`, the farther for its `Speed`
void Swell(GameEntity& object, float size);  // to that in half of its `Duration`, and back to nothing

}  // namespace Targets
