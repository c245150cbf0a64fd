#pragma once
#include <string>

class GameStateSaveData;

// What the systems of a run tell its screen. The screens write it (`run/screens/Display.cpp`); without them, as in many
// tests, nobody hears it.
namespace Display {

enum class Alert { Horde, Elite, Boss, Thief };
void ShowAlert(Alert kind, const std::string& text = "");  // who comes next; the key of a text of its own, if any
void ShowTutorial(const std::string& text);                // where alerts stand: what a new player has to do
void CloseAlert();
void EndTutorial();  // from here on this is a usual run, and counts as one

void ShowTouchHint(bool isShown);  // the run waits for a touch
void ShowHealthBar(bool isShown);  // the hero's
void GreetSpoils();                // of a boss: they have reached the hero
void ShowGold();                   // he has found some

// What the player was offered and has not answered: cards of a new level, and chests.
void SaveOffers(GameStateSaveData& save);
void RestoreOffers(const GameStateSaveData& save);

}  // namespace Display
