#pragma once
#include "run/ultimates/Ultimate.h"

// Mirrors circle the hero for a moment, and enemy shots that come near him are thrown back.
namespace Counterspell {

void ShowReady();
void Begin(GameEntity& ulti);
void End(GameEntity& ulti);
float SavedTime(const GameEntity& ulti);  // what the first shot thrown back takes off the cooldown, with all stars

}  // namespace Counterspell

class CounterspellSystem final : public ecs::System {
 public:
  explicit CounterspellSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> shots;
};

using CounterspellActivationSystem = UltiActivation<&GameEntity::isUltiCounterspell, &Counterspell::Begin>;
using CounterspellDeactivationSystem = UltiDeactivation<&GameEntity::isUltiCounterspell, &Counterspell::End>;
