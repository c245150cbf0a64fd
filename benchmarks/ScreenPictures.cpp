#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <functional>

#include "Bench.h"
#include "OffScreen.h"
#include "Runs.h"
#include "app/Strip.h"
#include "base/save/SaveLoadManager.h"
#include "ecs/Contexts.h"
#include "engine/App.h"
#include "engine/core/Error.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/draw/Window.h"
#include "engine/physics/Body.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/progress/FeatureUnlockData.h"
#include "run/Pilot.h"
#include "run/screens/EndGameUI.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/OfferedSkills.h"
#include "run/screens/PausePopup.h"
#include "run/state/Display.h"
#include "run/waves/Waves.h"
#include "ui/Pages.h"
#include "ui/Popups.h"

using namespace engine;
using M = GameMatcher;

namespace {

constexpr double kFrame = 1.0 / 60;
constexpr float kFightIsFull = 260;  // seconds

GameContext& Game() { return Contexts::sharedInstance().game; }
GameStateContext& State() { return Contexts::sharedInstance().gameState; }

void Wait(double seconds) {
  for (double left = seconds; left > kFrame / 2; left -= kFrame) App::Step(kFrame, false);
}

// ---- The screens

void Learn(size_t spells, size_t passives) {
  for (const auto& [kind, count] : {std::pair(M::AllOf({M::Skill, M::Active}), spells),
                                    std::pair(M::AllOf({M::Skill}).NoneOf({M::Active}), passives)}) {
    auto skills = Game().GetGroup(kind).Copy();
    auto learned = static_cast<size_t>(std::ranges::count_if(skills, &GameEntity::hasLevel));
    for (GameEntity* each : skills) {
      if (learned < count && !each->isEvolved() && !each->hasLevel()) each->AddLevel(static_cast<int>(learned++ % 4));
    }
  }
}

void RiseOneLevel() {
  GameEntity& hero = *Game().playerEntity();
  hero.ReplaceLevel(hero.level().value + 1);
  while (!(*OfferedSkills::instance)->IsOpen()) App::Step(kFrame, false);
}

void OpenChest() {
  SlotMachineUI& chest = *(*InGameUIManager::instance)->slotMachineUI;
  chest.chests.push_back(true);
  chest.CheckInitial();
  while (!chest.IsOpen()) App::Step(kFrame, false);
}

void Spin() {
  OpenChest();
  Wait(1.2);
  (*InGameUIManager::instance)->slotMachineUI->Click();
}

void Fall() {
  Saved<CurrencyData>().gem = 380;
  Game().playerEntity()->isDead(true);
  Popups::Open("popups/revive");
}

void End(bool success) {
  State().SetGameOver(success, false);
  while (!Popups::Get("popups/results")->Object().IsActive()) App::Step(kFrame, false);
}

GameEntity* Boss() {
  const std::vector<GameEntity*> bosses = Game().GetGroup(M::AllOf({M::Boss, M::View, M::Health})).Copy();
  return bosses.empty() ? nullptr : bosses.front();
}

// A boss who dies before he has landed leaves nothing behind.
void AwaitLanding() {
  while (Boss()->isUntargetable()) Wait(kFrame);
}

void BeatBoss() {
  AwaitLanding();
  Boss()->ReplaceHealth(0);
}

void BeatBossOutOfSight() {
  AwaitLanding();
  Boss()->rigidbody().value->Object().SetPosition(Game().playerEntity()->position().value + Vec3(13, -4, 0));
  Wait(0.1);
  Boss()->ReplaceHealth(0);
}

// Brings that wave at once, without cards that would hide it.
std::function<bool()> IsWave(int wave) {
  return [wave] {
    if (!State().hasWave()) return false;
    Game().playerEntity()->isLevelupBlocked(true);
    if (State().wave().value < wave) Waves::GoTo(State(), wave);
    return State().wave().value == wave;
  };
}

struct Seen {
  const char* name;
  std::function<void()> open;
  std::vector<double> moments;  // when to draw, in seconds from then on
  std::function<bool()> isThere = [] { return State().time().value > kFightIsFull; };
  int stage = 2;
};
const std::vector<double> kOfHorde{2, 3.5, 5, 6.5, 8, 10}, kOfAlert{3.1, 3.2, 3.4, 3.7, 5, 7};
const Seen kScreens[] = {
    {"boss",
     BeatBoss,
     {0.1, 0.4, 0.8, 1.2, 1.6, 1.8, 1.9, 2, 2.1, 2.3, 2.5, 2.7, 2.9, 3.1, 3.3, 3.5, 3.7, 4},
     [] { return Boss() != nullptr; }},
    {"boss-at-edge",
     BeatBossOutOfSight,
     {0.1, 0.4, 0.8, 1.2, 1.6, 1.8, 2, 2.3, 2.7, 3.1, 3.5, 4},
     [] { return Boss() != nullptr; }},
    {"flood", [] {}, kOfHorde, IsWave(19), 3},
    {"mixed", [] {}, kOfHorde, IsWave(49), 3},
    {"ring", [] {}, kOfHorde, IsWave(79), 3},
    {"fronts", [] {}, kOfHorde, IsWave(19), 2},
    {"star", [] {}, kOfHorde, IsWave(49), 2},
    {"giants", [] {}, kOfHorde, IsWave(79), 2},
    {"sprint", [] {}, kOfHorde, IsWave(19), 4},
    {"wall", [] {}, kOfHorde, IsWave(79), 4},
    {"crowd", [] {}, {0.1, 1, 2}, [] { return Pilot(Pilot::Manner::Stands).InSight() > 250; }},
    {"elite-ahead", [] { Display::ShowAlert(Display::Alert::Elite); }, kOfAlert},
    {"thief-ahead", [] { Display::ShowAlert(Display::Alert::Thief); }, kOfAlert},
    {"boss-ahead", [] { Display::ShowAlert(Display::Alert::Boss); }, kOfAlert},
    {"cards", RiseOneLevel, {1.5}},
    {"chest", OpenChest, {1.5}},
    {"spin", Spin, {0.3, 0.9, 1.4, 1.8, 2.1, 2.3, 2.5, 2.7, 2.9, 3.1, 3.3, 3.5}},
    {"won", Spin, {3.8, 4.2, 4.6, 5, 5.2, 5.4, 5.6, 5.8, 7}},
    {"pause", [] { Popups::Open("popups/pause"); }, {1}},
    {"quit",
     [] {
       Popups::Open("popups/pause");
       Wait(0.5);
       Popups::Get<PausePopup>("popups/pause")->AskToQuit();
     },
     {1}},
    {"revive", Fall, {1.2}},
    {"victory", [] { End(true); }, {0.8, 1.6, 4}},
    {"defeat", [] { End(false); }, {3}},
    {"damage",
     [] {
       End(true);
       Wait(3.5);
       Popups::Get("popups/results")->Get<Pages>()->Show(1);
     },
     {2.5}},
};

void Fight(int stage, const std::function<bool()>& isThere) {
  ResetGame();
  Window::ReadSize();
  Random::Seed(3);
  Runs::ComeTo(stage - 1);
  Saved<SecondaryCurrencyData>().GainToken(TokenType::REROLL, 3);
  Saved<FeatureUnlockData>().newFeaturePopupInventoryComplete = true;
  Runs::Play();
  Pilot pilot(Pilot::Manner::Gathers);
  while (!isThere() || (*OfferedSkills::instance)->IsOpen()) {
    GameEntity& hero = *Game().playerEntity();
    hero.ReplaceHealth(hero.maxHealth().value);
    pilot.Steer();
    App::Step(1.0 / 30, false);
  }
  pilot.Release();
}

}  // namespace

void DrawScreens(const std::string& name, const std::string& size) {
  const OffScreen drawn(size, {540, 960});
  std::filesystem::create_directories(GAME_FOLDER "/build/screens");
  if (!name.empty() && std::ranges::find(kScreens, name, &Seen::name) == std::end(kScreens)) {
    std::string all;
    for (const Seen& each : kScreens) all += std::string(" ") + each.name;
    throw Error(name + " is none of these screens:" + all);
  }
  for (const Seen& each : kScreens) {
    if (!name.empty() && name != each.name) continue;
    Fight(each.stage, each.isThere);
    Learn(4, 4);
    each.open();
    Strip strip;
    double now = 0;
    for (const double moment : each.moments) {
      Wait(moment - now - 3 * kFrame);
      for (int i = 0; i < 3; i++) App::Step(kFrame), Window::Present();
      now = moment;
      strip.Add();
    }
    const std::string path = std::string("build/screens/") + each.name + (size.empty() ? "" : "-" + size);
    size.empty() ? strip.Write(GAME_FOLDER "/" + path + ".png") : strip.WriteEach(GAME_FOLDER "/" + path);
    std::printf("%s\n", path.c_str());
    std::fflush(stdout);
  }
  ResetGame();
}
