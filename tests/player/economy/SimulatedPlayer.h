#pragma once
#include <algorithm>
#include <map>
#include <vector>

#include "player/economy/Sources.h"
#include "player/rewards/Chests.h"

// Somebody who plays so many runs a day, takes what else he is given, spends well and never pays. He plays with the
// game's own records; only his fights are reckoned: he passes each wave that asks for no more attack and health than he
// has.
// His heroes' content only loads while frames are stepped, and he lives without any: adepts and masters, who multiply
// attack and health by 1.1 and 1.25, count like apprentices. CourseTest and the battles after Runs::ComeTo are tuned
// with that; only Lives.cpp loads them first.
class SimulatedPlayer {
 public:
  struct Stage {
    int run = 0, day = 0;              // when he reached it
    double attack = 0;                 // his attack then
    double gain = 0;                   // percent of attack or health that the gold of three runs buys
    double runGold = 0;                // gold that a run on the stage before paid
    double blueprints = 0, runes = 0;  // how many were gained for each one used
  };
  std::vector<Stage> stages;
  std::vector<int> heroDays;   // when each hero joined
  std::vector<int> purchases;  // how many purchases he made each day
  std::vector<int> bargains;   // how many of the shop's daily offers he could pay for as he came, each day
  std::map<ChestKind, std::vector<int>> chestDays;  // the days on which he opened each kind

  // What a source has given, with all that was in its chests. Levels that it brought him pay for themselves.
  struct Income {
    double gold = 0, gems = 0;  // gold in runs
    int days = 0;               // on which he took it
    Income& operator+=(const Income& other) {
      gold += other.gold, gems += other.gems, days += other.days;
      return *this;
    }
  };
  // What he was given on the way through ten stages: 1 to 10, 11 to 20, 21 to 29, and after it on the last one.
  struct Stretch {
    int days = 0;
    std::vector<Income> incomes;  // in the order of `sources`
    Income ADay(size_t source) const { return Over(days, source); }
    Income WhileOpen(size_t source) const { return Over(std::max(incomes[source].days, 1), source); }  // a day

   private:
    Income Over(int span, size_t source) const { return {incomes[source].gold / span, incomes[source].gems / span}; }
  };
  const std::vector<Source> sources = Source::All();
  std::vector<int> openings = std::vector<int>(sources.size());  // after which run each of them opened; 0: not yet
  std::vector<Stretch> stretches;

  // The expected end of a fight on that stage: the last wave (90 when he wins) and the gold.
  struct Fight {
    int wave, gold;
  };
  static Fight FightOn(int stage);
  static void CountFight(int stage, int wave);  // what quests count on the way there

  // With adverts: takes all that they give.
  explicit SimulatedPlayer(int runsPerDay, bool watchesAdverts = false)
      : watchesAdverts(watchesAdverts), runsPerDay(runsPerDay) {}
  const bool watchesAdverts;
  // What he takes of the sources. Half: he looks at each every second week.
  enum class Taking { All, Half, WhatIsBuilt };
  Taking taking = Taking::All;
  bool playsMore = true;                      // with the energy that adverts give
  bool buysGold = false, buysEnergy = false;  // for all his gems; else they buy chests:
  ChestKind buysChests = ChestKind::SmallHero;
  bool savesUp = true;  // for what makes him strongest; most people buy what they can pay already, and rather two
                        // cheap things than a dear one that gives as much
  bool followsBadges = false;  // goes where marks call: to his hero first, then to gear; he fuses whatever shines in
                               // the forge, others collect what goes with their gear; he takes whichever hero has
                               // joined last, others change to who becomes strongest
  void Play(int days);
  void Reach(int stage);  // counted from 0; he stops in the middle of a day

 private:
  bool PlayDay(int until);  // false: he has reached that stage
  void GoTo(double hour);
  void PlayRun();
  void EndDay();
  bool Takes(size_t source) const;
  void Take(size_t source);
  double RunGold() const;  // what a run pays at present
  void WatchAdverts();
  void OpenChests();
  void OpenWithKeys(ChestKind kind);
  void Count(ChestKind kind, int amount);
  static int CountBargains();
  void BuyBargains();
  void UseHeroes();
  void UseGear();
  void BuyGold();
  void BuyEnergy();
  void Spend();
  struct Purchase;
  // Felt: attack or health, no mere step towards them.
  Purchase BestPurchase(bool isFelt, float mostGold) const;

  int runsPerDay;
  int run = 0, day = 0, energy = 0;  // energy: gained by adverts
  double goldOfRuns = 0, runsOfStage = 0;
  std::vector<int> firstDays = std::vector<int>(sources.size());  // of each source, once it is open
};
