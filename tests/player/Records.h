#pragma once
#include <string>

namespace engine {
class Json;
}

// The first place at which two records differ: "runes: 5 was 3". Empty when they are alike.
std::string FindDifference(const engine::Json& before, const engine::Json& now, const std::string& place = "");

// What a record holds that no save will ever write, since whoever changed it has called no SetDirty. Empty when a
// killed game would lose nothing. All that is known to have changed is stored.
std::string FindUnsaved();

// What the player owns, record by record; his run is nothing of it.
engine::Json AllOwned();
// All that differs between two of these, a line each: "  CurrencyData.gold +70".
std::string TellChanges(const engine::Json& before, const engine::Json& now, const std::string& place = "");
// A value in few words: of an object only what isn't 0 or nothing.
std::string InWords(const engine::Json& value);
