#pragma once
#include <string>

#include "ecs/Contexts.h"
#include "run/state/Encounters.h"

// The places that a map leads to. New places and those of a continued run are made alike; `isNew` is true while the
// hero still has to go there. Each needs its `Position` first.
namespace Places {

std::string Make(GameEntity& place, EncounterType type);  // a new place; returns its name for the run's record

void MakeMap(GameEntity& map);  // the map that leads to a place
void MakeShrine(GameContext& game, GameEntity& shrine, BlessingType blessing, bool isNew);
void MakeAltar(GameContext& game, GameEntity& altar, bool isNew);  // the altar that calls a boss
void MakeRing(GameEntity& ring, bool isNew);                       // a ring of guardians around a chest
GameEntity& AddChest(GameContext& game, GameEntity& ring, bool isRich);
void AddGuardians(GameContext& game, const GameEntity& ring, int count, double damageMultiplier,
                  double healthMultiplier);

}  // namespace Places
