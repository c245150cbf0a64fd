#pragma once
#include "run/combat/ContactReporter.h"

// The hero's body: what runs into him hurts.
class PlayerGO final : public ContactReporter {
 public:
  void OnCollisionEnter(const engine::Contact& contact) override;
  void OnCollisionStay(const engine::Contact& contact) override;
  RECORD(PlayerGO)
};

// An enemy's body: a boss's charge ends at the walls around him, and auras make others stronger.
class EnemyGO final : public ContactReporter {
 public:
  void OnCollisionEnter(const engine::Contact& contact) override;
  void OnCollisionStay(const engine::Contact& contact) override;
  void OnTriggerEnter(const engine::Contact& contact) override;
  void OnTriggerExit(const engine::Contact& contact) override;

 private:
  void EndCharge(bool onlyDashing) const;
  RECORD(EnemyGO)
};
