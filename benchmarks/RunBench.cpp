#include <algorithm>
#include <climits>
#include <fstream>
#include <numeric>

#include "Allocations.h"
#include "Bench.h"
#include "OffScreen.h"
#include "Runs.h"
#include "base/save/SaveLoadManager.h"
#include "ecs/Contexts.h"
#include "engine/App.h"
#include "engine/content/Assets.h"
#include "engine/core/Random.h"
#include "engine/draw/Batch.h"
#include "engine/world/Camera.h"
#include "run/Pilot.h"
#include "run/flow/GameController.h"
#include "run/pickups/Boxes.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/OfferedSkills.h"
#include "run/spells/AllSkills.h"
#include "run/spells/Spell.h"
#include "run/spells/SpellTrial.h"
#include "run/state/EnemyDataSO.h"
#include "run/state/GameStateSaveData.h"
#include "run/ultimates/UltiTrial.h"
#include "run/waves/Waves.h"
#include "run/world/FloatingText.h"
#include "ui/Popups.h"

using namespace engine;

namespace {

GameEntity& Add(float nearest, float farthest) {
  GameEntity& entity = *Contexts::sharedInstance().game.CreateEntity();
  entity.AddPosition(RotateAround({Random::Range(nearest, farthest), 0, 0}, Vec3(0), Random::Range(0.0f, 360.0f)));
  return entity;
}

GameEntity& AddAttack(float farthest, const char* look, const char* body) {
  GameEntity& attack = Add(farthest > 0 ? 1 : 0, farthest);
  attack.AddPrefab(look);
  attack.isProjectile(true);
  attack.isPermanent(true);
  attack.AddDamage(1);
  attack.AddCritChance(10);
  attack.AddPierceCount(9999);
  attack.AddKnockback(0.1f, 0);
  attack.AddPhysicsPrefab(body);
  return attack;
}

void AddShots(int count) {
  for (int i = 0; i < count; i++) {
    GameEntity& each = AddAttack(15, "Frostbolt", "run/physics/shot");
    each.isFrostbolt(true);
    each.AddDuration(1000);
    each.AddLastActiveTime(0);
    each.AddDirection(RotateAround({1, 0, 0}, Vec3(0), Random::Range(0.0f, 360.0f)));
    each.AddSpeed(0.5f);
  }
}

// Immortal enemies that hunt the hero, shots among them, and an aura of the largest size.
void BeginFight(int creatures, int shots) {
  Runs::BeginAlone();
  for (int i = 0; i < creatures; i++) {
    GameEntity& each = Add(5, 28);
    each.AddAddressablePrefab(i % 2 ? "enemies/bat" : "enemies/zombie");
    each.isEnemy(true);
    each.AddId(each.creationIndex());
    each.AddDirection(Vec3(0));
    each.AddSpeed(Random::Range(2.0f, 4.0f));
    each.AddRadius(0.8f);
    each.AddHealth(1e12);
    each.AddKnockbackInfo(5, 1);
    each.AddPhysicsPrefab("run/physics/enemy");
  }
  AddShots(shots);
  GameEntity& aura = AddAttack(0, "LightningAura", "run/physics/area");
  aura.isLightningAura(true);
  Spell::Describe(aura, AllSkills::ObjectOf(SkillType::LIGHTNINGAURA));
  aura.isFollowPlayer(true);
  aura.AddSize(4.9f);
  for (int i = 0; i < 60; i++) App::Step(1.0 / 60);
}

// All kinds of enemies except bosses, with all their attacks.
void AddEnemies(int count) {
  GameContext& game = Contexts::sharedInstance().game;
  std::vector<std::shared_ptr<EnemyData>> kinds;
  for (const auto& each : Assets::LoadAllBelow<EnemyDataSO>("enemies/kinds")) {
    if (each->type != EnemyType::BOSS) kinds.push_back(each->GetData());
  }
  for (int i = 0; i < count; i++) {
    GameEntity& each = *game.CreateEntity();
    each.AddEnemyData(kinds[static_cast<size_t>(i) % kinds.size()]);
    each.AddHealthMultiplier(1e12);
    each.AddDamageMultiplier(1);
    each.AddInitialPosition(RotateAround({Random::Range(5.0f, 28.0f), 0, 0}, Vec3(0), Random::Range(0.0f, 360.0f)));
  }
}

void GatherMixedCrowd(int creatures) {
  GameEntity& hero = *Contexts::sharedInstance().game.playerEntity();
  hero.ReplaceMaxHealth(1e12);  // otherwise regeneration would lower his health to the old maximum
  hero.ReplaceHealth(1e12);
  AddEnemies(creatures);
  for (int i = 0; i < 180; i++) App::Step(1.0 / 60);
}

void BeginMixedFight(int creatures) {
  Runs::BeginAlone();
  GatherMixedCrowd(creatures);
}

// The run's second horde with all 600 enemies. It never ends, since dead ones are replaced.
void AwaitHorde() {
  Contexts& contexts = Contexts::sharedInstance();
  GameStateContext& state = contexts.gameState;
  contexts.game.playerEntity()->ReplaceInvulnerable(state.time().value, 1e9f);
  state.stateEntity()->ReplaceLastActiveTime(1e6f);
  state.ReplaceWave(49);
  App::Step(1.0 / 60);
  state.waveEntity()->ReplaceCount(INT_MAX);
  for (int i = 0; i < 600; i++) App::Step(1.0 / 60);
}

// Begins a run with so many enemies and 300 shots.
void BeginHorde(int enemies) {
  Runs::Begin();
  AwaitHorde();
  Contexts& contexts = Contexts::sharedInstance();
  AddEnemies(enemies - contexts.game.GetGroup(GameMatcher::Enemy).Count());
  AddShots(300);
  for (int i = 0; i < 60; i++) App::Step(1.0 / 60);
}

// All that a run has at a horde: the hero walks through it with every skill, is hit and can't fall, kills and gathers.
// Only new levels don't come, as each would stop him, nor do boxes hold buffs: their words above him may ask for memory,
// a few times in a run.
class HordeRun {
 public:
  HordeRun() {
    BeginHorde(700);
    GameContext& game = Contexts::sharedInstance().game;
    GameStateContext& state = Contexts::sharedInstance().gameState;
    state.ReplaceTotalOpenedBerserkContainer(100), state.ReplaceTotalOpenedDoubleXP(100);
    Boxes::LetKindsRest(state);
    GameEntity& hero = *game.playerEntity();
    hero.RemoveInvulnerable();
    hero.isLevelupBlocked(true);
    hero.ReplaceBaseMaxHealth(1e9);  // the skill for more health starts from this
    for (GameEntity* skill : game.GetGroup(GameMatcher::Skill).Copy()) skill->ReplaceLevel(skill->isActive() ? 5 : 0);
  }
  // Counts allocations during so many seconds.
  long Play(int seconds) {
    long count = 0;
    for (int i = 0; i < seconds * 60; i++) {
      pilot.Steer();
      const long before = Allocations();
      App::Step(1.0 / 60);
      count += Allocations() - before;
    }
    return count;
  }

 private:
  Pilot pilot{Pilot::Manner::Gathers};
};

// Enough damage numbers in each frame that 300 are visible, more than in any real fight.
void ShowNumbers() {
  FloatingText number{.text = "25", .color = {1, 1, 1, 1}, .pace = 1.6f};
  for (int i = 0; i < 8; i++) number.Show({Random::Range(-9.0f, 9.0f), Random::Range(-15.0f, 15.0f), 0});
}

std::vector<double> Frames(void (*act)() = [] {}) {
  std::vector<double> frames;
  for (int i = 0; i < 300; i++) {
    act();
    const double start = ProcessorTime();
    ShowNumbers();
    App::Step(1.0 / 60);
    frames.push_back((ProcessorTime() - start) * 1000);
  }
  std::sort(frames.begin(), frames.end());
  return frames;
}

// Frames with the three fusions that send out most.
std::vector<double> FusedFrames(int enemies) {
  BeginMixedFight(enemies);
  for (const SkillType each : {SkillType::THUNDERSTORM, SkillType::BOLTOFORBS, SkillType::METEORAGE}) {
    SpellTrial::Teach(each, 0);
  }
  for (int i = 0; i < 600; i++) App::Step(1.0 / 60);
  return Frames();
}

// What a hero can have at the end of a long run: a weapon, six spells at their last level, two fusions, and an ultimate
// that he uses as often as it comes.
std::vector<double> FullFrames() {
  using enum SkillType;
  for (const SkillType each : {FIREBALL, METEOR, CHAINLIGHTNING, FROSTNOVA, ARCANEBEAM, LIGHTNINGAURA, CHAKRAM}) {
    SpellTrial::Teach(each, 5);
  }
  for (const SkillType each : {THUNDERSTORM, BOLTOFORBS}) SpellTrial::Teach(each, 0);
  UltiTrial::Charge();
  const auto useUltimate = [] { Contexts::sharedInstance().input.isUltiButtonPressed(true); };
  for (int i = 0; i < 600; i++) useUltimate(), App::Step(1.0 / 60);
  return Frames(useUltimate);
}

std::vector<double> FullFrames(int enemies) {
  Waves::areHeld = true;
  Runs::Prepare();
  SpellTrial::BringAll();
  UltiTrial::Choose(UltiType::SonicLance, 5);
  Runs::Play();
  GatherMixedCrowd(enemies);
  return FullFrames();
}

// Frames of a run with the enemies of that stage.
std::vector<double> StageFrames(int stage) {
  Runs::Begin(stage);
  SpellTrial::BringAll();
  UltiTrial::Choose(UltiType::SonicLance, 5);
  Saved<GameStateSaveData>().Abort();
  Runs::Play();
  Contexts::sharedInstance().game.playerEntity()->isLevelupBlocked(true);  // cards would stop him
  AwaitHorde();
  return FullFrames();
}

double LongestOfStages(double (*figure)(const std::vector<double>&)) {
  double longest = 0;
  for (int stage = 0; stage < 30; stage++) {
    Runs::Reset();
    longest = std::max(longest, figure(StageFrames(stage)));
  }
  return longest;
}

std::vector<double> Frames(int creatures, int shots) {
  BeginFight(creatures, shots);
  return Frames();
}

// Enemies can't die here: otherwise 600 of 1,000 would be left in the end.
std::vector<double> HordeFrames(int enemies) {
  BeginHorde(enemies);
  const auto all =
      Contexts::sharedInstance().game.GetGroup(GameMatcher::AllOf({GameMatcher::Enemy, GameMatcher::Health}));
  AddEnemies(enemies - all.Count());
  App::Step(1.0 / 60);
  for (GameEntity* each : all.All()) each->ReplaceHealth(1e12);
  return Frames();
}

double FrameTime() {
  const double start = ProcessorTime();
  App::Step(1.0 / 60);
  return ProcessorTime() - start;
}

double MeanFrame() {
  const double start = ProcessorTime();
  for (int i = 0; i < 300; i++) App::Step(1.0 / 60);
  return (ProcessorTime() - start) * 1000 / 300;
}

double MeanOf(const std::vector<double>& frames) {
  return std::accumulate(frames.begin(), frames.end(), 0.0) / static_cast<double>(frames.size());
}

// With all possible skills and three markers.
double DisplayFrame() {
  Runs::BeginAlone();
  GameContext& game = Contexts::sharedInstance().game;
  for (GameEntity* skill : game.GetGroup(GameMatcher::Skill).Copy()) {
    if (!skill->hasLevel()) skill->AddLevel(0);
  }
  for (const Vec3 way : {Vec3(60, 0, 0), Vec3(-60, 30, 0), Vec3(10, 70, 0)}) {
    GameEntity& place = *game.CreateEntity();
    place.AddPosition(game.playerEntity()->position().value + way);
    place.gettingTracked(true);
  }
  for (int i = 0; i < 120; i++) App::Step(1.0 / 60);
  const double with = MeanFrame();
  (*InGameUIManager::instance)->hud->Object().SetActive(false);
  return with - MeanFrame();
}

// Of the seconds of a minute, the one that asks for memory most often.
double MostAllocations(const std::function<long()>& playSecond) {
  long most = 0;
  for (int second = 0; second < 60; second++) most = std::max(most, playSecond());
  return static_cast<double>(most);
}

// The bars of a run without waves and bosses. With all of its systems it may take 1.5 ms, and 3 ms with 2,000
// creatures.
const Bench usual("run",
                  "ms, a frame of a run with 1,000 creatures, 300 shots, an aura and 300 numbers, without drawing", 1,
                  [] { return MeanOf(Frames(1000, 300)); });
const Bench worst("run-99", "ms, the 99th percentile of the same", 3, [] { return Frames(1000, 300)[296]; });
const Bench many("run-2000", "ms, the same with 2,000 creatures", 2, [] { return MeanOf(Frames(2000, 300)); });
const Bench kinds("run-kinds", "ms, a frame with 1,000 enemies of all kinds", 1.5, [] {
  BeginMixedFight(1000);
  return MeanFrame();
});
const Bench horde("run-horde", "ms, a frame at a horde, with 1,000 enemies, 300 shots and 300 numbers", 1.5,
                  [] { return MeanOf(HordeFrames(1000)); });
const Bench worstOfHorde("run-horde-99", "ms, the 99th percentile of the same", 3,
                         [] { return HordeFrames(1000)[296]; });
const Bench largeHorde("run-horde-2000", "ms, a frame at a horde with 2,000 enemies", 3,
                       [] { return MeanOf(HordeFrames(2000)); });
const Bench fused("run-fused", "ms, a frame with 1,000 enemies, Thunderstorm, Bolt of Orbs and Meteorage", 1.5,
                  [] { return MeanOf(FusedFrames(1000)); });
const Bench worstOfFused("run-fused-99", "ms, the 99th percentile of the same", 3,
                         [] { return FusedFrames(1000)[296]; });
const Bench manyFused("run-fused-2000", "ms, the same with 2,000 enemies", 3, [] { return MeanOf(FusedFrames(2000)); });
const Bench full("run-full",
                 "ms, a frame with 1,000 enemies, a weapon, six spells at their last level, two fusions, an ultimate",
                 1.5, [] { return MeanOf(FullFrames(1000)); });
const Bench worstOfFull("run-full-99", "ms, the 99th percentile of the same", 3, [] { return FullFrames(1000)[296]; });
const Bench manyFull("run-full-2000", "ms, the same with 2,000 enemies", 3, [] { return MeanOf(FullFrames(2000)); });
const Bench stages("run-stages", "ms, a frame with the same skills at a horde, on the stage where that takes longest",
                   1.5, [] { return LongestOfStages(MeanOf); });
const Bench worstOfStages("run-stages-99", "ms, the 99th percentile of the same", 3, [] {
  return LongestOfStages([](const std::vector<double>& frames) { return frames[296]; });
});
const Bench fusedAllocations("run-fused-allocations",
                             "times that any second of it, after its first minute, asks for memory", 0, [] {
                               FusedFrames(1000);
                               for (int i = 0; i < 3000; i++) App::Step(1.0 / 60);
                               return MostAllocations([] {
                                 const long before = Allocations();
                                 for (int i = 0; i < 60; i++) App::Step(1.0 / 60);
                                 return Allocations() - before;
                               });
                             });
const Bench allocations("run-allocations", "times that any second of the same, after its first, asks for memory", 0,
                        [] {
                          BeginFight(1000, 300);
                          return MostAllocations([] {
                            const long before = Allocations();
                            for (int i = 0; i < 60; i++) ShowNumbers(), App::Step(1.0 / 60);
                            return Allocations() - before;
                          });
                        });
const Bench hordeAllocations("run-horde-allocations",
                             "times that any second of a horde with all skills does, after its first minute", 0, [] {
                               HordeRun run;
                               run.Play(60);
                               return MostAllocations([&run] { return run.Play(1); });
                             });
const Bench display("run-display", "ms, what level, time, skills and markers add to a frame, without drawing", 0.1,
                    DisplayFrame);
const Bench offer("run-offer", "ms, the frame in which a new level brings its cards, without drawing", 10, [] {
  Runs::BeginAlone();
  GameEntity& hero = *Contexts::sharedInstance().game.playerEntity();
  hero.ReplaceXpAmount(hero.xpAmount().value + 100);
  double slowest = 0;
  for (int i = 0; i < 120; i++) {
    slowest = std::max(slowest, 1000 * FrameTime());
  }
  return (*OfferedSkills::instance)->IsOpen() ? slowest : 1e6;
});
const Bench chest("run-chest", "ms, the frame in which a chest opens its slot machine, without drawing", 10, [] {
  Runs::BeginAlone();
  GameEntity& taken = Add(5, 5);
  taken.isChest(true);
  for (int i = 0; i < 3; i++) App::Step(1.0 / 60);
  taken.gettingDestroyed(true);
  const double seconds = FrameTime();
  return (*InGameUIManager::instance)->slotMachineUI->IsOpen() ? 1000 * seconds : 1e6;
});
const Bench revive("run-revive", "ms, the frame in which who has fallen is offered to get up, without drawing", 10, [] {
  Runs::BeginAlone();
  Contexts& contexts = Contexts::sharedInstance();
  contexts.game.playerEntity()->ReplaceExtraLives(-1);
  contexts.gameState.SetRevive(false);
  const double seconds = FrameTime();
  return Popups::Get("popups/revive")->isOpen ? 1000 * seconds : 1e6;
});
const Bench save("run-save", "ms, a frame in which a run with 1,000 enemies is stored, as whenever it stops", 6, [] {
  BeginHorde(1200);
  SaveLoadManager::SetTutorialComplete(true);
  using M = GameMatcher;
  const auto enemies = Contexts::sharedInstance().game.GetGroup(M::AllOf({M::Enemy, M::EnemyData})).Copy();
  for (GameEntity* each : enemies) each->isSavable(true);
  SaveLoadManager::SaveSoon();
  const double seconds = FrameTime();
  return Saved<GameStateSaveData>().enemyEntitySaveData.Count() > 1000 ? 1000 * seconds : 1e6;
});
const Bench results("run-results", "ms, the frame in which a run is won, paid, saved and told, without drawing", 10,
                    [] {
                      Runs::BeginAlone();
                      Contexts& contexts = Contexts::sharedInstance();
                      for (GameEntity* skill : contexts.game.GetGroup(GameMatcher::Skill).Copy()) {
                        if (!skill->hasLevel()) skill->AddLevel(0);
                      }
                      App::Step(1.0 / 60);
                      contexts.gameState.ReplaceWave(89);
                      contexts.gameState.SetGameOver(true, false);
                      const double seconds = FrameTime();
                      return Popups::Get("popups/results")->isOpen ? 1000 * seconds : 1e6;
                    });
const Bench memory("memory", "MB, the whole program in it, with what the graphics card of a phone would hold", 300, [] {
  BeginFight(1000, 300);
  for (int i = 0; i < 300; i++) App::Step(1.0 / 60);
  size_t size = 0, resident = 0;  // measured before anything is drawn, since software rendering needs much more
  std::ifstream("/proc/self/statm") >> size >> resident;
  OffScreen drawn(1536, 2048);
  drawn.Play(2);
  drawn.ShowAllPictures();
  return static_cast<double>(resident) * 4096 / (1024 * 1024) + drawn.Memory();
});
const Bench growth("run-growth", "MB, what two more minutes of a horde and all skills need after the first", 0.1, [] {
  HordeRun run;
  run.Play(60);
  const double before = MemoryInUse();
  run.Play(120);
  return MemoryInUse() - before;
});
const Bench drawn("run-drawn", "ms, its pictures, up to the GL calls", 0.7, [] {
  BeginFight(1000, 300);
  return TimeOf([] {
           Camera::DrawAll();
           Batch::Flush();
         }) *
         1000;
});
const Bench drawCalls("run-draw-calls", "draw calls of it, off screen", 20, [] {
  BeginFight(1000, 300);
  return DrawCallsOffScreen();
});
const Bench begin("run-start", "ms, the loading work of a run's start", 400, [] {
  const double start = ProcessorTime();
  Runs::BeginAlone();
  return (ProcessorTime() - start) * 1000;
});
const Bench rounds("run-rounds", "MB, what 40 more ways home and into a run need after the first ten", 0.1, [] {
  Runs::BeginAlone();
  double before = 0;
  for (int i = 0; i < 50; i++) {
    (*GameController::instance)->LoadMainMenu();
    Runs::AwaitScene();
    if (i == 9) before = MemoryInUse();
    Runs::Play();
    for (int frame = 0; frame < 60; frame++) App::Step(1.0 / 60);
  }
  (*GameController::instance)->LoadMainMenu();
  Runs::AwaitScene();
  return MemoryInUse() - before;
});

}  // namespace
