#pragma once
#include <string>

// Somebody plays, and his game is killed at random moments: while he fights, chooses cards, opens a chest, falls,
// looks at an advert, reads his results, waits for the next scene, has paid with a key at home, and while his save is
// being written. Whenever he starts it again all that he got is there, once, and his run goes on.
namespace Kills {

enum class Moment : int { Tutorial, Fight, Cards, Chest, Fall, Advert, Results, Loading, Home, Prize, Writing, count };
constexpr const char* kNames[] = {"tutorial", "fight",   "cards", "chest", "fall",  "advert",
                                  "results",  "loading", "home",  "prize", "saving"};

struct Report {
  int kills[static_cast<int>(Moment::count)] = {};
  int continuedRuns = 0;
  char fault[1000] = "";  // the first; he doesn't play on after it
};

// Plays in processes of their own, one after another, and saves into that folder. `seed` gives what happens.
Report Play(const std::string& folder, int kills, int seed);

}  // namespace Kills
