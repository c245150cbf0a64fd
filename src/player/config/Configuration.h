#pragma once

namespace orvell {
class OrvellFrameworkSettings;
}

// Throws when one of their texts can't be read that the game is configured by: who gets settings from outside asks
// before he uses them.
void CheckConfiguration(const orvell::OrvellFrameworkSettings& settings);
