#pragma once
#include "ecs/ContextClasses.h"
#include "ecs/Matchers.h"

// The four worlds of entities that a run lives in. One holder for the process; a run's end empties it.
class Contexts {
 public:
  static Contexts& sharedInstance();  // made at its first use

  ConfigContext config;
  GameContext game;
  GameStateContext gameState;
  InputContext input;

  std::vector<ecs::Context*> allContexts() { return {&config, &game, &gameState, &input}; }
  void Reset();
};

// The entity whose Id has this value; null when there is none.
ecs::Found<GameEntity> GetEntityWithId(GameContext& context, int value);
ecs::Found<GameStateEntity> GetEntityWithId(GameStateContext& context, int value);
