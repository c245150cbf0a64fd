#pragma once
#include <functional>

#include "engine/core/Static.h"
#include "run/spells/Spell.h"
#include "run/world/EnemyTargeter.h"

// What the objects of spells do once they are seen: for `onSeen`, `move`, `onHit` and `onEnd`. Those that need more
// than the object are called in a lambda.
namespace Ways {

// A channel grows to its victim in a fifth of a second by it.
inline engine::Static<float> ChannelLightningLineSpeed{1};

float AgeOf(const GameEntity& object);               // seconds since it was due
bool IsTime(GameEntity& object, float seconds);      // true once every so many seconds, the first time after that long
void Place(GameEntity& object, engine::Vec3 place);  // body and look alike

// Around the hero.
void StayWithHero(GameEntity& object);
void CircleHero(GameEntity& object);                 // after `PutAround`, the farther for its `Speed`
void ReturnToHero(GameEntity& object);               // as fast as its `Speed`; he catches it, and it ends
void OutAndBack(GameEntity& object, float seconds);  // slower and slower for so long, and then the same
void Swell(GameEntity& object, float size);          // to that in half of its `Duration`, and back to nothing

// Beams and breaths, whose bodies and looks lie along y. The first turn is at once, each further one takes some ten
// times the delay.
void Point(GameEntity& beam, engine::Vec3 way, float delay = 0.1f);
void PointFromHead(GameEntity& beam, engine::Vec3 way);  // from the hero's head
void PointAhead(GameEntity& beam);                       // from there to where he looks
void BreatheAhead(GameEntity& breath);                   // like PointAhead, but a breath doesn't lag behind
void Turn(GameEntity& beam, float degrees);              // so many a second, to the left

// One on another: puts a rider there, whose `move` is `Ride`. It ends with its carrier, which `Ride` returns until
// then.
GameEntity& Carry(GameEntity& carrier, const SpellObject& rider);
GameEntity* Ride(GameEntity& rider);

// Chases an enemy until he is gone, then the next one. Whom it has reached it hurts by its `Damage` a second.
// Returns him; null when there is nobody.
GameEntity* Hunt(GameEntity& hunter, AttackStrategy strategy, bool evenInTheAir = false);

// Turns what was just put somewhere: its look, and its body, which may be longer than wide.
void LieAlong(GameEntity& object, engine::Vec3 way);

// Leaves something behind each time that it has gone so far.
void Trail(GameEntity& object, float length, const SpellObject& patch);

// With the perk for it every fifth strike, counted by a skill over all its casts, hits critically for sure.
void MakeFifthCritical(GameEntity& skill, const SpellObjects& strikes);

// Lightning, drawn by the lines of its look, which needs no body. A chain leaps from its place from one enemy to the
// next, hurts so many, each with what else is said, and ends. Who is next is chosen, and taken, from those left.
void Chain(GameEntity& chain, int count, const std::function<void(GameEntity& enemy)>& onLink = {},
           GameEntity* (*choose)(EnemyTargeter::List left, engine::Vec3 from) = nullptr);
GameEntity* TakeNearest(EnemyTargeter::List left, engine::Vec3 from);  // else it is anybody near the hero
// A channel holds on to an enemy as long as he is near, and hurts him by its `Damage` a second. Then it takes another
// one or ends. Returns whom it holds.
GameEntity* Channel(GameEntity& channel, engine::Vec3 from, AttackStrategy strategy);
// Its parts, for one that chooses by itself whom it takes.
GameEntity* TargetOf(const GameEntity& object);  // null when he is gone
void Take(GameEntity& channel, GameEntity& enemy);
void Hold(GameEntity& channel, engine::Vec3 from, GameEntity& enemy);
void Stretch(GameEntity& channel, engine::Vec3 from, const GameEntity& enemy,
             float part);        // of the way, hurting nobody
void Hide(GameEntity& channel);  // as long as there is nobody

}  // namespace Ways
