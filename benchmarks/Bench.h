#pragma once
#include <functional>
#include <string>
#include <vector>

// A measurement with a limit: its name, the function, and the limit.
struct Bench {
  Bench(std::string name, std::string what, double bar, std::function<double()> measure)
      : name(std::move(name)), what(std::move(what)), bar(bar), measure(std::move(measure)) {
    All().push_back(this);
  }
  static std::vector<Bench*>& All();

  std::string name, what;
  double bar;
  std::function<double()> measure;  // takes one measurement; the best of three counts
};

void ResetGame();  // as if the program had just been started

// How runs go for people of three strengths: `./bench balance`. A name plays only that one (stands, flees, gathers);
// stages are "14" or "4-9", and 0 is a new player's first run. `count` runs of each. With a wave only those from it up
// to the next boss.
void TellBalance(const std::string& manner, const std::string& stages, int count, int firstWave);
// Plays stages and moves the one number of each until as many runs are won as should be: `./bench tune 14`.
void TuneStages(const std::string& stages, int count);
// What a kind of enemy costs a skilled player beside what its damage says: `./bench worth`. Of those only that have
// this part in their name.
void TellWorth(const std::string& part, int count);
// What each skill does for who takes it whenever he can, on that stage: `./bench cards`. `count` runs of each that has
// this part in its name; "pairs" are those that become one.
void TellCards(int stage, const std::string& manner, int count, const std::string& part);
// How often runs are won with each skill and each fusion, when they build towards one pair after the other:
// `./bench builds`. `count` runs on each of these stages, all with that weapon if one is named.
void TellBuilds(int count, const std::string& stages, const std::string& weapon);
// Whether recorded runs end as they did when they are played again, in both builds, and without analytics:
// `./bench replays`. `count` runs on each of these stages.
bool TellReplays(int count, const std::string& stages);
// Whether all that a player has got is there, once, after his game was killed: `./bench kills`, with a number so often.
// Another one names the only one of ten players.
bool TellKills(int kills, int player);
bool TellKillAgain(const std::string& kept);
// Whether run after run can be played in whatever way, without an error or anything left over: `./bench stuck`, with a
// number so many, with another one that player alone.
bool TellUnrest(int runs, int player);
// How new players live for so many days, beside what the economy promises them, and what none of them reached:
// `./bench life`.
bool TellLives(int days, int players);
// How long each boss lasts against somebody who looks out, and what he costs him: `./bench bosses`. A name plays only
// that boss.
void TellBossFights(const std::string& part);
void TellStageBosses(const std::string& range);
// Whether what a map leads to can be won and lost: `./bench encounters`.
void TellEncounters(int runs);
// What three battles bring for the quests of a day, and on how many days that is enough: `./bench quests`.
void TellQuestDays(const std::string& stages, int players);
// What runs bring for a race, beside what FairRaceTest reckons with: `./bench races`.
void TellRaceRuns(const std::string& stages, int runs);
// The daily boss rush of each stage, at both difficulties and with each debuff, for players with the gear, the perks
// and the hero that the economy gives until stage 5, 15 and 30, and for a new one: `./bench boss-rush`. With such a
// stage (0: the new one) for him alone.
void TellBossRushes(int player);

// Whether it pays to fuse two spells: `./bench evolved`. Of those only that have this part in their name.
bool TellEvolutions(const std::string& part);
// Whether each does the same on slow and on fast devices: `./bench rates`. Of those, too, only that have this part in
// their name.
bool TellRates(const std::string& part);

// What spells and weapons send out, with the outline of what it hits: `./bench bodies`. Of those only that have this
// part in their name.
bool CompareBodies(const std::string& part);

// `./bench weapons`: damage of each weapon by enemy; `./bench weapons 3`: how a run begins with each on that stage.
void TellWeaponFights();
void TellWeapons(int stage, int count);

// Each spell at its first and its last level, in a crowd: `./bench spells`. A name draws only that ground or spell, or
// all "evolved" ones.
void DrawSpells(const std::string& name);

// What comes up in the midst of a fight, as a player sees it: `./bench looks`. A name draws only that screen.
void DrawScreens(const std::string& name, const std::string& size);

// The shop's chests as they open, 0.05 s from one picture to the next: `./bench chests`. A name draws only that kind.
void DrawChests(const std::string& kind, const std::string& size);

// A run in pictures, evenly from one second to another, and one of each heavy blow: `./bench play gathers 0-460`. Stage
// 0 is a new player's first run.
void DrawRun(const std::string& manner, const std::string& moments, int stage, int seed, const std::string& size);

// One picture of each stage, 45 s into it: `./bench stages`. Of a single one a picture every 30 s, and how many enemies
// are in sight.
void DrawStages(const std::string& stage, const std::string& size);

// Records the sound of a run from home to home, or only its "music" or "effects", with a list of what was heard when.
void RecordRun(const std::string& manner, int stage, int seed, const std::string& part);

int DrawCallsOffScreen();  // of what is there, a second later

// Seconds of processor time of this thread.
double ProcessorTime();

// Megabytes of memory that the program has asked for and not given back.
double MemoryInUse();

// Mean seconds of a call, measured over about 50 ms.
template <class Function>
double TimeOf(Function&& function) {
  for (int count = 1;; count *= 4) {
    const double start = ProcessorTime();
    for (int i = 0; i < count; i++) function();
    const double seconds = ProcessorTime() - start;
    if (seconds > 0.05) return seconds / count;
  }
}
