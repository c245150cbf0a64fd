#pragma once
#include <functional>

#include "run/spells/Spell.h"
#include "run/world/EnemyTargeter.h"

// Building blocks for forms: when a spell casts, and where its objects appear. `Ways` has what objects do from then on.
namespace Targets {

engine::Vec3 HeroPlace();
engine::Vec3 HeroWay();      // where the hero faces
engine::Vec3 WeaponPlace();  // the weapon's tip, where bolts and lightning begin

// Conditions for a cast: an enemy is within reach of the hero's spells, or at least on the screen.
bool IsAnyNear();
bool IsAnyInSight();
std::function<bool()> HasWalked(float length);  // whether the hero has walked so far since the last time

// Numbers of objects: as many as the source has, but at most one for each enemy in sight.
int OneForEach(const GameEntity& source);
int HalfAsMany(const GameEntity& source);  // half the source's number, but at most one for each enemy in sight

// Places for all objects at once, as the spell casts.
void PutAtHero(const Spell& spell, const SpellObjects& objects);
void PutAtWeapon(const Spell& spell, const SpellObjects& objects);
void PutAtHead(const Spell& spell, const SpellObjects& objects);  // for beams and breaths: ahead of the hero's face
void PutAhead(const Spell& spell, const SpellObjects& objects);   // a row; with its perk towards the closest enemy
void PutAround(const Spell& spell, const SpellObjects& objects);  // evenly, in a ring around the hero
void Scatter(const Spell& spell, const SpellObjects& objects);    // at random around the hero, one to three sizes away
// From the hero: the first object `first` degrees from where he faces, each further one turned by `step`. With the perk
// for it the fan points to the closest enemy. 0 and 45 make a ring of eight.
std::function<void(const Spell& spell, const SpellObjects& objects)> Fan(float first, float step, float distance = 0);
// A fan from any place, such as where another object has ended.
void Spread(const SpellObjects& objects, engine::Vec3 place, engine::Vec3 first, float step, float distance = 0);

// Evenly around the place, in whole degrees, each object turned outwards.
void Ring(const SpellObjects& objects, engine::Vec3 place, float distance, int turn = 0);

// For single objects as they appear; they find no target when no enemy is near. Objects are shot from their place, or
// else from the hero's weapon. ShootAtOthers avoids enemies at which another object of the spell is flying already.
std::function<bool(GameEntity& object)> ShootAt(AttackStrategy strategy);
std::function<bool(GameEntity& object)> ShootAtOthers(AttackStrategy strategy);
std::function<bool(GameEntity& object)> Strike(AttackStrategy strategy);  // right on the enemy
bool StrikeInSight(GameEntity& object);  // on random enemies, each frame on different ones
bool EnterFromLeft(GameEntity& object);  // from the left side of the screen, at a random height
bool EnterInTurn(GameEntity& object);    // from both sides in turn, if the objects are made one after another

// The enemy that a strategy chooses among those near the hero.
GameEntity* ChooseNear(AttackStrategy strategy, int objects = 0);  // some choose more widely for more objects
// Chooses an enemy near the hero that no other object of the same spell is after, or any if there is none.
GameEntity* ChooseOther(const GameEntity& object, AttackStrategy strategy);
GameEntity* ChooseInSight(AttackStrategy strategy);
// No enemy of a flock; a boss that has jumped only with `evenInTheAir`.
GameEntity* ChoosePrey(AttackStrategy strategy, bool evenInTheAir = false);

}  // namespace Targets
