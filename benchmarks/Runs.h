#pragma once
#include <string>
#include <utility>
#include <vector>

#include "player/items/ItemTypes.h"

class Pilot;

// Runs of a fresh player, without a window. Throws when one doesn't begin.
namespace Runs {

std::pair<int, int> Stages(const std::string& text);  // "3" or "3-14", counted from 0: first and last
void SetUp(const std::string& folder);                // the program, which saves there
void Reset();                                         // the program, with the same chances each time
void Prepare();                                       // a new player
std::string Folder();                                 // where he saves
void Forget();                                        // all of it
// He has just come to that stage, with what the economy gives until then, and is at home.
void ComeTo(int stage);
void BeAtHome(int stage);  // and has seen all that there was to show him
void BeginFirst();         // a new player's first run
void Begin(int stage = 0);
void BeginAlone(int stage = 0);                            // nobody comes but whom we send, and there are all spells
void BeginAlone(UltiType ulti, int stars, int stage = 0);  // he has that ultimate, and no spells
void AwaitScene();
void Play();  // once more
// What somebody takes who builds towards that skill: itself, and the two that it is made of.
std::vector<std::string> CardsOf(const std::string& skill);
void Learn(Pilot& pilot, int level);  // the hero gets so many levels at once, and the pilot chooses his cards

}  // namespace Runs
