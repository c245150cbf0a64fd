#pragma once
#include "run/combat/ContactReporter.h"

// The hero's body: enemies that run into him hurt him.
class PlayerGO final : public ContactReporter {
 public:
  void OnCollisionEnter(const engine::Contact& contact) override;
  void OnCollisionStay(const engine::Contact& contact) override;
  RECORD(PlayerGO)
};

// An enemy's body: a boss's charge ends at the walls around it, and auras make other enemies stronger.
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
