#pragma once
#include <functional>

#include "run/spells/Spell.h"
#include "run/world/EnemyTargeter.h"

// What forms are made of: when a spell casts, and where its objects appear. `Ways` is what they do from then on.
namespace Targets {

engine::Vec3 HeroPlace();
engine::Vec3 HeroWay();      // where he looks
engine::Vec3 WeaponPlace();  // whose tip bolts and lightning begin at

// When: somebody is so near to the hero that his spells reach him, or is at least seen on the screen.
bool IsAnyNear();
bool IsAnyInSight();
std::function<bool()> HasWalked(float length);  // the hero, since the last time

// How many: as many as the source has, but one for each enemy in sight at most.
int OneForEach(const GameEntity& source);
int HalfAsMany(const GameEntity& source);  // as it has, but the same at most

// All places at once, as it casts.
void PutAtHero(const Spell& spell, const SpellObjects& objects);
void PutAtWeapon(const Spell& spell, const SpellObjects& objects);
void PutAtHead(const Spell& spell, const SpellObjects& objects);  // beams and breaths, turned to where he looks
void PutAhead(const Spell& spell, const SpellObjects& objects);   // in a row; with its perk towards who is closest
void PutAround(const Spell& spell, const SpellObjects& objects);  // evenly in a ring around the hero
void Scatter(const Spell& spell, const SpellObjects& objects);    // anywhere around the hero, one to three sizes away
// From him, so many degrees from where he looks, and each further one turned by so much more. With its perk towards who
// is closest. 0 and 45 make a ring of eight.
std::function<void(const Spell& spell, const SpellObjects& objects)> Fan(float first, float step, float distance = 0);
// The same from anywhere, such as where another object has ended.
void Spread(const SpellObjects& objects, engine::Vec3 place, engine::Vec3 first, float step, float distance = 0);

// Evenly around it, in whole degrees, each turned outward.
void Ring(const SpellObjects& objects, engine::Vec3 place, float distance, int turn = 0);

// As an object appears. They find nobody to aim at when nobody is near. Objects are shot from their place, or out of
// the hero's weapon; with the second one each at somebody at whom no other still flies, as long as there is such a one.
std::function<bool(GameEntity& object)> ShootAt(AttackStrategy strategy);
std::function<bool(GameEntity& object)> ShootAtOthers(AttackStrategy strategy);
std::function<bool(GameEntity& object)> Strike(AttackStrategy strategy);  // on the enemy himself
bool StrikeInSight(GameEntity& object);  // on anybody, and on different ones in the same frame
bool EnterFromLeft(GameEntity& object);  // of the screen, at any height
bool EnterInTurn(GameEntity& object);    // the next one from the other side, if nothing else was made in between

// The enemy that a strategy chooses of all that are near, or of those in sight that no spell has chosen in this frame.
GameEntity* ChooseNear(AttackStrategy strategy, int objects = 0);  // some choose among more when more are sent out
// Near, too, but somebody whom no other object of the same spell is after; anybody if there is none.
GameEntity* ChooseOther(const GameEntity& object, AttackStrategy strategy);
GameEntity* ChooseInSight(AttackStrategy strategy);
// But not of a swarm, and a boss that has jumped only if that is said.
GameEntity* ChoosePrey(AttackStrategy strategy, bool evenInTheAir = false);

}  // namespace Targets
