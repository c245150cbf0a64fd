#include "menu/races/PlayerName.h"

#include "base/save/SavePrefix.h"
#include "engine/core/Guard.h"
#include "engine/data/Preferences.h"

using engine::Preferences;

bool PlayerName::IsChangeable() { return Preferences::GetInt(SavePrefix::nameChangeRight, 1) != 0; }
std::string PlayerName::Chosen() { return IsChangeable() ? "" : Preferences::GetText(SavePrefix::playerName); }

void PlayerName::Choose(const std::string& name) {
  Preferences::SetText(SavePrefix::playerName, name);
  Preferences::SetInt(SavePrefix::nameChangeRight, 0);
  engine::Guarded("keeping the player's name", &Preferences::Save);
}
