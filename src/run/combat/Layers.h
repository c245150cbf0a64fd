#pragma once

// What can touch what in a run. Each template of `assets/run/physics` stands on one of these layers.
namespace Layers {

constexpr int Arena = 0;  // walls of an arena
constexpr int Hero = 6;
constexpr int Enemies = 7;  // bosses, too
constexpr int HeroAttacks = 8;
constexpr int MeteorAttacks = 9;  // the hero's meteors, which may also heal him
constexpr int EnemyAttacks = 10;
constexpr int BossFlocks = 11;  // enemies that the walls around a boss don't stop
constexpr int Boxes = 12;       // boxes don't stop anybody
constexpr int Bouncers = 13;    // shots that bounce off the walls around a boss, and end when they hit their boss
constexpr int Pickups = 16;     // gems and chests, too
constexpr int BuffAuras = 20;
constexpr int BossShields = 23;  // lie below bosses and elites
constexpr int Cage = 24;         // the walls around a boss
constexpr int Spellbook = 28;    // the solid half of a spellbook

void Arrange();  // tells the physics world which layers touch

}  // namespace Layers
