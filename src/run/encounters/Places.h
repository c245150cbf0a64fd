#pragma once
#include <string>

#include "ecs/Contexts.h"
#include "run/state/Encounters.h"

// The places that a map leads to. New ones and those of a continued run are made alike; `isNew` tells whether somebody
// still has to go there. Each needs its `Position` first.
namespace Places {

std::string Make(GameEntity& place, EncounterType type);  // a new one; tells how the run's record names it

void MakeMap(GameEntity& map);  // that leads there
void MakeShrine(GameContext& game, GameEntity& shrine, BlessingType blessing, bool isNew);
void MakeAltar(GameContext& game, GameEntity& altar, bool isNew);  // that calls a boss
void MakeRing(GameEntity& ring, bool isNew);                       // of guardians around a chest
GameEntity& AddChest(GameContext& game, GameEntity& ring, bool isRich);
void AddGuardians(GameContext& game, const GameEntity& ring, int count, double damageMultiplier,
                  double healthMultiplier);

}  // namespace Places
