#pragma once
#include <string>

class GameStateSaveData;

// What the systems of a run tell its screen. The screens write it (`run/screens/Display.cpp`); without them, as in many
// tests, nobody hears it.
namespace Display {

enum class Alert { Horde, Elite, Boss, Thief };
void ShowAlert(Alert kind, const std::string& text = "");  // who comes next; `text` is the key of a special text
void ShowTutorial(const std::string& text);                // shown where alerts are: what a new player has to do
void CloseAlert();
void EndTutorial();  // the tutorial becomes a usual run, and counts as one

void ShowTouchHint(bool isShown);  // the run waits for a touch
void ShowHealthBar(bool isShown);  // the hero's health bar
void GreetSpoils();                // a boss's spoils have reached the hero
void ShowGold();                   // the hero has found gold

// What the player was offered and has not answered: cards of a new level, and chests.
void SaveOffers(GameStateSaveData& save);
void RestoreOffers(const GameStateSaveData& save);

}  // namespace Display
