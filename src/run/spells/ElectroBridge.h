#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "run/spells/CastingSystem.h"

namespace Forms {
CastingSystem::Form ElectroBridge();  // its system sends out by itself: this says how its rings and pairs hit
}

// A weapon that sends out pairs of orbs, between which lightning leaps. With its perks some attacks are special: a nova
// around the hero, or a ring of six pairs. He begins to swing for these before they come.
class ElectroBridgeActivationSystem final : public ecs::System {
 public:
  explicit ElectroBridgeActivationSystem(Contexts& contexts);
  void Execute() override;

 private:
  struct Kind {
    bool isNova, isRing;
  };

  Kind KindOf(int attack) const;  // the how many-th it is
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
