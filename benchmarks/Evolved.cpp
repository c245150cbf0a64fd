#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numeric>

#include "Bench.h"
#include "Processes.h"
#include "Runs.h"
#include "engine/App.h"
#include "engine/core/Error.h"
#include "engine/core/Random.h"
#include "engine/data/Enum.h"
#include "player/skills/EntityUtils.h"
#include "run/spells/AllSkills.h"
#include "run/spells/SpellFight.h"
#include "run/spells/SpellTrial.h"

namespace {

using Foes = SpellFight::Foes;

constexpr int kLastLevel = 5;
constexpr double kLeast = 1.3, kMost = 2;        // times what both did together, in a crowd
constexpr int kFights = 5, kTries = 2;           // of each evolution, and of each fight
constexpr float kSeconds = 120, kAtABoss = 240;  // whom few meet
constexpr float kFrame = 0.02f;

enum Fight { BothInACrowd, InACrowd, FirstAtABoss, SecondAtABoss, AtABoss };

// Those that two spells can become, of which that part is in the name.
std::vector<SkillType> Evolutions(const std::string& part) {
  std::vector<SkillType> all;
  for (const std::string& name : AllSkills::OfDefinitions().evolved) {
    if (name.find(part) != std::string::npos) all.push_back(EntityUtils::StringToSkillType(name));
  }
  if (all.empty()) throw engine::Error("no evolved spell has '" + part + "' in its name");
  return all;
}

double DamageIn(Fight fight, SkillType evolved, int seed, float frame = kFrame) {
  engine::Random::Seed(seed);
  Runs::BeginAlone();
  for (int i = 0; i < 60; i++) engine::App::Step(kFrame);  // until the run has begun
  SpellTrial::Disarm();
  std::vector<GameEntity*> spells;
  const auto learn = [&](SkillType spell) { spells.push_back(&SpellTrial::Teach(spell, kLastLevel)); };
  const auto source = [evolved](int index) { return AllSkills::SourceOf(evolved, index); };
  if (fight == BothInACrowd || fight == FirstAtABoss) learn(source(0));
  if (fight == BothInACrowd || fight == SecondAtABoss) learn(source(1));
  if (spells.empty()) learn(evolved);
  const bool isCrowd = fight == BothInACrowd || fight == InACrowd;
  return SpellFight(isCrowd ? Foes::Tough : Foes::Boss, kLastLevel, frame)
      .DamagePerSecond(spells, isCrowd ? kSeconds : kAtABoss);
}

}  // namespace

bool TellEvolutions(const std::string& part) {
  const std::vector<SkillType> evolutions = Evolutions(part);
  const int count = static_cast<int>(evolutions.size()) * kFights * kTries;
  const std::vector<double> damages = Gather<double>(count, [&](int i, double& damage) {
    const int fight = i / kTries;
    damage =
        DamageIn(static_cast<Fight>(fight % kFights), evolutions[static_cast<size_t>(fight / kFights)], i % kTries);
  });
  bool allHold = true;
  for (size_t i = 0; i < evolutions.size(); i++) {
    const auto in = [&](Fight fight) {
      const double* const tries = &damages[(i * kFights + static_cast<size_t>(fight)) * kTries];
      return std::accumulate(tries, tries + kTries, 0.0) / kTries;
    };
    const double both = in(BothInACrowd), crowd = in(InACrowd) / both;
    const double better = std::max(in(FirstAtABoss), in(SecondAtABoss)), boss = in(AtABoss) / better;
    const bool holds = crowd >= kLeast && crowd <= kMost && boss >= 1;
    allHold = allHold && holds;
    const std::string name = EntityUtils::SkillTypeToString(evolutions[i]);
    std::printf("%-18s in a crowd both did %5.0f a second, it does %5.0f: %5.2f times;", name.c_str(), both,
                in(InACrowd), crowd);
    std::printf(" beside a boss the better did %4.0f, it does %4.0f: %5.2f times  %s\n", better, in(AtABoss), boss,
                holds ? "holds" : "falls short");
  }
  return allHold;
}

bool TellRates(const std::string& part) {
  constexpr int kRates[] = {60, 20, 144}, kFightsEach = 8;
  constexpr double kMost = 0.1;  // more or less than at the first of them
  const std::vector<SkillType> evolutions = Evolutions(part);
  constexpr int kOfEach = static_cast<int>(std::size(kRates)) * kFightsEach;
  const std::vector<double> damages =
      Gather<double>(static_cast<int>(evolutions.size()) * kOfEach, [&](int i, double& damage) {
        const int rate = kRates[i % kOfEach / kFightsEach];
        damage = DamageIn(InACrowd, evolutions[static_cast<size_t>(i / kOfEach)], i % kFightsEach,
                          1 / static_cast<float>(rate));
      });
  bool allHold = true;
  auto first = damages.begin();
  for (const SkillType each : evolutions) {
    std::printf("%-18s", EntityUtils::SkillTypeToString(each).c_str());
    double usual = 0;
    bool holds = true;
    for (const int rate : kRates) {
      const double damage = std::accumulate(first, first + kFightsEach, 0.0) / kFightsEach;
      if (usual == 0) usual = damage;
      holds = holds && std::abs(damage / usual - 1) <= kMost;
      std::printf(" at %3d frames %5.0f a second, %4.2f times;", rate, damage, damage / usual);
      first += kFightsEach;
    }
    std::printf("  %s\n", holds ? "holds" : "falls short");
    allHold = allHold && holds;
  }
  return allHold;
}
