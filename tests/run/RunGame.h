#pragma once
#include <vector>

#include "base/scenes/SceneTransitionManager.h"
#include "ecs/Contexts.h"
#include "player/PlayerTest.h"
#include "player/items/ItemTypes.h"
#include "run/flow/GameController.h"
#include "run/state/GameStateSaveData.h"

// A player who can go into a run, with the game's own content.
class RunGame : public PlayerTest {
 public:
  static void KnowEverySpell();  // new runs offer every spell

 protected:
  RunGame();
  void CloseAndStartAgain();  // closes the program, and starts it again
  void KillAndStartAgain();   // what isn't stored is gone
  void BeginAnew();           // starts the program with a new player

  static void Go(SceneEnum scene);             // changes the scene and waits until it is shown
  static void Play() { Go(SceneEnum::Game); }  // into a run in which nobody comes by himself
  static void PlayStage(int stage);
  static GameController& run() { return **GameController::instance; }
  GameEntity& hero() { return *game.playerEntity(); }
  static void Wear(ItemSlot slot, int archetype, ItemRarity rarity);
  static void Disarm();    // the hero: he casts no spells
  void FireUltimate();     // presses its button; it must be charged
  static void LetSound();  // from now on sounds can be heard
  static int TimesHeard(std::string_view event);
  std::vector<double> Stats();  // of the hero, as he is now: whatever the next fight could feel
  // Stands there and does nothing of himself, also as a boss.
  GameEntity& AddCreature(engine::Vec3 place, const char* look = "enemies/wasp");
  GameEntity& SendBoss(const std::string& name);  // a real one, who falls from the sky as in any run
  GameEntity& SendLastBoss();                     // once he is dead the run is won

  GameContext& game = Contexts::sharedInstance().game;
  GameStateContext& state = Contexts::sharedInstance().gameState;

 private:
  static void Prepare();
};
