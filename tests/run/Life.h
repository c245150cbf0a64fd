#pragma once
#include <string>

#include "player/items/ItemTypes.h"

// A new player lives for some days: eight runs on each, between them whatever the menu shows him (Explorer.h), and the
// program closed over night. His fights last a few seconds, then they end as SimulatedPlayer's would.
namespace Life {

constexpr int kMostDays = 60, kRunsADay = 8;

// What came into a purse and went out of it, by reason.
using Purse = float[static_cast<int>(ContextCategory::Null)];

struct Day {
  int runs = 0, taps = 0;
  int stage = 0, level = 0, heroes = 0, gear = 0;
  // Of the hero and the gear that he wears, and what he has bought.
  int heroLevel = 0, heroStars = 0, gearLevels = 0, gearGrades = 0, talents = 0;
  double attack = 0, health = 0, gold = 0, gems = 0;
  Purse goldFor = {}, gemsFor = {};
};

struct Report {
  Day days[kMostDays];
  int count = 0;              // of those
  char tapped[60000] = "";    // places of buttons, a line each
  char untapped[60000] = "";  // that were seen only
  char popups[4000] = "";     // that were opened
  char fault[2000] = "";      // the first: he doesn't live on after it
};

Day Today();  // what he owns, whoever he is, and what came and went since EventFile::Begin
Report Live(const std::string& folder, int days, int seed);

}  // namespace Life
