#pragma once
#include "run/combat/ContactReporter.h"

// Contact behaviours of attacks. First the hero's.

// An attack that hits each enemy once, when it comes to it: bolts, explosions. What lasts for a moment only hits in the
// first half of that: how many frames it is there, and which enemies run into it meanwhile, depends on the device.
class ProjectileGO final : public ContactReporter {
 public:
  void OnEnable() override;
  void OnTriggerEnter(const engine::Contact& contact) override;
  bool isChild = false;  // the entity is that of the object above
  RECORD(ProjectileGO, isChild)

 private:
  float begin = 0;
};

// An attack that hits all enemies that stay in it.
class TriggerStayGO final : public ContactReporter {
 public:
  void OnTriggerStay(const engine::Contact& contact) override;
  bool isChild = false;
  RECORD(TriggerStayGO, isChild)
};

// The same, and tells when the hero himself stands in it.
class TriggerStayGOBoth final : public ContactReporter {
 public:
  void OnTriggerStay(const engine::Contact& contact) override;
  RECORD(TriggerStayGOBoth)
};

// An attack that hits at its rim only.
class FireCircleTriggerStayGO final : public ContactReporter {
 public:
  void OnTriggerStay(const engine::Contact& contact) override;
  RECORD(FireCircleTriggerStayGO)
};

// Then the enemies'. Some come back from the cage around a boss.

class EnemyProjectileGO final : public ContactReporter {
 public:
  void OnTriggerEnter(const engine::Contact& contact) override;
  RECORD(EnemyProjectileGO)
};

class EnemyTriggerStayGO final : public ContactReporter {
 public:
  void OnTriggerEnter(const engine::Contact& contact) override;
  void OnTriggerStay(const engine::Contact& contact) override;
  RECORD(EnemyTriggerStayGO)
};
