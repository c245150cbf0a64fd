/*
 * Shows how a chest is held by chains and a shadow, which come on as the spawner and the guardians
 * appear and go off as guardians die and the chest is taken away. OnEnable puts everything out and
 * registers one entity that hears of new spawners, guardians and chests. Each of those callbacks
 * then subscribes to the very entity it was told of, whose count or end later switches the
 * visuals.
 */
#include "run/encounters/GuardianEncounter.h"

#include "engine/core/SceneObject.h"

COMPONENT(GuardianEncounter);

void GuardianEncounter::OnEnable() {
  for (const auto& chain : chains) chain->SetActive(false);
  for (const auto& burst : chainParticles) burst->SetActive(false);
  mainChain->SetActive(false);
  chestShadow->SetActive(false);
  chainOf.clear();
  chainCount = 0;
  GameEntity& entity = *Contexts::sharedInstance().game.CreateEntity();
  entity.AddAnyGuardianSpawnerListener(this);
  entity.AddAnyGuardianListener(this);
  entity.AddAnyChestListener(this);
  ears = &entity;
}

void GuardianEncounter::OnDisable() {
  if (ears) ears->gettingDestroyed(true);
}

void GuardianEncounter::OnAnyGuardianSpawner(GameEntity& spawner) {
  chestShadow->SetActive(true);
  mainChain->SetActive(true);
  spawner.AddGameCountListener(this);
}

void GuardianEncounter::OnAnyGuardian(GameEntity& guardian) {
  // A guardian beyond the number of chains gets none and isn't listened to, so its end changes
  // nothing here.
  if (chainCount == chains.Count()) return;
  chainOf[guardian.creationIndex()] = chainCount;
  chains[chainCount++]->SetActive(true);
  guardian.AddGameDestroyedListener(this);
}

void GuardianEncounter::OnAnyChest(GameEntity& chest) {
  if (chest.isGuardianEncounter()) chest.AddGameDestroyedListener(this);
}

void GuardianEncounter::OnCount(GameEntity&, int value) {
  if (value == 0) mainChain->SetActive(false);
}

void GuardianEncounter::OnDestroyed(GameEntity& entity) {
  if (entity.isChest()) return chestShadow->SetActive(false);
  const auto chain = chainOf.find(entity.creationIndex());
  if (chain == chainOf.end()) return;
  chains[chain->second]->SetActive(false);
  chainParticles[chain->second]->SetActive(true);
}
