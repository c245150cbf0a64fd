#pragma once
#include <string_view>

class GameContext;

// What gear, heroes and talents bring into a run beside numbers. Each is a flag or a value of the run's, for which
// whoever acts by it asks where it matters: `game.hasBoot3_1()`.
namespace Perks {

void Bring(GameContext& game);  // those that the player has

// What gives one to a run, or takes it away with 0; null when there is none of that name. Talents and the enchanted set
// have values: "Weapon3_2", "Dovu_1", "TalentPhoenix", "OverchargeDuration".
using Give = void (*)(GameContext& game, float value);
Give Find(std::string_view name);

}  // namespace Perks
