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

// All records of the player except his run.
engine::Json AllOwned();
// The differences between two of these, such as "  CurrencyData.gold +70".
std::string TellChanges(const engine::Json& before, const engine::Json& now, const std::string& place = "");
// A value in few words. Of objects only members that aren't 0 or empty.
std::string InWords(const engine::Json& value);
