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
constexpr int kFights = 5, kTries = 2;           // fights for each evolution, tries for each fight
constexpr float kSeconds = 120, kAtABoss = 240;  // longer at a boss, whom few spells meet
constexpr float kFrame = 0.02f;

enum Fight { BothInACrowd, InACrowd, FirstAtABoss, SecondAtABoss, AtABoss };

// The spells whose names contain `part`.
std::vector<SkillType> Named(const std::string& part, const std::vector<std::string>& names) {
  std::vector<SkillType> all;
  for (const std::string& name : names) {
    if (name.find(part) != std::string::npos) all.push_back(EntityUtils::StringToSkillType(name));
  }
  if (all.empty()) throw engine::Error("no such spell has '" + part + "' in its name");
  return all;
}

// `early`: seconds for which he knows the spells before the fight begins.
double DamageIn(Fight fight, SkillType evolved, int seed, float frame = kFrame, float early = 0) {
  engine::Random::Seed(seed);
  Runs::BeginAlone();
  for (int i = 0; i < 60; i++) engine::App::Step(kFrame);  // waits until the run has begun
  SpellTrial::Disarm();
  std::vector<GameEntity*> spells;
  const auto learn = [&](SkillType spell) { spells.push_back(&SpellTrial::Teach(spell, kLastLevel)); };
  const auto source = [evolved](int index) { return AllSkills::SourceOf(evolved, index); };
  if (fight == BothInACrowd || fight == FirstAtABoss) learn(source(0));
  if (fight == BothInACrowd || fight == SecondAtABoss) learn(source(1));
  if (spells.empty()) learn(evolved);
  for (float time = 0; time < early; time += frame) engine::App::Step(frame);
  const bool isCrowd = fight == BothInACrowd || fight == InACrowd;
  return SpellFight(isCrowd ? Foes::Tough : Foes::Boss, kLastLevel, frame)
      .DamagePerSecond(spells, isCrowd ? kSeconds : kAtABoss);
}

}  // namespace

bool TellEvolutions(const std::string& part) {
  const std::vector<SkillType> evolutions = Named(part, AllSkills::OfDefinitions().evolved);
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
  constexpr double kMost = 0.1;  // how much the damage may differ from the first rate's
  const AllSkills::Names all = AllSkills::OfDefinitions();
  std::vector<std::string> names = all.active;
  std::erase(names, "FrostShield");  // this spell deals no damage
  names.insert(names.end(), all.evolved.begin(), all.evolved.end());
  const std::vector<SkillType> spells = Named(part, names);
  constexpr int kOfEach = static_cast<int>(std::size(kRates)) * kFightsEach;
  const std::vector<double> damages =
      Gather<double>(static_cast<int>(spells.size()) * kOfEach, [&](int i, double& damage) {
        const int rate = kRates[i % kOfEach / kFightsEach];
        // Otherwise all casts of a spell could fall on moments in which the hero turns.
        const float early = 0.17f * static_cast<float>(i % kFightsEach);
        damage = DamageIn(InACrowd, spells[static_cast<size_t>(i / kOfEach)], i % kFightsEach,
                          1 / static_cast<float>(rate), early);
      });
  bool allHold = true;
  auto first = damages.begin();
  for (const SkillType each : spells) {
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
