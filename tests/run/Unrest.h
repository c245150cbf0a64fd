#pragma once
#include <string>

// Somebody plays run after run in whatever way: at 20 to 144 frames a second, with any cards, in windows that change,
// with a second finger that taps anywhere, called away again and again. He sets the clock, gives up, gets up, closes
// the game at any moment and goes on with his run.
namespace Unrest {

struct Report {
  int runs = 0, continued = 0, pauses = 0, sizes = 0;
  double seconds = 0;     // seconds of play
  double growth = 0;      // megabytes that are in use at home since the first run
  char fault[1000] = "";  // the first: an error in the log, a screen without a way on, something left over after a run
};

// Saves into that folder. No run goes on for longer than `mostSeconds`.
Report Play(const std::string& folder, int runs, int seed, float mostSeconds);

}  // namespace Unrest
