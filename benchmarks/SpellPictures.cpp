#include <cstdio>
#include <filesystem>

#include "Bench.h"
#include "OffScreen.h"
#include "Runs.h"
#include "app/Strip.h"
#include "base/save/SaveLoadManager.h"
#include "ecs/Contexts.h"
#include "engine/App.h"
#include "engine/core/Error.h"
#include "engine/draw/Window.h"
#include "player/config/RemoteFeatures.h"
#include "player/heroes/Hero.h"
#include "player/skills/EntityUtils.h"
#include "run/Pilot.h"
#include "run/spells/AllSkills.h"
#include "run/spells/SpellTrial.h"
#include "run/state/GameStateSaveData.h"
#include "run/ultimates/UltiTrial.h"

using namespace engine;
using M = GameMatcher;

namespace {

constexpr int kLastLevel = 5, kFrameRate = 60;
constexpr int kCrowd = 3;           // the level that all spells meet the crowd of
constexpr int kPairs = 3;           // pairs in a row: the first and the last level
constexpr float kCrowdIsThere = 6;  // seconds
constexpr const char* kEvolved = "evolved";
constexpr std::pair<const char*, int> kGrounds[] = {{"meadow", 0}, {"swamp", 3}, {"graveyard", 4},
                                                    {"desert", 5}, {"snow", 9},  {"volcano", 16}};

// The moment at which most of a spell can be seen.
struct Best {
  float crowd;  // seconds that the crowd has come nearer
  double peak;  // seconds since a cast
};
Best BestOf(SkillType spell) {
  switch (spell) {
    case SkillType::LIGHTNINGSTRIKE:
      return {kCrowdIsThere, 0.15};
    case SkillType::LIGHTNINGAURA:
      return {kCrowdIsThere, 0.4};
    case SkillType::TORNADO:
      return {kCrowdIsThere, 1.3};  // the enemies are in the midst of the tornadoes
    case SkillType::CHAINLIGHTNING:
    case SkillType::THUNDERBOLT:
      return {kCrowdIsThere, 0.08};  // lightning is gone at once
    case SkillType::FROSTBARRAGE:
      return {kCrowdIsThere, 1.6};  // the icebergs have fired
    case SkillType::SWORD:
      return {4, 0.12};
    case SkillType::FIREBALL:
      return {3, 0.85};  // all its objects fly
    case SkillType::FROSTBOLT:
    case SkillType::FIRECIRCLE:
      return {4, 0.55};  // its last shard comes half a second after the first
    case SkillType::ARCANEBARRAGE:
      return {2, 0.8};
    case SkillType::CHAKRAM:
    case SkillType::ELECTROBRIDGE:
    case SkillType::METEOR:
      return {4, 0.75};
    case SkillType::THUNDERSTORM:
    case SkillType::BURNADO:
      return {kCrowdIsThere, 1.8};  // the enemies are in the midst of them
    case SkillType::FREEZINGBARRAGE:
      return {kCrowdIsThere, 0.3};  // a flower is open
    case SkillType::BURNINGBLAST:
      return {kCrowdIsThere, 0.2};  // the rock falls just then
    case SkillType::CHANNELLIGHTNING:
      return {2, 0.3};  // before the enemies cover the channel
    case SkillType::MASSCHANNEL:
      return {2, 1.1};  // before no enemy is left
    case SkillType::CHAINNOVA:
      return {kCrowdIsThere, 0.12};
    case SkillType::CIRCLEOFFIREBALLS:
      return {kCrowdIsThere, 0.6};  // the balls leave the ring just then
    case SkillType::METEORAGE:
    case SkillType::FROSTBEAM:
    case SkillType::LIGHTSICLE:
    case SkillType::CONEOFFIRE:
      return {kCrowdIsThere, 0.75};
    default:
      if (EntityUtils::IsEvolved(spell)) return {kCrowdIsThere, 0.5};
      return {4, 0.3};  // bolts must have flown some way
  }
}

// Tornadoes come from the left, at any height.
bool BringsTornadoes(SkillType spell) {
  return spell == SkillType::TORNADO || spell == SkillType::BURNADO || spell == SkillType::THUNDERSTORM;
}
bool IsTornadoOnItsWay() {
  GameContext& game = Contexts::sharedInstance().game;
  const Vec3 hero = game.playerEntity()->position().value;
  for (const GameEntity* each : game.GetGroup(M::AllOf({M::Tornado, M::Projectile, M::Position})).All()) {
    const Vec3 way = each->position().value - hero;
    if (way.x < -8 && std::abs(way.y) < 3) return true;
  }
  return false;
}

void Step(Pilot& pilot, bool isSeen) {
  GameEntity& hero = *Contexts::sharedInstance().game.playerEntity();
  hero.ReplaceHealth(hero.maxHealth().value);
  SpellTrial::KeepCrowd(kCrowd);
  pilot.Steer();
  App::Step(1.0 / kFrameRate, isSeen);
  if (isSeen) Window::Present();
}

void Add(Pilot& pilot, int frame, const std::vector<double>& moments, Strip& strip) {
  for (const double moment : moments) {
    const int end = static_cast<int>(moment * kFrameRate);
    if (end < frame) continue;  // nothing was to be seen yet
    for (; frame <= end; frame++) Step(pilot, frame == end);
    strip.Add();
  }
}

// Adds what is seen at those moments after a cast.
void Draw(SkillType spell, int level, int stage, const std::vector<double>& moments, Strip& strip) {
  Runs::Reset();
  Runs::BeginAlone(stage);
  const GameEntity& skill = SpellTrial::Arm(spell, level);
  const bool needsWay =
      spell == SkillType::FIERYBOOTS || spell == SkillType::FROSTFIREBOOTS || spell == SkillType::SPELLBOOK;
  Pilot pilot(needsWay ? Pilot::Manner::Flees : Pilot::Manner::Stands);
  GameStateContext& state = Contexts::sharedInstance().gameState;
  while (state.time().value < BestOf(spell).crowd) Step(pilot, false);
  int frame = 0;  // frames since a cast
  for (int casts = 0; casts < 10; casts++) {
    const float last = skill.lastActiveTime().value;
    for (int i = 0; i < 10 * kFrameRate && skill.lastActiveTime().value == last; i++) Step(pilot, false);
    if (!BringsTornadoes(spell)) break;
    for (frame = 0; frame < kFrameRate / 2; frame++) Step(pilot, false);
    if (IsTornadoOnItsWay()) break;
  }
  Add(pilot, frame, moments, strip);
}

// Draws the moments after an ultimate is fired, by the hero who has it.
void Draw(UltiType ulti, int stars, int stage, const std::vector<double>& moments, Strip& strip) {
  Runs::Reset();
  Runs::BeginAlone(ulti, stars, stage);
  Pilot pilot(Pilot::Manner::Stands);
  for (int i = 0; i < 4 * kFrameRate; i++) Step(pilot, false);  // the crowd has come nearer
  Contexts::sharedInstance().input.isUltiButtonPressed(true);
  Add(pilot, 0, moments, strip);
}

constexpr int kStars[] = {1, Hero::maxStars};
double BestOf(UltiType ulti) { return ulti == UltiType::UnstableSurge ? 1.5 : 0.3; }

std::vector<SkillType> SpellsOfTheGame() {
  Runs::Begin();
  std::vector<SkillType> all;
  const auto spells = SaveLoadManager::remoteSpellData().spells.Copy();
  for (const auto& [stage, types] : spells) all.insert(all.end(), types.begin(), types.end());
  all.insert(all.end(),
             {SkillType::STAFF, SkillType::SPELLBOOK, SkillType::SWORD, SkillType::CHAKRAM, SkillType::ELECTROBRIDGE});
  return all;
}

std::vector<SkillType> EvolvedSpells() {
  std::vector<SkillType> all;
  for (const std::string& name : AllSkills::OfDefinitions().evolved) {
    all.push_back(EntityUtils::StringToSkillType(name));
  }
  return all;
}

using Write = std::function<void(const Strip& strip, const std::string& file, int columns)>;

// A picture of each evolved spell in a fight, and a strip of its course.
void DrawEvolved(const std::string& name, const Write& write) {
  if (name.empty() || name == kEvolved) {
    Strip strip;
    for (const SkillType spell : EvolvedSpells()) Draw(spell, kLastLevel, 0, {BestOf(spell).peak}, strip);
    write(strip, kEvolved, 7);
    write(strip.Greyed(), std::string(kEvolved) + "-grey", 7);
  }
  for (const SkillType spell : EvolvedSpells()) {
    if (!name.empty() && name != EnumName(spell)) continue;
    std::vector<double> moments;
    for (int i = 0; i < 24; i++) moments.push_back(0.1 * i);
    Strip strip;
    Draw(spell, kLastLevel, 0, moments, strip);
    write(strip, EnumName(spell), 8);
  }
}

}  // namespace

void DrawSpells(const std::string& name) {
  const OffScreen drawn(540, 960);
  const std::vector<SkillType> spells = SpellsOfTheGame();
  const auto isMeant = [&name](const auto& each) { return name == EnumName(each); };
  const bool isKnown = name.empty() || name == kEvolved || std::ranges::any_of(spells, isMeant) ||
                       std::ranges::any_of(EvolvedSpells(), isMeant) ||
                       std::ranges::any_of(UltiTrial::All(), isMeant) ||
                       std::ranges::any_of(kGrounds, [&name](const auto& each) { return name == each.first; });
  if (!isKnown) {
    throw Error(fmt::format("No stage brings {0}: ./play --trial {0} --picture spell.png --at 2-3 draws it.", name));
  }
  const std::string folder = std::string(GAME_FOLDER) + "/build/spells/";
  std::filesystem::create_directories(folder);
  const auto write = [&folder](const Strip& strip, const std::string& file, int columns) {
    strip.Write(folder + file + ".png", columns);
    std::printf("build/spells/%s.png\n", file.c_str());
    std::fflush(stdout);
  };
  for (const auto& [ground, stage] : kGrounds) {
    if (!name.empty() && name != ground) continue;
    Strip strip;
    for (const SkillType spell : spells) {
      for (const int level : {0, kLastLevel}) Draw(spell, level, stage, {BestOf(spell).peak}, strip);
    }
    for (const UltiType ulti : UltiTrial::All()) {
      for (const int stars : kStars) Draw(ulti, stars, stage, {BestOf(ulti)}, strip);
    }
    write(strip, ground, kPairs * 2);
    write(strip.Greyed(), std::string(ground) + "-grey", kPairs * 2);
  }
  for (const SkillType spell : spells) {
    if (!name.empty() && name != EnumName(spell)) continue;
    std::vector<double> moments;
    for (int i = 0; i < 20; i++) moments.push_back(std::max(0.0, BestOf(spell).peak - 0.5) + 0.05 * i);
    for (const int level : {0, kLastLevel}) {
      Strip strip;
      Draw(spell, level, 0, moments, strip);
      write(strip, EnumName(spell) + "-" + std::to_string(level + 1), 5);
    }
  }
  for (const UltiType ulti : UltiTrial::All()) {
    if (!name.empty() && name != EnumName(ulti)) continue;
    std::vector<double> moments;
    for (int i = 0; i < 20; i++) moments.push_back((ulti == UltiType::UnstableSurge ? 0.2 : 0.05) * i);
    for (const int stars : kStars) {
      Strip strip;
      Draw(ulti, stars, 0, moments, strip);
      write(strip, EnumName(ulti) + "-" + std::to_string(stars), 5);
    }
  }
  DrawEvolved(name, write);
  ResetGame();
}
