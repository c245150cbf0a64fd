#pragma once
#include <string>

#include "player/items/ItemTypes.h"

// A new player lives for some days: eight runs on each, between them whatever the menu shows him (Explorer.h), and the
// program closed over night. His fights last a few seconds, then they end as SimulatedPlayer's would.
namespace Life {

constexpr int kMostDays = 60, kRunsADay = 8;

// Gains and expenses of a currency, by reason.
using Purse = float[static_cast<int>(ContextCategory::Null)];

struct Day {
  int runs = 0, taps = 0;
  int stage = 0, level = 0, heroes = 0, gear = 0;
  // The hero, his worn gear, and purchases.
  int heroLevel = 0, heroStars = 0, gearLevels = 0, gearGrades = 0, talents = 0;
  int heroLevels = 0;    // of all heroes: who has joined last fights, and begins at level 1
  double heroPower = 0;  // what the hero multiplies attack and health by
  double attack = 0, health = 0, gold = 0, gems = 0;
  Purse goldFor = {}, gemsFor = {};
};

struct Report {
  Day days[kMostDays];
  int count = 0;              // how many days there are
  char tapped[60000] = "";    // places of the tapped buttons, a line each
  char untapped[60000] = "";  // places of buttons that were seen, but never tapped
  char popups[4000] = "";     // popups that were opened, a line each
  char fault[2000] = "";      // the first: he doesn't live on after it
};

Day Today();  // all possessions, and all gains and expenses since EventFile::Begin
Report Live(const std::string& folder, int days, int seed);

}  // namespace Life
