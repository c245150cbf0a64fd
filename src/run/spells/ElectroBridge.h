#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "run/spells/CastingSystem.h"

namespace Forms {
CastingSystem::Form ElectroBridge();  // the system below sends them out: this says how rings and pairs hit
}

// A weapon that sends out pairs of orbs with lightning between them. With its perks some attacks are special: a nova
// around the hero, or a ring of six pairs. He begins to swing before they come.
class ElectroBridgeActivationSystem final : public ecs::System {
 public:
  explicit ElectroBridgeActivationSystem(Contexts& contexts);
  void Execute() override;

 private:
  struct Kind {
    bool isNova, isRing;
  };

  Kind KindOf(int attack) const;  // `attack` counts the attacks of the run
  void WindUp(GameEntity& bridge, Kind kind) const;
  void Attack(GameEntity& bridge, Kind kind) const;
  void SendNova(GameEntity& bridge) const;
  void SendRing(GameEntity& bridge) const;
  void SendPairs(GameEntity& bridge, const GameEntity& enemy) const;
  void SendPair(GameEntity& bridge, engine::Vec3 way, bool isOfRing) const;
  float Enlargement() const;

  GameContext& game;
  ecs::GroupOf<GameEntity> bridges;
};
