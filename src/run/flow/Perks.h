#pragma once
#include <string_view>

class GameContext;

// What gear, heroes and talents bring into a run beside numbers. Each perk is a flag or a value of the game context,
// and code that depends on it asks for it: `game.hasBoot3_1()`.
namespace Perks {

void Bring(GameContext& game);  // gives the run all perks that the player has

// The function that gives a perk to a run, or takes it away with a value of 0. Null if there is no such perk. Talents
// and the enchanted set have values: "Weapon3_2", "Dovu_1", "TalentPhoenix", "OverchargeDuration".
using Give = void (*)(GameContext& game, float value);
Give Find(std::string_view name);

}  // namespace Perks
