#pragma once

// What can touch what in a run. A template of `assets/run/physics` stands on one of these layers.
namespace Layers {

constexpr int Arena = 0;  // its walls
constexpr int Hero = 6;
constexpr int Enemies = 7;  // and bosses
constexpr int HeroAttacks = 8;
constexpr int MeteorAttacks = 9;  // the hero's, too, but they may heal him
constexpr int EnemyAttacks = 10;
constexpr int BossFlocks = 11;  // the walls around a boss don't stop them
constexpr int Boxes = 12;       // they stop nothing
constexpr int Bouncers = 13;    // shots that come back from those walls, and end at their boss
constexpr int Pickups = 16;     // gems and chests, too
constexpr int BuffAuras = 20;
constexpr int BossShields = 23;  // below bosses and elites
constexpr int Cage = 24;         // the walls around a boss
constexpr int Spellbook = 28;    // its solid half

void Arrange();  // tells the physics world

}  // namespace Layers
