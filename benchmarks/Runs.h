#pragma once
#include <string>
#include <utility>
#include <vector>

#include "player/items/ItemTypes.h"

class Pilot;

// Runs of a fresh player, without a window. Throws when one doesn't begin.
namespace Runs {

std::pair<int, int> Stages(const std::string& text);  // "3" or "3-14", counted from 0: first and last
void SetUp(const std::string& folder);                // starts the program, which saves in that folder
void Reset();                                         // restarts the program, with the same random numbers each time
void Prepare();                                       // makes a new player
std::string Folder();                                 // where the player is saved
void Forget();                                        // deletes that folder
// A player who has just come to that stage, with what the economy gives until then, at home.
void ComeTo(int stage);
void BeAtHome(int stage);  // opens the menu for a player who has seen all its news
void BeginFirst();         // begins a new player's first run
void Begin(int stage = 0);
void BeginAlone(int stage = 0);  // a run without enemies but those that a benchmark adds, with all spells
void BeginAlone(UltiType ulti, int stars, int stage = 0);  // a hero with that ultimate, and without spells
void AwaitScene();
void Play();  // begins another run
// The cards that lead to a skill: its own, or those of its two sources.
std::vector<std::string> CardsOf(const std::string& skill);
void Learn(Pilot& pilot, int level);  // gives the hero so many levels at once; the pilot chooses his cards

}  // namespace Runs
