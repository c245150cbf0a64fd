#pragma once
#include <iterator>
#include <string>

// Somebody plays, and his game is killed at random moments: while he fights, chooses cards, opens a chest, falls,
// looks at an advert, reads his results, has opened a new stage, waits for the next scene; at home as he has just paid
// with a key, fused gear, bought a level or a talent, claimed a boss's reward, a quest or a tier of the pass, paid for
// the Magic Pass, ended a season, climbed a tower, joined a race or claimed its prize, put on or taken off gear, or
// while a reward flies to his purse; and while his save or an event is being written. Whenever he starts it again all
// that he got is there, once, and his run goes on.
namespace Kills {

// In the order of a day: from NewStage to Dress they come after a run.
enum class Moment : int {
  Tutorial,
  Fight,
  Cards,
  Chest,
  Fall,
  Advert,
  Results,
  NewStage,
  Loading,
  Home,
  Prize,
  Purse,
  Fusion,
  Merge,
  Level,
  Talent,
  Claim,
  Quest,
  Tier,
  Payment,
  Season,
  Climb,
  Race,
  Dress,
  Saving,
  Telling,
  count
};
constexpr const char* kNames[] = {"tutorial",  "fight",   "cards", "chest",  "fall",  "advert",  "results",
                                  "new stage", "loading", "home",  "prize",  "purse", "fusion",  "merge",
                                  "level",     "talent",  "claim", "quest",  "tier",  "payment", "season",
                                  "climb",     "race",    "dress", "saving", "event"};
static_assert(std::size(kNames) == static_cast<size_t>(Moment::count));

struct Report {
  int kills[static_cast<int>(Moment::count)] = {};
  int continuedRuns = 0;
  char fault[1000] = "";  // the first; he doesn't play on after it
};

// Plays in several processes, one after another, and saves into that folder. `seed` decides what happens.
Report Play(const std::string& folder, int kills, int seed);
// Repeats the last life of a report from its files. Returns the fault.
std::string PlayAgain(const std::string& folder, const std::string& kept);

}  // namespace Kills
