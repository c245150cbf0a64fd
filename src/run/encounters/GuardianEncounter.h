#pragma once
#include <map>

#include "ecs/Contexts.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"

// Chains hold a chest for as long as its guardians live: one chain for each guardian, and one around the chest.
class GuardianEncounter final : public engine::Component,
                                public IAnyGuardianSpawnerListener,
                                public IAnyGuardianListener,
                                public IAnyChestListener,
                                public IGameCountListener,
                                public IGameDestroyedListener {
 public:
  void OnEnable() override;  // not in `Start`: the guardians and the chest appear in the same frame
  void OnDisable() override;
  void OnAnyGuardianSpawner(GameEntity& spawner) override;
  void OnAnyGuardian(GameEntity& guardian) override;
  void OnAnyChest(GameEntity& chest) override;
  void OnCount(GameEntity& spawner, int value) override;
  void OnDestroyed(GameEntity& entity) override;

 private:
  engine::List<engine::Ref<engine::SceneObject>> chains, chainParticles;
  engine::Ref<engine::SceneObject> mainChain, chestShadow;
  std::map<int, int> chainOf;  // the key is the id of a guardian's entity
  int chainCount = 0;
  ecs::EntityRef<GameEntity> ears;

  RECORD(GuardianEncounter, chains, chainParticles, mainChain, chestShadow)
};
