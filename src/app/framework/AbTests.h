#pragma once
#include <string>
#include <vector>

namespace orvell {

// Tells analytics which tests this player takes part in from now on, and which have ended for him. A rule's name is
// "test.variant"; others choose values without being a test.
void TrackAbTests(std::vector<std::string> rules);

}  // namespace orvell
