#include "run/waves/Tutorial.h"

#include "base/save/SaveLoadManager.h"
#include "base/save/SavePrefix.h"
#include "base/texts/LanguageManager.h"
#include "engine/data/Preferences.h"
#include "player/config/StageData.h"
#include "player/progress/TrackingEventData.h"
#include "run/state/Display.h"
#include "run/waves/WaveEnemies.h"

using M = GameMatcher;

namespace {

enum Step { Start, Walk, Fight, Gather };
constexpr float kLongest[] = {0, 100, 15, 6};  // seconds after which each step ends, whatever the player does
constexpr float kShortestFight = 1, kWalked = 5;
constexpr float kXp = 50, kXpOfFirstLevel = 101;

// The factor of an enemy's health in that wave.
double HealthOf(int wave) {
  if (wave < 30) return 0.35 * wave + 1;
  return wave < 60 ? 0.8 * (wave - 30) + 13.5 : wave - 60 + 37.5;
}

// A hero with less health than usual meets enemies that hit harder.
double DamageFor(const GameEntity& hero) {
  const double lack = 100 / hero.baseMaxHealth().value;
  return lack > 1 ? (lack * lack - 1) / 2 + 1 : 1;
}

std::string Text(int number) {
  return LanguageManager::GetString("tutorial_text_" + std::to_string(number), "Translations", true);
}

// Pictures of the gems on the ground: the first enemies leave two kinds.
std::string PicturesOf(const ecs::GroupOf<GameEntity>& gems) {
  bool hasUsual = false, hasRich = false;
  for (const GameEntity* gem : gems.All()) (gem->prefab().name == "XP1" ? hasUsual : hasRich) = true;
  return std::string(hasUsual || !hasRich ? " <sprite index=0>" : "") + (hasRich ? " <sprite index=6>" : "");
}

void Count(const char* step) { TrackingEventData::SendTutorialEvent(step, {}); }

}  // namespace

bool Tutorial::AwaitsFirstSteps(GameStateContext& state) {
  return state.hasTutorial() && state.tutorial().value <= Walk;
}

TutorialWaveSpawnSystem::TutorialWaveSpawnSystem(Contexts& contexts)
    : ReactiveSystem(contexts.gameState.CreateCollector(GameStateMatcher::Wave)),
      game(contexts.game),
      state(contexts.gameState) {}

void TutorialWaveSpawnSystem::React(const std::vector<GameStateEntity*>& waves) {
  GameStateEntity& wave = *waves.front();
  const int number = wave.wave().value;
  const StageData& stage = *state.stageData().value;
  const ChapterWaveData& data = stage.stageWaveData[number];
  wave.ReplaceCount(data.enemyCount.IsEmpty() ? 0 : data.enemyCount[0]);
  const float health = stage.healthMultiplier * data.healthMultiplier * 10,
              damage = stage.damageMultiplier * data.damageMultiplier;
  const WaveEnemies enemies{.stage = stage,
                            .wave = data,
                            .number = number,
                            .strength = {HealthOf(number) * static_cast<double>(health),
                                         DamageFor(*game.playerEntity()) * static_cast<double>(damage)},
                            .xp = number == 1 ? kXpOfFirstLevel : kXp,
                            .isSavable = false,
                            .bringsElites = data.isElite};
  enemies.Create(game);
  WaveEnemies::CloseRing(game);
}

// ---- The steps

TutorialUpdateWaveSystem::TutorialUpdateWaveSystem(Contexts& contexts)
    : game(contexts.game), state(contexts.gameState), enemies(game.GetGroup(M::Enemy)), gems(game.GetGroup(M::Xp)) {}

void TutorialUpdateWaveSystem::Execute() {
  if (!state.hasWave() || !state.hasTutorial()) return;
  const float seconds = state.time().value - state.stateEntity()->lastActiveTime().value;
  if (seconds > kLongest[state.tutorial().value] || IsStepDone(seconds)) GoOn(seconds);
}

bool TutorialUpdateWaveSystem::IsStepDone(float seconds) const {
  const auto hero = game.playerEntity();
  switch (state.tutorial().value) {
    case Walk:
      return hero->totalDistanceWalked().value >= kWalked;
    case Fight:
      return enemies.Count() == 0 && seconds > kShortestFight;
    case Gather:
      return hero->level().value == 1;
    default:
      return false;
  }
}

void TutorialUpdateWaveSystem::GoOn(float seconds) {
  switch (state.tutorial().value) {
    case Start:
      return BeginWalk();
    case Walk:
      return BeginFight();
    case Fight:
      return BeginGathering(seconds > kLongest[Fight]);
    case Gather:
      return End();
  }
}

void TutorialUpdateWaveSystem::BeginWalk() {
  state.ReplaceTutorial(Walk);
  Display::ShowTouchHint(true);
  Display::ShowTutorial(Text(1));
  Count("ingame_1_start");
  game.playerEntity()->ReplaceTotalDistanceWalked(0);
}

void TutorialUpdateWaveSystem::BeginFight() {
  Count("ingame_2_move");
  state.ReplaceTutorial(Fight);
  Display::ShowTouchHint(false);
  Display::ShowTutorial(Text(2));
  NextWave(*state.stateEntity());
}

void TutorialUpdateWaveSystem::NextWave(GameStateEntity& stateEntity) const {
  state.ReplaceWave(state.wave().value + 1);
  stateEntity.ReplaceLastActiveTime(state.time().value);
}

void TutorialUpdateWaveSystem::BeginGathering(bool isTooSlow) {
  Count("ingame_3_kill_all");
  if (isTooSlow) {
    for (GameEntity* enemy : enemies.All()) enemy->gettingDestroyed(true);
  }
  state.ReplaceTutorial(Gather);
  Display::ShowTutorial(Text(3) + PicturesOf(gems));
  state.stateEntity()->ReplaceLastActiveTime(state.time().value);
}

void TutorialUpdateWaveSystem::End() {
  if (game.playerEntity()->level().value < 1) {
    for (GameEntity* gem : gems.All()) gem->gettingPulled(true);
  }
  Count("ingame_4_collect_xp");
  state.stateEntity()->ReplaceLastActiveTime(state.time().value);
  SaveLoadManager::SetTutorialComplete(true);
  engine::Preferences::SetInt(SavePrefix::tutorialCompleted, 1);
  state.RemoveTutorial();
  Display::EndTutorial();
}
